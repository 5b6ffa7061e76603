/*
 * Plays one year of invoices, credits, refunds and an expense through the operator's procedures,
 * then compares every report with sums done by hand. The database is never emptied between tests:
 * the bank test matches its lines against the payments that the first test left behind, so the
 * order of the two matters. Raw answers from the database also pass through the page's own
 * functions, such as monthlyFigures and suggestMatches, so both halves are checked together. The
 * last test only tries entries that must be refused.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { KnownLine, MatchCandidates } from '../../../src/owner/books/bank/jsonColumns'
import { suggestMatches } from '../../../src/owner/books/bank/suggestMatches'
import type { CheckFinding } from '../../../src/owner/books/check/jsonColumns'
import { trialBalance } from '../../../src/owner/books/journal/cashJournal'
import type { InvoiceTotals, MonthSums, RevenueGroup } from '../../../src/owner/books/jsonColumns'
import { monthlyFigures, quarterVat } from '../../../src/owner/books/monthlyFigures'
import { customerStatement } from '../../../src/owner/books/reports/customerStatement'
import type { CashSum, CustomerAccount } from '../../../src/owner/books/reports/jsonColumns'
import type { MonthFlow } from '../../../src/owner/jsonColumns'
import { newOperator, type User } from '../../callers'

let db: PGlite
let operator: User
beforeAll(async () => {
  db = await testDatabase()
  operator = await newOperator(db)
})
afterAll(() => db.close())

const SELLER = { vat_number: '310000000000003', vat_effective: '2025-01-01' }

/**
 * The call becomes part of the SQL text, while values are bound. Each procedure answers with a
 * single value, read back under the name it.
 */
async function ask<Answer>(call: string, values: unknown[] = []): Promise<Answer> {
  const [{ it }] = await operator.query<{ it: Answer }>(`select ${call} as it`, values)
  return it
}
/**
 * The amount is before VAT: the default 1000 makes an invoice of 1150, which is the sum credited
 * or paid below.
 */
const issue = (id: string, issue_date: string, customer_email: string, amount = 1000) =>
  ask('platform_issue_invoice($1, $2, false, $3)', [{ id, issue_date, customer_email }, amount, SELLER])
/**
 * Here the amount includes VAT. The id joins invoice and date, so two credits of one invoice on
 * the same day would share an id.
 */
const credit = (invoice: string, date: string, amount: number) =>
  ask("platform_credit_invoice($1, $2, $3, $4, 'A mistake')", [`${invoice} ${date}`, invoice, date, amount])
/**
 * Takes no amount: what is paid is what the credits have left open, 1150 - 115 = 1035 for the
 * discounted invoice.
 */
const settle = (invoice: string, date: string, ref = '') =>
  ask("platform_record_invoice_payment($1, $2, 'bank_transfer', $3)", [invoice, date, ref])

/** A year in which each mistake is made once and put right. */
async function errThroughTheYear() {
  // Issued by mistake and never paid.
  await issue('mistake', '2025-01-10', 'ali@najd.test')
  await credit('mistake', '2025-02-01', 1150)
  await expect(settle('mistake', '2025-02-02')).rejects.toThrow('invoice_is_credited')
  // A discount before the invoice was paid, which was less.
  await issue('discount', '2025-03-20', 'Ali@Najd.test')
  await credit('discount', '2025-03-25', 115)
  await settle('discount', '2025-04-02', 'FT1')
  // A payment that was noted for the wrong company, and again for the right one.
  for (const email of ['wrong@asir.test', 'right@asir.test']) {
    await operator.query("insert into platform_revenue (date, tenant_email, amount) values ('2025-05-05', $1, 575)", [
      email,
    ])
  }
  // Makes an invoice for both payments of May, which have none yet. Their ids aren't chosen here,
  // hence the lookup by email that follows.
  await ask('platform_invoice_payments(null, $1)', [SELLER])
  const [{ id }] = await operator.query<{ id: string }>(
    "select id from platform_invoices where customer_email = 'wrong@asir.test'",
  )
  // This invoice is already paid, so the credit also sends the money back: May ends with 575
  // received, not 1150.
  await credit(id, '2025-05-20', 575)
  // Part of what was paid goes back months later.
  await issue('refund', '2025-06-01', 'ali@najd.test')
  await settle('refund', '2025-06-03')
  await credit('refund', '2025-09-09', 230)
  await issue('open', '2025-12-01', 'ali@najd.test', 100)
  await operator.query(
    "insert into platform_expenses (date, category, amount, vat_amount) values ('2025-07-07', 'cloud', 115, 15)",
  )
}

