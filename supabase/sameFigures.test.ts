/*
 * Fills one company with a closed year and a current month of sales, purchases, vouchers, payroll
 * and online orders, then asks several reports for the same figure and demands equal answers. The
 * data is built once before the tests and dated relative to today, because the reports are read
 * for the current month or up to its end. Answers come from procedures, from the journal's
 * accounts or from plain queries, and expectSame compares them by the name of their reader. All
 * tests share the company, and the last two post more to it, so they follow the tests that compare
 * the figures as first built.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../backend/database'
import { testDatabase } from '../backend/testing'
import { consolidateGroup } from '../src/accounting/group/consolidateGroup'
import { buildCashFlow } from '../src/accounting/ledgerTools/cashFlow'
import { backupFigures } from '../src/admin/backup/figures'
import { MAIN_BACKUP_TABLES, type MainRows } from '../src/admin/backup/tables'
import { markCancelled } from '../src/admin/backup/tradeSheets'
import { aggregateTradeDocs } from '../src/crm/report/tradeReport'
import type {
  EcomOrderFin,
  FixedAsset,
  MfgOrder,
  PayrollRun,
  Procedures,
  PurchaseReturn,
} from '../src/foundation/backend/schema'
import { periodRange } from '../src/foundation/lists/filters/periods'
import { addMonths, todayISO } from '../src/foundation/text/dates'
import { roundCents } from '../src/foundation/text/numbers'
import { payslipOf } from '../src/hr/payslips/payslip'
import { financialStatements, journalStatements } from '../src/reports/balance/financialStatements'
import { computeTrialBalance } from '../src/reports/balance/trialBalance'
import { classifyExpense } from '../src/reports/profitLoss/classifyExpense'
import { cycleFigures } from '../src/reports/profitLoss/cycleFigures'
import { purchaseFigures } from '../src/reports/trade/purchasesReport'
import { salesFigures } from '../src/reports/trade/salesReport'
import { stockItems } from '../src/reports/trade/stockReport'
import { booksProfit } from '../src/stakeholders/profits/profit'
import { newOwner, serverOf, type User } from './callers'
import { openShelf } from './tests/ecommerce/onlineOrders'
import { payAdvance, payMonth } from './tests/hr/payrollRun'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
  owner = await newOwner(db)
  await trade()
})
afterAll(() => db.close())

/** Asks as a page does, and gets what the page gets. */
async function ask<Name extends keyof Procedures>(
  name: Name,
  args: Procedures[Name]['Args'],
): Promise<Procedures[Name]['Returns']> {
  // Arguments go by name, so their order does not matter and those left out take their defaults.
  // The array joins with commas inside the template: { p_from, p_to } for vat_return becomes
  // "vat_return(p_from => $1,p_to => $2)", and {} becomes "vat_return()".
  const named = Object.keys(args).map((key, at) => `${key} => $${at + 1}`)
  const [{ answer }] = await owner.query<{ answer: Procedures[Name]['Returns'] }>(
    `select to_jsonb(${name}(${named})) as answer`,
    Object.values(args),
  )
  return answer
}

/**
 * One counter numbers lines, invoices and notes alike. Right after a note is made it still holds
 * that note's number, which trade uses to find the note again.
 */
let documents = 0
const line = (qty: number, unit_price: number, more = {}) => ({
  ...{ id: `l${++documents}`, description: 'Goods', qty, unit_price, tax_rate: 15, ...more },
})

const today = todayISO()
const [lastMonth, nextMonth] = [addMonths(today, -1)!, addMonths(today, 1)!]
const lastYear = Number(today.slice(0, 4)) - 1
const inDollars = {
  ...{ currency_code: 'USD', functional_currency_code: 'SAR', exchange_rate: 3.7513, exchange_rate_date: today },
}

async function sell(date: string, items: ReturnType<typeof line>[], more = {}) {
  const id = `invoice ${++documents}`
  const invoice = { id, date, customer_name: 'Noor', payment_method: 'credit', items, ...more }
  await owner.query('select post_invoice($1)', [invoice])
  return { id, items }
}
type Sale = Awaited<ReturnType<typeof sell>>

const call = (procedure: string, ...values: unknown[]) =>
  owner.query(`select ${procedure}(${values.map((_, at) => `$${at + 1}`)})`, values)

