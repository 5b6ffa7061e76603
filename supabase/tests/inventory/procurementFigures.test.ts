/*
 * Checks the sums that procurement_figures gives for a company's bills and purchase orders. Bills
 * and orders are mostly inserted straight into their tables, so that dates, states and totals can
 * be set freely, and the figures are then read as the owner. Expected values are worked out from
 * today in the company's time, three hours ahead of UTC. The last test compares several reports of
 * an owner whose bills are all cancelled with those of an owner who has none.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { ProcurementSums } from '../../../src/inventory/dashboard/jsonColumns'
import { newOwner, serverOf, type User } from '../../callers'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

/** The company's day. */
const today = new Date(Date.now() + 3 * 3_600_000).toISOString().slice(0, 10)
const year = Number(today.slice(0, 4))
const day = (days: number) => new Date(Date.parse(today) + days * 86_400_000).toISOString().slice(0, 10)

const figures = async (user: User) =>
  (await user.query<{ sums: ProcurementSums }>('select procurement_figures() as sums'))[0].sums

test('a year is summed from its first day to its last, in riyals and whatever the letters of a name', async () => {
  const owner = await newOwner(db)
  // inRiyals fills total_functional. Where it is null, the figures count the total itself as
  // riyals.
  const bill = (date: string, supplier: string, total: number, inRiyals: number | null = null, method = 'credit') =>
    serverOf(db, owner).query(
      `insert into purchases (tenant_id, number, date, supplier_name, total, total_functional, payment_method, items, vat_total, subtotal)
       values ($1, gen_random_uuid(), $2, $3, $4, $5, $6, '[]', 0, 0)`,
      [owner.id, date, supplier, total, inRiyals, method],
    )
  // These five stand on the edges: the first and last day of this year, one day between, and the
  // days just before and after the year.
  await bill(`${year}-01-01`, 'Amal  Trading', 100, null, 'bank')
  await bill(`${year}-12-31`, 'amal trading', 10, 37.5)
  await bill(`${year}-06-01`, '', 20)
  await bill(`${year - 1}-12-31`, 'Noor', 1000)
  await bill(`${year + 1}-01-01`, 'Noor', 2000)

  const sums = await figures(owner)
  // 100 + 37.5 + 20 make 157.5. The two spellings of Amal Trading are one supplier with 137.5. An
  // empty name is shown as a dash and still counts as a supplier. payMix counts bills, not money.
  expect(sums.year).toEqual({
    ...{ spend: 157.5, suppliers: 2 },
    ranked: [
      { name: 'Amal Trading', value: 137.5 },
      { name: '—', value: 20 },
    ],
    payMix: [
      { name: 'credit', value: 2 },
      { name: 'bank', value: 1 },
    ],
  })
  // The number of bills and the weekdays are not bound to the year, so the two bills outside it
  // count as well.
  expect([sums.bills, sums.weekdays.reduce((sum, bills) => sum + bills, 0)]).toEqual([5, 5])
  // A date without a time is read as UTC, so the weekday has to be taken in UTC too. Index 0 is
  // Sunday.
  expect(sums.weekdays[new Date(`${year}-01-01`).getUTCDay()]).toBeGreaterThan(0)
  expect(sums.months).toContainEqual({ key: `${year - 1}-12`, value: 1000 })
  // A company without bills gets zeros and empty lists, not nulls.
  expect(await figures(await newOwner(db))).toMatchObject({
    ...{ today, bills: 0, months: [], weekdays: [0, 0, 0, 0, 0, 0, 0] },
    year: { spend: 0, suppliers: 0, ranked: [], payMix: [] },
  })
})

