import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { StockLot } from '../../../src/foundation/backend/schema'
import { pickLotsFefo } from '../../../src/inventory/lots'
import { newOwner, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
  owner = await newOwner(db)
  await owner.query(
    `insert into inventory (code, name, tracking)
     values ('MILK', 'Milk', 'lot'), ('PHONE', 'Phone', 'serial'), ('BAG', 'Bag', null)`,
  )
})
afterAll(() => db.close())

let sales = 0
/** Gives the problems that the page was told, which asks once more because it got no answer. */
async function sell(lines: { item_code: string; qty: number | string; serial_no?: string }[]) {
  const id = `sale-${++sales}`
  const items = lines.map((line, at) => ({ id: `${at}`, ...line }))
  const invoice = { id, date: '2025-02-28', customer_name: 'Sara', items, payment_method: 'cash' }
  await owner.query('select post_invoice($1)', [invoice])
  const ask = () => owner.query<{ problems: string[] }>('select consume_tracked_stock($1) as problems', [id])
  const [{ problems }] = await ask()
  expect(await ask()).toEqual([{ problems }])
  return problems
}

test('goods leave the lots that expire first, and never one that has expired', async () => {
  await owner.query(
    `insert into stock_lots (item_code, lot_no, qty, received_date, expiry_date) values
       ('MILK', 'no date', 5, '2025-01-01', null),
       ('MILK', 'later received', 5, '2025-01-10', '2025-03-01'),
       ('MILK', 'first received', 5, '2025-01-05', '2025-03-01'),
       ('MILK', 'expires today', 1, '2025-01-20', '2025-02-28'),
       ('MILK', 'expired', 5, '2025-01-01', '2025-02-27')`,
  )
  const left = async () => {
    const rows = await owner.query<{ lot_no: string; qty: number }>('select lot_no, qty::float from stock_lots')
    return Object.fromEntries(rows.map(row => [row.lot_no, row.qty]))
  }

  const stock = await owner.query<{ lot: StockLot }>('select to_jsonb(lots) as lot from stock_lots as lots')
  const { picks } = pickLotsFefo(
    stock.map(({ lot }) => lot),
    'MILK',
    7.5,
    { today: '2025-02-28' },
  )
  const planned = Object.fromEntries(picks.map(pick => [pick.lot_no, pick.take]))
  expect(planned).toEqual({ 'expires today': 1, 'first received': 5, 'later received': 1.5 })

  const twoLines = [
    { item_code: 'MILK', qty: 3 },
    { item_code: 'milk', qty: '4.5' },
    { item_code: 'BAG', qty: 9 },
  ]
  expect(await sell(twoLines)).toEqual([])
  // As the page planned it.
  const afterFirst = { 'no date': 5, 'later received': 3.5, 'first received': 0, 'expires today': 0, expired: 5 }
  expect(await left()).toEqual(afterFirst)

  expect(await sell([{ item_code: 'MILK', qty: 10 }])).toEqual(['lots of MILK'])
  expect(await left()).toEqual({ ...afterFirst, 'no date': 0, 'later received': 0 })
})

test('a serial number is sold once, to whom the invoice names', async () => {
  await owner.query(
    `insert into stock_serials (item_code, serial_no, status, warranty_months)
     values ('PHONE', 'A1', 'in_stock', 12), ('PHONE', 'A2', 'in_stock', null), ('PHONE', 'A3', 'in_stock', 1),
            ('PHONE', 'A4', 'in_stock', 1)`,
  )
  expect(await sell([{ item_code: 'PHONE', qty: 3, serial_no: ' A1 ، A2,\n A3\n' }])).toEqual([])
  expect(await sell([{ item_code: 'PHONE', qty: 2, serial_no: 'A1' }])).toEqual(['serials of PHONE', 'serial A1'])
  expect(await sell([{ item_code: 'PHONE', qty: 1 }])).toEqual(['serials of PHONE'])
  expect(await sell([{ item_code: 'PHONE', qty: 1, serial_no: 'a4' }])).toEqual(['serial a4'])

  const units = await owner.query(
    `select serial_no, status, invoice_number, customer_name, warranty_until::text from stock_serials order by serial_no`,
  )
  const sold = { status: 'sold', invoice_number: 'INV-000003', customer_name: 'Sara' }
  expect(units).toEqual([
    { serial_no: 'A1', ...sold, warranty_until: '2026-02-28' },
    { serial_no: 'A2', ...sold, warranty_until: null },
    { serial_no: 'A3', ...sold, warranty_until: '2025-03-28' },
    { serial_no: 'A4', status: 'in_stock', invoice_number: null, customer_name: null, warranty_until: null },
  ])
})

test.each([
  ['called defective', "update stock_serials set status = 'defective' where serial_no = 'A1'"],
  ['put back on the shelf', "update stock_serials set status = 'in_stock' where serial_no = 'A1'"],
  ['deleted', "delete from stock_serials where serial_no = 'A1'"],
])("a sold unit isn't %s by a page that missed the sale", async (_, change) => {
  await expect(owner.query(change)).rejects.toThrow('unit_sold')
})

test('an item keeps its lots and units when its code changes', async () => {
  await owner.query(
    "insert into inventory (code, name, tracking) values ('OLD', 'Cheese', 'lot'), ('OLD TV', 'TV', 'serial')",
  )
  await owner.query("insert into stock_lots (item_code, lot_no, qty) values ('OLD', 'L1', 5)")
  await owner.query("insert into stock_serials (item_code, serial_no, status) values ('OLD TV', 'T1', 'in_stock')")
  await owner.query("update inventory set code = replace(code, 'OLD', 'NEW') where code like 'OLD%'")
  const lines = [
    { item_code: 'NEW', qty: 2 },
    { item_code: 'NEW TV', qty: 1, serial_no: 'T1' },
  ]
  expect(await sell(lines)).toEqual([])
})

test("another company's invoice takes nothing", async () => {
  const neighbour = await newOwner(db)
  const [{ id }] = await owner.query('select id from invoices limit 1')
  await expect(neighbour.query('select consume_tracked_stock($1)', [id])).rejects.toThrow()
})