/** Takes some of each line back; a debit note charges lines of its own. */
const note = (type: 'credit' | 'debit', { id, items }: Sale, date: string, qty?: number) =>
  owner.query('select post_invoice_note($1)', [
    {
      id: `note ${++documents}`,
      type,
      invoice_id: id,
      date,
      reason: 'Agreed',
      items: items.map(one => ({ ...one, qty: qty ?? one.qty })),
    },
  ])

/** A month with everything that screens could count in different ways, after a year that was closed. */
async function trade() {
  const opening = [
    { account: '1000', debit: 5000 },
    { account: '1010', debit: 20_000.5 },
    { account: '1500', debit: 900 },
    { account: '1590', credit: 100 },
  ]
  await call('post_opening_balances', `${lastYear}-01-01`, JSON.stringify(opening))
  await sell(`${lastYear}-06-15`, [line(3, 20.05)], { payment_method: 'cash' })
  await owner.query("insert into customers (name) values ('Noor')")
  await owner.query("select demo_seed('retail')")

  // These amounts do not divide evenly: 3 × 33.33 + 0.99 is 100.98, and 7.5 % of that is 7.5735.
  // Readers that round at different steps would drift apart by a cent here.
  const discount = { discount_type: 'percent', discount_value: 7.5 }
  const discounted = await sell(today, [line(3, 33.33), line(1, 0.99, { tax_rate: 0 })], discount)
  await note('debit', { ...discounted, items: [line(1, 12.35)] }, today)
  const foreign = await sell(today, [line(7, 19.99)], { ...inDollars, ...discount })
  await note('credit', foreign, today, 2)
  // The customer already has invoices under the old name, and the sales below still send it.
  // Reports by customer must show Noor Trading and no Noor, which the first test checks.
  await owner.query("update customers set name = 'Noor Trading' where name = 'Noor'")
  await note('credit', await sell(today, [line(2, 250.55)], { payment_method: 'cash' }), today)
  await note('credit', await sell(today, [line(5, 41.17)]), today, 1)
  // Taken back in another month than they were sold in.
  await note('credit', await sell(lastMonth, [line(4, 80.05)]), today, 3)
  await note('credit', await sell(lastMonth, [line(1, 61.3)]), today)
  for (const [items, qty] of [[[line(4, 70.15)], 1], [[line(1, 499.95)]]] as const) {
    // The first sale gets 1 of 4 back; the second has no qty and goes back whole. Moved to next
    // month, both notes belong to sales of this month but not to its credits.
    await note('credit', await sell(today, [...items]), today, qty)
    // As it will be by then: nobody dates a note ahead.
    await serverOf(db, owner).query('update invoice_notes set date = $1 where id = $2', [
      nextMonth,
      `note ${documents}`,
    ])
  }

  // M has a manufacturing cost but no purchase cost, so a report that looks at cost_price alone
  // would value its 3 pieces at nothing.
  await owner.query(`insert into inventory (code, name, qty, cost_price, manufacturing_cost)
    values ('G', 'Goods', 0, 0, 0), ('M', 'Made here', 3, 0, 4.55)`)
  // All three bills share this freight, the one in dollars too, which makes the 3 × 35.5 that the
  // purchases test takes off.
  const bill = { supplier_name: 'Sara', date: today, payment_method: 'bank', freight_cost: 35.5 }
  await call('post_purchase', { ...bill, id: 'bill', items: [line(10, 7.77)] })
  await call('post_purchase', { ...bill, id: 'bill abroad', items: [line(3, 9.99)], ...inDollars })
  const owed = { ...bill, id: 'bill on credit', payment_method: 'credit', items: [line(10, 7.77, { item_code: 'G' })] }
  await call('post_purchase', owed)
  const [{ number }] = await owner.query("select number from purchases where id = 'bill on credit'")
  await call('save_purchase_return', {
    ...{ id: 'sent back', supplier_name: 'Sara', purchase_ref: number, date: today, reason: 'Broken' },
    lines: [{ item_code: 'G', description: 'Goods', qty: 3, unit_cost: 7.77 }],
  })
  await call('complete_purchase_return', 'sent back')
  const van = { id: 'van', name: 'Van', acquisition_date: today, cost: 700.7, supplier_name: 'Sara' }
  // jsonb_populate_record gives null for columns that the JSON lacks, so the insert names its
  // columns and leaves the others to the table's defaults.
  await owner.query(
    `insert into fixed_assets (id, name, acquisition_date, cost, supplier_name, payment_method)
     select id, name, acquisition_date, cost, supplier_name, 'credit' from jsonb_populate_record(null::fixed_assets, $1)`,
    [van],
  )

  const expense = { date: today, description: 'Rent', category: 'إيجار', method: 'bank' }
  await call('post_expense', { id: 'with VAT', amount: 1000.1, vat_rate: 15, vat_amount: 150.02, ...expense })
  await call('post_expense', { id: 'without', amount: 80.4, ...expense, category: 'Rent' })

  const voucher = { date: today, amount: 300.3, method: 'cash', purpose: 'Deposit' }
  const customer = { party_type: 'customer', party_name: 'Noor Trading' }
  // An amount written after the spread wins, so 100.1 of the 300.3 deposit is paid back. The fuel
  // voucher is voided two steps later and must not count in the figures.
  await call('issue_voucher', { id: 'deposit', kind: 'receipt', ...voucher, ...customer })
  await call('issue_voucher', { id: 'refund', kind: 'payment', ...voucher, ...customer, amount: 100.1 })
  const fuel = { party_type: 'other', party_name: 'Station', category: 'Fuel' }
  await call('issue_voucher', { id: 'fuel', kind: 'payment', ...voucher, ...fuel })
  await call('void_voucher', 'fuel', 'Mistake')
  await owner.query("insert into employees (id, name, salary, is_saudi) values ('sami', 'Sami', 4100.45, true)")
  await owner.query(`insert into hr_requests (id, employee_id, employee_name, type, amount, status)
    values ('furniture', 'sami', 'Sami', 'advance', 5000.55, 'pending_dept')`)
  await payAdvance(owner, 'furniture')
  await payMonth(owner, today.slice(0, 7), { shares: {}, accepted: ['short', 'again'] })
  await sellOnline()
  await call('year_close_post', lastYear)
}

