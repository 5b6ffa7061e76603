import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { CheckFinding } from '../../../src/owner/books/check/jsonColumns'
import { trialBalance } from '../../../src/owner/books/journal/cashJournal'
import type { ExpenseGroup, MonthSums, RevenueGroup } from '../../../src/owner/books/jsonColumns'
import { monthlyFigures } from '../../../src/owner/books/monthlyFigures'
import type { PeriodFigures } from '../../../src/owner/books/partners/jsonColumns'
import type { CashSum } from '../../../src/owner/books/reports/jsonColumns'
import { buildPlatformReport, type ReportInputs } from '../../../src/owner/books/reports/platformReports'
import { newOperator, type User } from '../../callers'

let db: PGlite
let operator: User
beforeAll(async () => {
  db = await testDatabase()
  operator = await newOperator(db)
})
afterAll(() => db.close())

const VAT_SINCE = '2025-04-01'
const PUBLISHER = JSON.stringify({ vat_effective: VAT_SINCE, vat_number: '310000000000003' })

async function ask<Answer>(call: string): Promise<Answer> {
  const [{ it }] = await operator.query<{ it: Answer }>(`select ${call} as it`)
  return it
}

/** A year with every kind of record, written as the operator's screens and his payment provider do. */
async function liveThroughTheYear() {
  const issue = (id: string, date: string, amount: number) =>
    operator.query('select platform_issue_invoice($1, $2, false, $3)', [
      JSON.stringify({ id, issue_date: date, customer_email: 'huda@najd.test', plan: 'yearly' }),
      amount,
      PUBLISHER,
    ])
  const credit = (id: string, invoice: string, date: string, amount: number) =>
    operator.query("select platform_credit_invoice($1, $2, $3, $4, 'Discount')", [id, invoice, date, amount])

  // Before and after VAT was charged, in amounts that don't divide evenly.
  await db.exec(`insert into platform_revenue (date, tenant_email, plan, amount, source)
    select date '2025-01-05' + 7 * n, 'c' || n % 9 || '@asir.test', 'monthly', 99.99 + n / 100.0, 'gateway'
    from generate_series(0, 40) as n`)
  await ask(`platform_invoice_payments(null, '${PUBLISHER}')`)
  await operator.query(
    "insert into platform_revenue (date, tenant_email, amount) values ('2025-11-11', 'late@asir.test', 77.77)",
  )
  await db.exec(
    "insert into platform_revenue (date, tenant_email, amount, source) values ('2025-11-12', 'c1@asir.test', -33.33, 'gateway')",
  )

  // Charged before VAT and paid after it; never paid; void; credited before and after it was paid.
  await issue('early', '2025-03-20', 1000)
  await ask("platform_record_invoice_payment('early', '2025-05-02', 'cash', null)")
  await issue('unpaid', '2025-06-01', 500)
  await credit('n1', 'unpaid', '2025-06-15', 100.01)
  await issue('void', '2025-07-01', 9000)
  await db.exec("update platform_invoices set status = 'void' where id = 'void'") // within its quarter
  await issue('credited', '2025-08-01', 333.33)
  await ask("platform_record_invoice_payment('credited', '2025-08-09', 'other', 'T-1')")
  await credit('n2', 'credited', '2025-12-31', 383.33)

  await operator.query(`insert into platform_expenses (date, category, amount, vat_amount, vendor) values
    ('2025-02-01', 'cloud', 115.55, 15.07, 'Host'), ('2025-05-01', 'salaries', 1500, null, null),
    ('2025-12-31', 'legal', 10.01, 10.01, 'Customs'), ('2025-07-30', 'vat', 612.34, null, 'ZATCA')`)
  await operator.query(`insert into platform_recurring_expenses (name, category, amount, vat_amount, day_of_month, start_date)
    values ('Tools', 'tools', 57.5, 7.5, 28, '2025-01-01')`)
  await ask('platform_record_recurring()')

  await operator.query(
    "insert into platform_partners (id, name, share_percent) values ('a', 'Ali', 66.67), ('b', 'Badr', 33.33)",
  )
  await operator.query(`insert into platform_partner_ledger (partner_id, entry_date, kind, amount) values
    ('a', '2025-06-01', 'withdrawal', -400), ('b', '2025-06-02', 'contribution', 250), ('b', '2025-06-03', 'adjustment', -1)`)
}

test('a year ends in one profit, wherever the operator looks', async () => {
  await liveThroughTheYear()
  const year = "'2025-01-01', '2025-12-31'"
  const months = await ask<MonthSums[]>(`platform_month_sums(${year}, '${VAT_SINCE}')`)
  const { rows, total } = monthlyFigures(months)
  expect(rows).toHaveLength(12)
  expect(total.profit).toBeGreaterThan(1000)

  const income = buildPlatformReport('income', {
    ...{ lang: 'en', months },
    revenue: await ask<RevenueGroup[]>(`platform_revenue_split('plan', ${year}, '${VAT_SINCE}')`),
    expenses: await ask<ExpenseGroup[]>(`platform_expense_split(${year})`),
  } as ReportInputs)
  const lines = income.sections?.[0].rows as { item: string; amount: number; strong?: boolean }[]
  const addedUp = lines.reduce(
    (sum, { amount, strong, item }) => sum + (strong && !item.startsWith('Less') ? 0 : amount),
    0,
  )
  expect([lines.at(-1)?.amount, addedUp]).toEqual([total.profit, expect.closeTo(total.profit, 6)])

  const journal = trialBalance(await ask<CashSum[]>(`platform_journal_sums(${year}, '${VAT_SINCE}')`), {}, 'en')
  const earned = journal.rows.filter(({ account }) => /^[45]/.test(account))
  expect(journal.balanced).toBe(true)
  expect(earned.reduce((sum, { debit, credit }) => sum + credit - debit, 0)).toBeCloseTo(total.profit, 6)

  await ask(`platform_draft_profit_period('p', '2025', ${year}, 12.5, '${VAT_SINCE}')`)
  await ask(`platform_close_profit_period('p', '${VAT_SINCE}')`)
  const [period] = await operator.query<Record<keyof PeriodFigures, number>>(
    'select profit::float, reserve_amount::float, distributable::float from platform_profit_periods',
  )
  const [{ shared }] = await operator.query<{ shared: number }>(
    "select sum(amount)::float as shared from platform_partner_ledger where kind = 'profit_share'",
  )
  expect([period.profit, shared + period.reserve_amount]).toEqual([total.profit, expect.closeTo(total.profit, 6)])

  // All that the checks have to say is that one payment still waits for its invoice.
  const findings = await ask<CheckFinding[]>(`platform_accounting_check('${VAT_SINCE}')`)
  expect(findings.filter(({ n }) => n > 0)).toEqual([
    { check_key: 'payments_without_invoice', severity: 'warn', n: 1, amount: 77.77 },
  ])
})
