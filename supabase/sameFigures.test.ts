import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../backend/database'
import { testDatabase } from '../backend/testing'
import type { Procedures } from '../src/foundation/backend/schema'
import { periodRange } from '../src/foundation/reports/periods'
import { roundCents } from '../src/foundation/reports/series'
import { addMonths, todayISO } from '../src/foundation/text/dates'
import { sumOfKind } from '../src/reports/trade/documents'
import { salesFigures } from '../src/reports/trade/salesReport'
import { newOwner, type User } from './callers'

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
  const named = Object.keys(args).map((key, at) => `${key} => $${at + 1}`)
  const [{ answer }] = await owner.query<{ answer: Procedures[Name]['Returns'] }>(
    `select to_jsonb(${name}(${named})) as answer`,
    Object.values(args),
  )
  return answer
}

let documents = 0
const line = (qty: number, unit_price: number, more = {}) => ({
  ...{ id: `l${++documents}`, description: 'Goods', qty, unit_price, tax_rate: 15, ...more },
})

const today = todayISO()
const [lastMonth, nextMonth] = [addMonths(today, -1)!, addMonths(today, 1)!]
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

/** A month with everything that screens could count in different ways. */
async function trade() {
  await owner.query("select demo_seed('retail')")
  const discount = { discount_type: 'percent', discount_value: 7.5 }
  const discounted = await sell(today, [line(3, 33.33), line(1, 0.99, { tax_rate: 0 })], discount)
  await note('debit', { ...discounted, items: [line(1, 12.35)] }, today)
  const foreign = await sell(today, [line(7, 19.99)], { ...inDollars, ...discount })
  await note('credit', foreign, today, 2)
  await note('credit', await sell(today, [line(2, 250.55)], { payment_method: 'cash' }), today)
  await note('credit', await sell(today, [line(5, 41.17)]), today, 1)
  // Taken back in another month than they were sold in.
  await note('credit', await sell(lastMonth, [line(4, 80.05)]), today, 3)
  await note('credit', await sell(lastMonth, [line(1, 61.3)]), today)
  await note('credit', await sell(today, [line(4, 70.15)]), nextMonth, 1)
  await note('credit', await sell(today, [line(1, 499.95)]), nextMonth)

  const bill = { supplier_name: 'Sara', date: today, payment_method: 'bank', freight_cost: 35.5 }
  await owner.query('select post_purchase($1)', [{ id: 'bill', items: [line(10, 7.77)], ...bill }])
  await owner.query('select post_purchase($1)', [{ id: 'bill abroad', items: [line(3, 9.99)], ...bill, ...inDollars }])
  const expense = { date: today, description: 'Rent', category: 'إيجار', method: 'bank' }
  await owner.query('select post_expense($1)', [
    { id: 'with VAT', amount: 1000.1, vat_rate: 15, vat_amount: 150.02, ...expense },
  ])
  await owner.query('select post_expense($1)', [{ id: 'without', amount: 80.4, ...expense }])
}

test('the sales of a month are the same on all screens, to the halala', async () => {
  const { from, to } = periodRange('month', { today })
  const period = { p_from: from, p_to: to }
  const month = from.slice(0, 7)

  const vat = await ask('vat_return', period)
  const sales = vat.salesTotal
  const beforeVat = roundCents(sales - vat.outputVat)

  const [traded] = (await ask('trade_report', { p_kind: 'sales', ...period })).months
  expect({ 'trade report': roundCents(traded.total + traded.adj) }).toEqual({ 'trade report': sales })
  const { sums, rows } = await ask('documents_report', { p_kind: 'sales', ...period })
  const reported = salesFigures(sums)
  const listed = roundCents(rows?.total.reduce((sum, total, at) => sum + (rows.status[at] === 'active' ? total : 0), 0))
  expect({ 'sales report': reported.afterReturns, listed }).toEqual({ 'sales report': sales, listed: reported.total })
  const customers = await ask('customer_sales_report', period)
  const bought = customers.reduce((sum, { total, returns, debits }) => sum + total - returns + debits, 0)
  expect({ 'sales by customer': roundCents(bought) }).toEqual({ 'sales by customer': sales })
  const [profit] = (await ask('profit_and_loss', period)).documents
  expect({ 'profit and loss': roundCents(profit.sales - profit.returns) }).toEqual({ 'profit and loss': sales })
  expect(vat.trend.at(-1)).toEqual({ month, out: vat.outputVat, inn: vat.inputVat })

  const derived = await ask('derived_balance', period)
  const posted = new Map((await ask('journal_balances', period)).map(sum => [sum.account, sum]))
  const onAccount = (code: string) => roundCents((posted.get(code)?.debit ?? 0) - (posted.get(code)?.credit ?? 0))
  expect([derived.netSalesRevenue, -onAccount('4000')]).toEqual([beforeVat, beforeVat])
  expect([derived.inputVat, derived.outputVat]).toEqual([vat.inputVat, vat.outputVat])
  expect(-onAccount('2100')).toBe(roundCents(vat.outputVat - vat.inputVat))
  expect([derived.purchasesSubtotal, derived.expensesTotal]).toEqual([onAccount('5200'), onAccount('5000')])

  const billed = await ask('documents_report', { p_kind: 'purchases', ...period })
  expect(sumOfKind(billed.sums, 'purchases').total).toBe(roundCents(vat.purchaseTotal - vat.expenseTotal))
  const { categories } = await ask('expenses_report', period)
  expect(roundCents(categories.reduce((sum, { amount }) => sum + amount, 0))).toBe(derived.expensesTotal)

  // Home and the sales dashboard take a credit note off the month of its invoice, and leave debit notes out.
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
  expect(Math.min(Number(elsewhere), Number(taken_back), Number(charged))).toBeGreaterThan(0)
  const ofItsInvoices = roundCents(sales - Number(elsewhere) + Number(taken_back) - Number(charged))
  expect((await ask('home_figures', {})).monthSales).toBe(ofItsInvoices)
  const shown = (await ask('sales_figures', {})).months.find(({ key }) => key === month)
  expect(shown?.value).toBe(ofItsInvoices)
})

test('what there is at the end of a month is the same by the documents and in the journal', async () => {
  const { to } = periodRange('month', { today })
  const derived = await ask('derived_balance', { p_to: to })
  const posted = new Map(
    (await ask('journal_balances', { p_to: to })).map(sum => [sum.account, sum.debit - sum.credit]),
  )
  const [cash, bank, owed] = ['1000', '1010', '1100'].map(code => roundCents(posted.get(code)))
  expect([derived.cashBalance, derived.bankBalance, derived.accountsReceivable]).toEqual([cash, bank, owed])
  const customers = await ask('customer_balances', { p_to: to })
  expect(roundCents(customers.reduce((sum, { closing }) => sum + closing, 0))).toBe(owed)
})