/** Orders of a store that are paid, delivered, refunded and cancelled, one of them by somebody who is also a customer. */
async function sellOnline() {
  const shop = await openShelf(db, owner)
  const { id } = await shop.offer(33.35, { cost_price: 4 })
  const accept = async (qty: number, order = {}) => {
    const received = await shop.receive({ [id]: qty }, { customer_name: 'Noor Trading', ...order })
    await shop.steps(['ecom_accept_order', received])
    return received
  }
  // Each order is accepted before the next is sent. At 33.35 apiece they come to 100.05, 33.35,
  // 233.45, 66.7, 133.4 and 166.75, which the payments below cover in full or in part.
  const [paid, transferred, atDoor, unpaid, cancelled, waiting] = [
    ...[await accept(3), await accept(1), await accept(7, { payment: { method: 'cod' } })],
    ...[await accept(2), await accept(4), await accept(5)],
  ]
  // Payment and delivery are listed before the refunds that undo them. The cancelled order paid
  // 133.4 and gets 100 back, so 33.4 stays with the store; the waiting one has paid 50 and is not
  // delivered. The order named unpaid pays 10.1 of its 66.7 after delivery, so the rest remains a
  // debt.
  await shop.steps(
    ['ecom_set_payment', paid, 100.05, 'mada', 'Gateway', 2, 'a'],
    ['ecom_set_payment', transferred, 33.35, 'bank_transfer', null, 0, 'b'],
    ['ecom_set_payment', cancelled, 133.4, 'card', 'Gateway', 0, 'c'],
    ['ecom_set_payment', waiting, 50, 'card', 'Gateway', 0, 'd'],
    ...[paid, transferred, atDoor, unpaid].map(
      order => ['ecom_set_fulfilment', order, 'delivered'] as [string, string, string],
    ),
    ['ecom_set_fulfilment', cancelled, 'cancelled'],
    ['ecom_refund_order', 'online 1', paid, 20.01, 'Broken', false],
    ['ecom_refund_order', 'online 2', transferred, 33.35, 'Too late', true, true],
    ['ecom_refund_order', 'online 3', cancelled, 100, 'Cancelled', false],
    ['ecom_set_payment', unpaid, 10.1, 'card', 'Gateway', 0, 'e'],
    ['ecom_cod_collected', atDoor, 'Carrier'],
    // Paid out less their fees, which are an expense with VAT; the second payout was a mistake.
    ['ecom_record_settlement', 'Gateway', today, 80.04, 2.37, 0.36, 'P-1', [paid]],
    ['ecom_record_settlement', 'Carrier', today, 233.45, 21.05, 3.16, 'P-2', [atDoor]],
    ['ecom_record_settlement', 'Gateway', today, 50, 5, 0.75, 'P-3', [waiting]],
  )
  // P-1 pays out the 100.05 of its order less the 20.01 refunded, 80.04, and P-2 the 233.45
  // collected at the door. P-3 is found by its reference and taken back, so neither its 50 nor its
  // fee of 5 may count as paid out.
  const [{ id: mistake }] = await owner.query("select id from ecom_settlements where reference = 'P-3'")
  await shop.steps(['ecom_take_back_settlement', mistake])
}