test('a year with mistakes and their corrections comes to what is worked out by hand', async () => {
  await errThroughTheYear()
  const year = "'2025-01-01', '2025-12-31'"
  const months = await ask<MonthSums[]>(`platform_month_sums(${year}, '2025-01-01')`)
  // Revenue is what the paid invoices came to before credits, 1000 + 500 + 500 + 1000 = 3000, and
  // the credits on them are 100 + 500 + 200. The mistake and the open invoice were never paid and
  // count for nothing here.
  const { rows, total } = monthlyFigures(months)
  // 900 of the discounted invoice, 500 of the right company, 800 of the refunded one.
  expect(total).toEqual({ revenue: 3000, credits: 800, net: 2200, expenses: 100, profit: 2100 })
  // Profit falls in the month the money came: the invoice of March shows in April, as 1035 / 1.15
  // = 900. The quarters below don't wait for money: the second is 75 + 75 - 75 + 150 = 225, the
  // third -30 - 15 = -45.
  expect(rows.map(({ month, profit }) => `${month} ${profit}`)).toEqual([
    ...['2025-04 900', '2025-05 500', '2025-06 1000', '2025-07 -100', '2025-09 -200'],
  ])
  // VAT goes by the documents: 150 in January until February, 150 less 15, and so on.
  expect([1, 2, 3, 4].map(quarter => quarterVat(months, 2025, quarter).payable)).toEqual([135, 225, -45, 15])

  // These are whole amounts, VAT included. July is listed for its expense alone, and the refund
  // makes September negative with no paying company.
  const flows = await ask<MonthFlow[]>("platform_flows('2025-01', '2025-12', true)")
  expect(flows.map(({ month, revenue, paying_tenants }) => `${month} ${revenue} by ${paying_tenants}`)).toEqual([
    ...['2025-04 1035 by 1', '2025-05 575 by 1', '2025-06 1150 by 1', '2025-07 0 by 0', '2025-09 -230 by 0'],
  ])
  expect(await ask('platform_months()')).toEqual(flows.map(({ month }) => month).reverse())
  const journal = trialBalance(await ask<CashSum[]>(`platform_journal_sums(${year}, '2025-01-01')`), {}, 'en')
  // In May 575 came in twice and went back once. With the refund of 230 and the expense of 115 the
  // account ends at 2415.
  const bank = journal.rows.find(({ account }) => account === '1110')
  expect([journal.balanced, bank && bank.debit - bank.credit]).toEqual([true, 1035 + 575 + 1150 - 230 - 115])

  const totals = await ask<InvoiceTotals>('platform_invoice_totals()')
  // The refunded invoice counts as 1150 - 230 = 920, and those credited in full add nothing to
  // either side.
  expect([totals.unpaid, totals.unpaidCount, totals.paid]).toEqual([115, 1, 1035 + 575 + 920])
  expect(totals.issued).toBe(totals.paid + totals.unpaid)
  // Ali's 1955 is 1035 + 920, under one key in spite of the capitals in one address. The wrong
  // company stays listed, with zeros.
  const customers = await ask<RevenueGroup[]>(`platform_revenue_split('customer', ${year}, '2025-01-01', true)`)
  expect(customers.map(({ key, count, gross }) => `${key} ${count} ${gross}`)).toEqual([
    ...['ali@najd.test 2 1955', 'right@asir.test 1 575', 'wrong@asir.test 0 0'],
  ])

  // By 1 April the mistake has cancelled out and the discounted invoice stands at 1035, the
  // opening balance. The address is found despite its capitals and the space.
  const account = await ask<CustomerAccount>("platform_customer_account('ALI@najd.test ', '2025-04-01', '2025-12-31')")
  const { lines, balance } = customerStatement(account, '2025-04-01')
  expect(lines.map(({ kind, balance }) => `${kind} ${balance}`)).toEqual([
    ...['opening 1035', 'payment 0', 'invoice 1150', 'payment 0', 'credit_note -230', 'refund 0', 'invoice 115'],
  ])
  expect(balance).toBe(115)

  const findings = await ask<CheckFinding[]>("platform_accounting_check('2025-01-01')")
  expect(findings.filter(({ n }) => n > 0)).toEqual([])
})

test('the bank’s lines find the payments that stand, less what was credited', async () => {
  const line = (id: string, line_date: string, amount: number, description = '') => ({
    ...{ hash: id, line_date, amount, description, fee: 0 },
  })
  // Two payments of 575 fell on the day of the line 'twice', but the wrong company's was credited
  // in full, so only the other may be suggested. The number 6 fits 'open' because it is the sixth
  // invoice of the year, after the two made for the payments of May.
  await ask('platform_bank_import($1, $2)', [
    { id: 's', source: 'bank', account_label: 'Main', mapping: {} },
    JSON.stringify([
      ...[line('discount', '2025-04-02', 1035), line('twice', '2025-05-05', 575)],
      line('open', '2025-12-20', 115, 'Transfer inv 6, thanks'),
    ]),
  ])
  const candidates = await ask<MatchCandidates>("platform_bank_candidates('s', 3)")
  const found = [...suggestMatches(candidates)].map(([id, { entry }]) => ({
    line: id,
    entry: entry.id,
    name: entry.name,
  }))
  expect(found.map(({ name }) => name).sort()).toEqual(['ali@najd.test', 'right@asir.test'])
  await ask('platform_bank_match($1)', [JSON.stringify(found)])
  const findings = await ask<CheckFinding[]>("platform_accounting_check('2025-01-01')")
  // The check has to be listed with 0; if it were absent, the undefined would fail here.
  expect(findings.find(({ check_key }) => check_key === 'matched_line_amount_differs')?.n).toBe(0)

  // What is left names an invoice.
  const [{ id }] = await operator.query<{ id: string }>("select id from platform_bank_lines where status = 'unmatched'")
  const known = await ask<KnownLine>('platform_bank_known($1)', [id])
  // Nothing has been paid on this invoice, so there is no entry to match and the line leads to the
  // invoice itself.
  expect(known).toMatchObject({ invoice: { id: 'open', total: 115, credited: 0 }, entry: null })
})

test.each(['platform_revenue', 'platform_expenses', 'invoice'])(
  'nothing is dated ahead by a slip of the pen: %s',
  async kind => {
    // Left unawaited so that the refusal reaches the expectation below. A table name can't be a
    // bound value, so it is put into the text from the fixed list above.
    const done =
      kind === 'invoice'
        ? issue('ahead', '2062-01-01', 'ali@najd.test')
        : operator.query(`insert into ${kind} (date, amount) values ('2062-01-01', 5)`)
    await expect(done).rejects.toThrow(/dated_ahead|paid_ahead/)
  },
)
