/*
 * Tests that simultaneous bills for one purchase order can't exceed what was ordered. It runs on
 * realPostgres, and one order is advanced through its states before eight calls compete to bill
 * it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../backend/realPostgres'
import { newOwner } from './callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

const eight = [1, 2, 3, 4, 5, 6, 7, 8]

test('colleagues who bill one order at the same moment bill it once', async () => {
  const owner = await newOwner(db)
  const order = {
    ...{ id: owner.id, supplier_name: 'Al Amal', date: '2026-05-01', payment_method: 'cash' },
    items: [{ id: 'l', item_code: 'A', description: 'Apple', qty: 10, unit_price: 5, tax_rate: 15 }],
  }
  const [{ number }] = await owner.query<{ number: string }>('select * from save_purchase_order($1)', [order])
  for (const from of ['draft', 'awaiting_approval', 'dispatched'])
    await owner.query('select advance_purchase_order($1, $2)', [owner.id, from])

  // Every bill has an id of its own, so a repeated id can't be what stops the others. The calls
  // are settled rather than awaited together, because seven must fail.
  const bills = await Promise.allSettled(
    eight.map(n => owner.query('select post_purchase($1)', [{ ...order, id: `${owner.id}${n}`, po_number: number }])),
  )
  const refused = bills.filter(bill => bill.status === 'rejected')
  expect(refused.map(({ reason }) => String(reason))).toEqual(
    Array(7).fill(expect.stringContaining('more_than_ordered')),
  )
  // One bill was paid: 10 * 5 = 50, and 15 % tax makes 57.5.
  expect(await owner.query('select amount::float from cashbox')).toEqual([{ amount: -57.5 }])
})