/** One figure by the name of each reader. */
function expectSame(readings: Record<string, number | null>) {
  const [expected] = Object.values(readings)
  // Readers that all found nothing would agree and prove nothing, so a first reading of 0 fails.
  // The others are then held against the first as one object, which lets a failure show every
  // reader that strays. Equality is exact, so callers round sums of floats to cents beforehand.
  expect(expected).not.toBe(0)
  expect(readings).toEqual(Object.fromEntries(Object.keys(readings).map(reader => [reader, expected])))
}

const { from, to } = periodRange('month', { today })
const PERIOD = { p_from: from, p_to: to }
const MONTH = from.slice(0, 7)

/** What stands on the accounts of the journal, debits above 0. */
async function balances(period: { p_from?: string; p_to: string }) {
  // Debit minus credit puts revenue, VAT owed and debts to suppliers below 0, so callers turn the
  // sign of accounts such as 4000, 2100 and 2000. With p_from this is the movement of a period;
  // without it, the balance that stands on the day p_to.
  const posted = new Map(
    (await ask('journal_balances', period)).map(({ account, debit, credit }) => [account, debit - credit]),
  )
  return (code: string) => roundCents(posted.get(code))
}

test('the sales of a month are the same on all screens, to the halala', async () => {
  const vat = await ask('vat_return', PERIOD)
  const { sums, rows } = await ask('documents_report', { p_kind: 'sales', ...PERIOD })
  const reported = salesFigures(sums)
  // The report sends its rows as columns side by side, so the status of a total is found at the
  // same index. Totals that are not active stay out, or the list would exceed the report's own
  // sum.
  const listed = rows?.total.reduce((sum, total, at) => sum + (rows.status[at] === 'active' ? total : 0), 0)
  expectSame({ 'the list of the sales report': roundCents(listed), 'its sum': reported.total })

  const customers = await ask('customer_sales_report', PERIOD)
  expect(customers.map(({ customer }) => customer)).toContain('Noor Trading')
  expect(customers.map(({ customer }) => customer)).not.toContain('Noor')
  const sales = vat.salesTotal
  const [profit] = (await ask('profit_and_loss', PERIOD)).documents
  expectSame({
    'the VAT return': sales,
    'the trade report': aggregateTradeDocs(await ask('trade_report', { p_kind: 'sales', ...PERIOD })).totals.after,
    'the sales report': reported.afterReturns,
    'sales by customer': roundCents(
      customers.reduce((sum, { total, returns, debits }) => sum + total - returns + debits, 0),
    ),
    'profit and loss': roundCents(profit.sales - profit.returns),
  })
  expect(vat.trend.at(-1)).toEqual({ month: MONTH, out: vat.outputVat, inn: vat.inputVat })

  const onAccount = await balances(PERIOD)
  const derived = await ask('derived_balance', PERIOD)
  // The VAT return counts sales with their VAT, while account 4000 and the income statement hold
  // them without it, so output VAT comes off first.
  expectSame({
    'the VAT return': roundCents(sales - vat.outputVat),
    'the documents': derived.netSalesRevenue,
    'the journal': -onAccount('4000'),
    'the income statement': journalStatements(await ask('journal_statements', PERIOD)).revenue,
  })
  expect([derived.inputVat, derived.outputVat]).toEqual([vat.inputVat, vat.outputVat])
  expectSame({ 'the VAT return': roundCents(vat.outputVat - vat.inputVat), 'the journal': -onAccount('2100') })

  // Home counts notes in the month of their invoice.
  const [{ elsewhere, taken_back, charged }] = await owner.query<Record<string, string>>(
    `select
       sum(amount) filter (where type = 'credit' and sold in_month and not noted in_month) as elsewhere,
       sum(amount) filter (where type = 'credit' and noted in_month and not sold in_month) as taken_back,
       sum(amount) filter (where type = 'debit' and noted in_month) as charged
     from (
       select note.type, invoice.date as sold, note.date as noted, coalesce(note.total_functional, note.total) as amount
       from invoice_notes as note join invoices as invoice on invoice.id = invoice_id
     ) as notes`.replaceAll('in_month', 'between $1 and $2'),
    [from, to],
  )
  // Each kind of note has to exist, or the comparison below would hold without testing anything. A
  // sum over no rows is null, which Number makes 0, so that fails here as well.
  expect(Math.min(Number(elsewhere), Number(taken_back), Number(charged))).toBeGreaterThan(0)
  const dashboard = await ask('sales_figures', {})
  // The VAT return dates a credit by its note, home by its invoice. Credits noted elsewhere for
  // this month's sales are therefore taken off, and this month's credits for other sales are added
  // again. The 3 × 80.05 taken back today from a sale of last month lower the VAT return but not
  // home.
  expectSame({
    'the documents': roundCents(sales - Number(elsewhere) + Number(taken_back)),
    home: (await ask('home_figures', {})).monthSales,
    'the sales dashboard': dashboard.months.find(({ key }) => key === MONTH)?.value ?? null,
  })
  expect(dashboard.year.ranked.map(({ name }) => name)).not.toContain('Noor')
})