test('orders are late, on time and quick by the days that they name', async () => {
  const owner = await newOwner(db)
  // dates holds, in this order, the day of the order, the expected day, the day of receipt and the
  // exact time of receipt.
  const order = (
    number: string,
    status: string,
    dates: (string | null)[],
    total = 50,
    inRiyals: number | null = null,
  ) =>
    serverOf(db, owner).query(
      `insert into purchase_orders (tenant_id, number, status, date, expected_date, received_date, received_at, total,
         total_functional, supplier_name, items, subtotal, vat_total)
       values ($1, $2, $3, $4, $5, $6, $7, $8, $9, 'Amal', '[]', 0, 0)`,
      [owner.id, number, status, ...dates, total, inRiyals],
    )
  // Of the three orders still on their way just this one is late: the next is due today, which is
  // in time, and the third names no day.
  await order('late', 'dispatched', [day(-20), day(-1), null, null])
  await order('due today', 'draft', [day(-21), day(0), null, null])
  await order('whenever', 'awaiting_approval', [day(-22), null, null, null])
  await order('on the day', 'received', [day(-30), day(-20), day(-20), null])
  await order('a day late', 'received', [day(-31), day(-20), day(-19), null])
  // At one in the morning in Riyadh it is still the day before elsewhere.
  await order('by the clock', 'received', [day(-9), day(-5), null, `${day(-5)}T22:00:00Z`])
  // Received two days before its own date. It counts as received, but not in the average time,
  // which it would pull down.
  await order('before its date', 'received', [day(-1), null, day(-3), null], 100, 375)

  const { orders } = await figures(owner)
  // Judged are the three received orders with an expected day, and one of them came in time. They
  // took 10, 12 and 5 days, on average 9. The 5 runs to day -4, since 22:00 UTC is already the
  // next day in Riyadh.
  expect(orders).toMatchObject({
    flow: { draft: 1, awaiting_approval: 1, dispatched: 1, received: 4 },
    ...{ late: 1, judged: 3, onTime: 1, cycleDays: 9 },
  })
  // The five newest by their date, with totals in riyals. The two oldest, of 30 and 31 days ago,
  // fall off the end.
  expect(orders.latest.map(({ number, total }) => [number, total])).toEqual([
    ['before its date', 375],
    ['by the clock', 50],
    ['late', 50],
    ['due today', 50],
    ['whenever', 50],
  ])
})

test('a cancelled bill stands in no figure', async () => {
  const [owner, without] = [await newOwner(db), await newOwner(db)]
  // One bill for each spelling of the status, so that neither the letters nor the word used for
  // cancelling brings a bill back into the sums.
  await serverOf(db, owner).query(
    `insert into purchases (tenant_id, number, date, supplier_name, total, payment_method, items, vat_total, subtotal, status)
     select $1, 'B-' || status, $2, 'Amal', 115, 'credit', '[]', 15, 100, status
     from unnest('{canceled,Cancelled,void}'::text[]) as status`,
    [owner.id, today],
  )
  for (const figure of [
    'procurement_figures()',
    'cash_position()',
    "trade_report('purchases')",
    'payables()',
    'supplier_balances()',
    `supplier_statement('Amal')`,
    `(select jsonb_agg(sums) from app.document_sums() as sums)`,
    `(select count(*) from journal_entries)`,
  ]) {
    const read = async (user: User) => (await user.query(`select ${figure} as figure`))[0].figure
    // Equal to a company that never had a bill, which covers whatever each report holds without
    // listing it. The second argument names the failing report.
    expect(await read(owner), figure).toEqual(await read(without))
  }

  // In the books one with VAT stays, and another makes up for it.
  const bill = { id: `${owner.id}-bill`, date: day(-1), supplier_name: 'Amal', payment_method: 'credit' }
  const items = [{ id: '1', item_code: 'A', description: 'Cups', qty: 1, unit_price: 100, tax_rate: 15 }]
  await owner.query('select post_purchase($1)', [{ ...bill, items }])
  expect((await figures(owner)).bills).toBe(1)
  await owner.query('select cancel_bill($1)', [bill.id])
  // cancel_bill has to take the bill out of the number of bills, the months and the sums of the
  // year alike.
  expect(await figures(owner)).toMatchObject({ bills: 0, months: [], year: { spend: 0, suppliers: 0, payMix: [] } })
})
