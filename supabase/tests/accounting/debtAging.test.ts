import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { CustomerDebts } from '../../../src/accounting/debtAging/jsonColumns'
import { addDays, todayISO } from '../../../src/foundation/text/dates'
import type { CustomerBalance } from '../../../src/sales/statement/jsonColumns'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
})
afterAll(() => db.close())

let documents = 0
async function sell(price: number, daysAgo: number, changes: object = {}) {
  const id = `sold ${++documents}`
  const items = [{ id: 'l', description: 'Goods', qty: 2, unit_price: price / 2, tax_rate: 0 }]
  const sale = { date: addDays(-daysAgo), customer_name: 'Noor', payment_method: 'credit', items }
  await owner.query('select post_invoice($1)', [{ id, ...sale, ...changes }])
  return id
}
const note = (invoice_id: string, type: 'credit' | 'debit', line: object, daysAgo = 0) =>
  owner.query('select post_invoice_note($1)', [
    {
      ...{ id: `note ${++documents}`, invoice_id, type, date: addDays(-daysAgo), reason: 'Agreed' },
      items: [{ id: 'l', description: 'Goods', tax_rate: 0, ...line }],
    },
  ])
const collect = (amount: number, date = todayISO(), customer = 'Noor') =>
  owner.query("select record_customer_payment($1, $2, $3, 'bank', $4)", [
    ...[`paid ${++documents}`, customer, amount, date],
  ])

async function debts(by = owner) {
  const [{ debts }] = await by.query<{ debts: CustomerDebts }>('select customer_debts() as debts')
  return debts
}

test('the ages of a debt add up to the balance of the statement, the figure at home and the journal', async () => {
  const old = await sell(1000, 120, { due_date: addDays(-100) })
  const returned = await sell(300, 70)
  await sell(80.1, 10, { due_date: addDays(20) })
  await sell(100, 40, {
    ...{ currency_code: 'USD', functional_currency_code: 'SAR', exchange_rate: 3.7501 },
    exchange_rate_date: addDays(-40),
  })
  const cash = await sell(500, 50, { payment_method: 'cash' })
  await note(old, 'credit', { qty: 1 })
  await note(returned, 'credit', { qty: 2 })
  await note(cash, 'credit', { qty: 1 })
  await note(cash, 'debit', { qty: 1, unit_price: 9 })
  // What is asked for later is owed since then, not since the sale.
  await note(old, 'debit', { qty: 1, unit_price: 33.3 }, 35)
  await collect(120.05)

  const { rows } = await debts()
  expect(rows).toMatchObject([
    {
      ...{ customer: 'Noor', totalInvoiced: 988.41, totalCollected: 120.05, totalOutstanding: 868.36 },
      buckets: { b0_30: 80.1, b31_60: 408.31, b61_90: 0, b90plus: 379.95 },
    },
  ])
  const [{ balances, home, booked }] = await owner.query<{ balances: CustomerBalance[]; home: number; booked: number }>(
    `select customer_balances() as balances, (home_figures() ->> 'receivables')::float as home,
       (select sum(debit - credit)::float from journal_lines where account = '1100') as booked`,
  )
  expect([balances[0].closing, home, booked]).toEqual([868.36, 868.36, 868.36])
})

test('who got more back than they had paid owes it, with or without a sale on credit', async () => {
  const back = { kind: 'payment', date: addDays(-40), party_type: 'customer', party_name: 'Noor', method: 'cash' }
  await owner.query('select issue_voucher($1)', [
    { id: `back ${owner.id}`, purpose: 'Goods returned', ...back, amount: 70 },
  ])
  await collect(20)
  const owed = async () => (await debts()).rows.map(({ totalOutstanding, buckets }) => [totalOutstanding, buckets])
  const ages = { b0_30: 0, b31_60: 50, b61_90: 0, b90plus: 0 }
  expect(await owed()).toEqual([[50, ages]])
  await sell(100, 5)
  expect(await owed()).toEqual([[150, { ...ages, b0_30: 100 }]])
})

test('money of the last 30 days counts also from those who owe nothing any more', async () => {
  await sell(100, 60)
  await collect(150)
  await collect(20, addDays(-30), 'Somebody')
  await collect(7, addDays(-31))
  expect(await debts()).toEqual({ rows: [], collected30: 170 })
  // It would stand in the journal, and in nobody's account.
  await expect(collect(5, todayISO(), ' ')).rejects.toThrow('bad_payment')
})

test('debts are seen by those who work with them, each in their own company', async () => {
  await sell(100, 1)
  const staff = (views: string[]) => newStaff(db, owner, { permissions: { views, approvals: [] } })
  expect((await debts(await staff(['debtaging']))).rows).toHaveLength(1)
  await expect(debts(await staff(['inventory']))).rejects.toThrow('not_allowed')
  expect(await debts(await newOwner(db))).toEqual({ rows: [], collected30: 0 })
})

test('a sale in euros is settled in full at another rate, and nothing is left for the next invoice', async () => {
  const euros = { currency_code: 'EUR', functional_currency_code: 'SAR', exchange_rate: 4.1 }
  await sell(10_000, 20, { ...euros, exchange_rate_date: addDays(-20) })
  const [{ abroad }] = await owner.query<{ abroad: number }>("select customer_open_abroad('Noor')::float as abroad")
  expect(abroad).toBe(41_000)
  const collectAll = (id: string, amount: number, owed = 41_000) =>
    owner.query("select record_customer_payment($1, 'Noor', $2, 'bank', $3, p_settles => $4)", [
      ...[id + owner.id, amount, todayISO(), owed],
    ])
  await expect(collectAll('far', 46_000)).rejects.toThrow('not_in_full')
  // Somebody collected a part after the dialog had opened.
  await expect(collectAll('late', 44_000, 42_000)).rejects.toThrow('not_in_full')
  for (const _ of ['sent', 'sent again']) await collectAll('all', 44_000)
  expect((await debts()).rows).toEqual([])
  await sell(100, 0)
  expect((await debts()).rows).toMatchObject([{ totalOutstanding: 100 }])
  const income = async () =>
    (
      await owner.query<{ account: string; balance: number }>(
        'select account, sum(debit - credit)::float as balance from journal_lines group by 1 order by 1',
      )
    ).map(({ account, balance }) => [account, balance])
  expect(await income()).toEqual([
    ['1010', 44_000],
    ['1100', 100],
    ['4000', -44_100],
  ])
  await owner.query('select take_back_payment($1)', [`all${owner.id}`])
  expect((await debts()).rows).toMatchObject([{ totalOutstanding: 41_100 }])
  expect(await income()).toEqual([
    ['1010', 0],
    ['1100', 41_100],
    ['4000', -41_100],
  ])
})