test('purchases and expenses of a month are the same on all screens, without what went back', async () => {
  const vat = await ask('vat_return', PERIOD)
  const onAccount = await balances(PERIOD)
  const derived = await ask('derived_balance', PERIOD)
  const figures = await ask('profit_and_loss', PERIOD)
  const cycle = cycleFigures(figures, classifyExpense, month => month === MONTH)
  const { income, netProfit } = journalStatements(await ask('journal_statements', PERIOD))
  // Costs stand below 0 in the income statement, hence the minus signs below. A line that is
  // missing reads as 0 and cannot match, because expectSame refuses 0 as the first reading.
  const amountOf = (key: string) => income.find(line => line.key === key)?.amount ?? 0
  expectSame({
    'the documents': derived.purchasesSubtotal,
    'the journal': onAccount('5200'),
    'the income statement': -amountOf('cogs_row'),
  })

  const purchases = await ask('documents_report', { p_kind: 'purchases', ...PERIOD })
  // The goods sent back in trade cost 3 × 7.77 = 23.31; with 15 % VAT that is 26.8065, rounded to
  // 26.81.
  expect(purchases.notes?.total).toEqual([26.81, 62.1])
  // Profit and loss counts freight among purchases and the other readers do not. The VAT return in
  // turn includes expenses and assets in its purchases, so those are taken off there.
  const freight = 3 * 35.5
  const dashboard = await ask('procurement_figures', {})
  expectSame({
    'the VAT return': roundCents(vat.purchaseTotal - vat.expenseTotal - vat.assetTotal),
    'the purchases report': purchaseFigures(purchases.sums).afterReturns,
    'the trade report': aggregateTradeDocs(await ask('trade_report', { p_kind: 'purchases', ...PERIOD })).totals.after,
    'profit and loss': roundCents(cycle.purchases - freight),
    'the procurement dashboard': dashboard.months.find(({ key }) => key === MONTH)?.value ?? 0,
  })

  const { categories } = await ask('expenses_report', PERIOD)
  const centres = await owner.query<{ expenses: number; payroll: number }>(
    'select expenses::float, payroll::float from cost_centre_sums($1, $2)',
    [from, to],
  )
  // The fees of payment gateways are expenses on an account of their own.
  expect(onAccount('5400')).toBeGreaterThan(23.42)
  expectSame({
    'the documents': derived.expensesTotal,
    'the journal': roundCents(onAccount('5000') + onAccount('5400')),
    'the income statement': -roundCents(amountOf('5000') + amountOf('5400')),
    'the expenses report': roundCents(categories.reduce((sum, { amount }) => sum + amount, 0)),
    'profit and loss': roundCents(cycle.opexExpenses + cycle.misc + cycle.liabilities),
    'cost centres': roundCents(centres.reduce((sum, { expenses }) => sum + expenses, 0)),
    home: (await ask('home_figures', {})).monthExpenses,
  })
  const runs = await ask('payroll_report', PERIOD)
  // A run without an advance taken off would make the payroll comparison too easy: with one, the
  // total that the company owes and the net that it pays differ.
  expect(runs.reduce((sum, { advances }) => sum + advances, 0)).toBeGreaterThan(0)
  expectSame({
    'the documents': derived.payrollTotal,
    'the journal': onAccount('5300'),
    'the income statement': -amountOf('5300'),
    'the payroll report': roundCents(runs.reduce((sum, { total }) => sum + total, 0)),
    'profit and loss': cycle.payroll,
    'cost centres': roundCents(centres.reduce((sum, { payroll }) => sum + payroll, 0)),
  })
  expectSame({
    'the documents': computeTrialBalance(derived).netProfit,
    'the income statement': netProfit,
    'what partners share': booksProfit(await ask('stk_books', PERIOD)).profit,
  })
})

test('what there is at the end of a month is the same by the documents and in the journal', async () => {
  const derived = await ask('derived_balance', { p_to: to })
  const onAccount = await balances({ p_to: to })
  const flow = buildCashFlow(await ask('cash_flow_statement', PERIOD))
  const treasury = await ask('treasury_balances', {})
  expect(flow.ok).toBe(true)
  expectSame({ 'the cash book': derived.cashBalance, 'the journal': onAccount('1000'), treasury: treasury.cash })
  expectSame({ 'the bank book': derived.bankBalance, 'the journal': onAccount('1010'), treasury: treasury.bank })
  // Each row brings its own opening, so opening + debit - credit over all rows is what cash and
  // bank hold together at the end.
  const moved = await ask('cash_report', PERIOD)
  expectSame({
    'the cash flow': flow.closing,
    'the books': roundCents(onAccount('1000') + onAccount('1010')),
    'beside the reports': roundCents(
      moved.reduce((sum, { opening, debit, credit }) => sum + opening + debit - credit, 0),
    ),
  })

  expectSame({ 'the advances of employees': derived.staffAdvances, 'the journal': onAccount('1060') })
  const payslips = (await owner.query<PayrollRun>('select * from payroll')).flatMap(({ month, details }) =>
    details.map(line => payslipOf(undefined, line, month)),
  )
  // This query runs on db and not as the owner, so it names the tenant itself. It adds up the
  // lines meant for the transfer, which have to match both the payslips and the net pay in the
  // payroll report.
  const {
    rows: [{ transferred }],
  } = await db.query<{ transferred: number }>(
    `select sum((line ->> 'net')::float) as transferred
     from payroll as run, jsonb_array_elements(app.transfer_lines(run)) as line where tenant_id = $1`,
    [owner.id],
  )
  expectSame({
    payslips: roundCents(payslips.reduce((sum, { gross, totalDeductions }) => sum + gross - totalDeductions, 0)),
    'their transfer': roundCents(transferred),
    'what was paid': roundCents((await ask('payroll_report', {})).reduce((sum, { net }) => sum + net, 0)),
  })

  const suppliers = await ask('supplier_balances', { p_to: to })
  // Account 2000 holds more than the bills of suppliers: unpaid expenses with their VAT and wages
  // not yet settled stand there too. They are worked out from the documents and taken off, so that
  // what remains can be compared with the suppliers' balances.
  const [others] = await owner.query<{ owed: number }>(
    `select sum(amount + vat_amount) filter (where paid is false)::float
       + (select sum(total) from payroll)::float - sum(settled) filter (where settles = 'wages')::float as owed
     from expenses`,
  )
  expectSame({
    'the journal': roundCents(-onAccount('2000') - others.owed),
    'the balances of suppliers': roundCents(suppliers.reduce((sum, { closing }) => sum + closing, 0)),
    payables: (await ask('payables', {})).totals.outstanding,
  })

  // Nothing came in by the opening balances, and the closed year stays out of this one.
  const begun = await ask('cash_flow_statement', { p_from: `${lastYear}-01-01`, p_to: to })
  // The 5000 in cash and 20,000.5 in the bank were posted on the first day of this period, and
  // still they must be its opening and not an inflow.
  expect(begun.opening).toBe(25_000.5)
  const [bought] = await owner.query("select sum(cost)::float as cost from fixed_assets where payment_method = 'bank'")
  // Only assets paid from the bank may appear as money spent. The 900 from the opening balances
  // and the van bought on credit moved no cash, so either would make this figure too high.
  expect(begun.rows.filter(({ account }) => account === '1500')).toMatchObject([{ inflow: 0, outflow: bought.cost }])

  const customers = await ask('customer_balances', { p_to: to })
  expectSame({
    'the documents': derived.accountsReceivable,
    'the journal': onAccount('1100'),
    'the balances of customers': roundCents(customers.reduce((sum, { closing }) => sum + closing, 0)),
  })
  // Debts have no end: what comes back next month is owed no more.
  const { rows: debts } = await ask('customer_debts', {})
  // The two notes dated next month lie beyond the end of this one. A date far ahead brings them
  // into the journal's balance, as home and the debt ages already count them.
  expectSame({
    'the journal': (await balances({ p_to: '2999-12-31' }))('1100'),
    home: (await ask('home_figures', {})).receivables,
    'debt ages': roundCents(debts.reduce((sum, { totalOutstanding }) => sum + totalOutstanding, 0)),
  })
})

test('what gateways and carriers hold is neither cash nor bank, and what buyers have left with the stores is owed', async () => {
  const accounts = await owner.query<{ role: string; code: string }>('select role, code from ecom_account_map')
  const onAccount = await balances({ p_to: to })
  const standing = (role: string) => onAccount(accounts.find(account => account.role === role)!.code)
  const [{ open }] = await owner.query<{ open: number }>('select sum(adv_open)::float as open from ecom_order_fin')
  const finance = await ask('ecom_finance_summary', {})
  if (!finance.ok) throw new Error(finance.error)
  // Cash that carriers still hold is the starting value of the sum, because unsettled does not
  // contain it. The overview's figure lacks it as well and gets it added below.
  const held = finance.unsettled.reduce((sum, { amount }) => sum + amount, finance.cod_waiting.amount)
  expectSame({
    'the finance of stores': roundCents(held),
    'their overview': roundCents((await ask('ecom_overview_figures', {})).unsettled + finance.cod_waiting.amount),
    'its balance in the books': finance.book?.clearing ?? 0,
    'the journal': standing('clearing'),
  })
  const payouts = await owner.query<{ net: number; fee: number }>(
    `select sum(net)::float as net, sum(fee)::float as fee from ecom_settlements where taken_back_on is null`,
  )
  // Unlike the payouts above, the cash book is summed without leaving out those taken back, so P-3
  // must come to nothing there by itself.
  const [inBank] = await owner.query<{ net: number }>(
    "select sum(amount)::float as net from cashbox where document_kind = 'ecom_settlements' and method = 'bank'",
  )
  expectSame({ payouts: payouts[0].net, 'the cash book': inBank.net, 'the finance of stores': finance.settlements.net })
  expectSame({
    payouts: payouts[0].fee,
    'the journal': standing('fees'),
    'the finance of stores': finance.settlements.fee,
  })
  expectSame({ 'the orders': open, 'the journal': -standing('advances') })
})

test('the statements of a closed year are the same alone, in the group and in the backup', async () => {
  const year = { p_from: `${lastYear}-01-01`, p_to: `${lastYear}-12-31` }
  const [{ id }] = await owner.query<{ id: string }>("insert into company_groups (name) values ('All') returning id")
  // With no eliminations, a group that holds just this company has to repeat the company's own
  // profit.
  const inGroup = async (period: typeof year) =>
    consolidateGroup(await ask('group_trial_balance', { p_group: id, ...period }), { members: [], eliminations: [] })
  const own = journalStatements(await ask('journal_statements', year))
  const derived = financialStatements(computeTrialBalance(await ask('derived_balance', year)))
  const { incomeStatement, balanceSheet } = await inGroup(year)
  expectSame({ 'the journal': own.netProfit, 'the documents': derived.netProfit, 'the group': incomeStatement.profit })
  expect(balanceSheet.balanced).toBe(true)

  // The end lies two years after lastYear, so that notes dated next month are inside even when
  // today is in December.
  const always = { p_from: `${lastYear}-01-01`, p_to: `${lastYear + 2}-12-31` }
  const whole = journalStatements(await ask('journal_statements', always))
  expectSame({ assets: whole.totalAssets, 'debts and equity': whole.liabilities.at(-1)?.amount ?? 0 })
  expectSame({ 'the journal': whole.netProfit, 'the group': (await inGroup(always)).incomeStatement.profit })

  const rows: Record<string, unknown[]> = {}
  for (const [key, table] of Object.entries(MAIN_BACKUP_TABLES)) {
    rows[key] = (await owner.query<{ row: unknown }>(`select to_jsonb(stored) as row from ${table} as stored`)).map(
      ({ row }) => row,
    )
  }
  const returns = await owner.query<{ row: PurchaseReturn }>(
    'select to_jsonb(sent) as row from purchase_returns as sent',
  )
  const assets = await owner.query<{ row: FixedAsset }>('select to_jsonb(asset) as row from fixed_assets as asset')
  const sent = await owner.query<{ row: EcomOrderFin }>('select to_jsonb(sale) as row from ecom_order_fin as sale')
  const making = await owner.query<{ row: MfgOrder }>('select to_jsonb(made) as row from mfg_orders as made')
  // A label consists of parts joined by " / ", and the second becomes the key, so a label ending
  // in "/ Sales" is found as Sales. Credit notes are compared with the sign turned, since the
  // backup lists them as a deduction.
  const backup = Object.fromEntries(
    backupFigures(
      markCancelled(rows as unknown as MainRows),
      returns.map(({ row }) => row),
      assets.map(({ row }) => row),
      { sent: sent.map(({ row }) => row), making: making.map(({ row }) => row) },
    ).map(([label, value]) => [label.split(' / ')[1], value]),
  )
  const vat = await ask('vat_return', always)
  const sums = await ask('derived_balance', always)
  const reported = salesFigures((await ask('documents_report', { p_kind: 'sales', ...always })).sums)
  expect(backup).toMatchObject({
    ...{ Sales: reported.total, 'Output VAT': reported.vat, 'Credit notes': -reported.returns },
    ...{ 'Net sales': vat.salesTotal, 'Net output VAT': vat.outputVat, 'Input VAT': vat.inputVat },
    ...{ Purchases: roundCents(vat.purchaseTotal - vat.expenseTotal - vat.assetTotal), Expenses: sums.expensesTotal },
    ...{
      'Cash balance': sums.cashBalance,
      'Bank balance': sums.bankBalance,
      'Stock value': sums.inventoryValue,
      Payroll: sums.payrollTotal,
    },
  })
  // What was made and never bought is worth something too.
  expect(stockItems(await ask('stock_report', {})).find(({ code }) => code === 'M')?.cost).toBe(4.55)
  // The valuation is posted after the figures above were read, so its entry cannot change them.
  // Account 1200 then has to show the stock value that the documents gave beforehand.
  await call('post_inventory_valuation', today)
  expect((await balances({ p_to: to }))('1200')).toBe(sums.inventoryValue)
})

test('money that no document explains is earned and spent in the journal and in the reports alike', async () => {
  const read = async () => {
    const [derived, figures] = [await ask('derived_balance', PERIOD), await ask('profit_and_loss', PERIOD)]
    const cycle = cycleFigures(figures, classifyExpense, month => month === MONTH)
    const onAccount = await balances(PERIOD)
    return {
      earned: { documents: derived.netSalesRevenue, 'profit and loss': cycle.sales, journal: -onAccount('4000') },
      spent: { documents: derived.expensesTotal, 'profit and loss': cycle.misc, journal: onAccount('5000') },
    }
  }
  // The month already holds the documents of trade, so what counts is how much each figure grows.
  // The scrap must add 650.25 to what is earned and the fee 400.1 to what is spent.
  const before = await read()
  const other = { date: today, method: 'cash', party_type: 'other', party_name: 'Yard' }
  await call('issue_voucher', { id: 'scrap', kind: 'receipt', amount: 650.25, purpose: 'Scrap', ...other })
  await call('issue_voucher', { id: 'fee', kind: 'payment', amount: 400.1, purpose: 'Fee', ...other })
  await call('issue_voucher', { id: 'wrong', kind: 'receipt', amount: 70, purpose: 'Scrap', ...other })
  await call('void_voucher', 'wrong', 'Mistake')
  // This receipt names account 3000, so it is no income: were it counted, the growth would be
  // 740.25 instead of 650.25. The voided receipt of 70 must likewise leave no difference.
  await call('issue_voucher', { id: 'loan', kind: 'receipt', amount: 90, purpose: 'Own', ...other, account: '3000' })
  const after = await read()
  for (const [kind, amount] of [['earned', 650.25] as const, ['spent', 400.1] as const]) {
    for (const [reader, figure] of Object.entries(after[kind])) {
      const known = before[kind][reader as keyof (typeof before)[typeof kind]]
      // The reader's name is compared along with the amount, so that a failure tells which report
      // is off. Rounding removes the remainder that subtracting floats can leave.
      expect([reader, roundCents(figure - known)]).toEqual([reader, amount])
    }
  }
})
