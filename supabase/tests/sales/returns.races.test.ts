import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

const EIGHT = [1, 2, 3, 4, 5, 6, 7, 8]

test('many who complete returns at the same moment complete each once, and no more than was sold', async () => {
  const owner = await newOwner(db)
  const id = (n: number) => `${owner.id}${n}`
  await owner.query("insert into inventory (code, name, qty) values ('A', 'Paper', 20)")
  const lines = [{ item_code: 'A', line_id: 'a', qty: 4 }]
  for (const n of EIGHT) {
    await owner.query('select save_purchase_return($1)', [
      { id: id(n), supplier_name: 'Noor', date: '2026-03-01', reason: 'Broken', lines },
    ])
  }
  const sent = await Promise.allSettled(
    [...EIGHT, ...EIGHT].map(n => owner.query('select complete_purchase_return($1)', [id(n)])),
  )
  // Twenty pieces are five returns, each of which was sent twice.
  expect(sent.filter(({ status }) => status === 'fulfilled')).toHaveLength(10)
  expect(await owner.query('select qty::int from inventory')).toEqual([{ qty: 0 }])

  const items = [{ id: 'a', item_code: 'A', description: 'Paper', qty: 10, unit_price: 1 }]
  const sale = { id: owner.id, date: '2026-03-01', customer_name: 'Huda', payment_method: 'cash', items }
  await owner.query('select post_invoice($1)', [sale])
  const back = (n: number) => `${owner.id} back ${n}`
  for (const n of EIGHT) {
    await owner.query('select request_sales_return($1)', [{ id: back(n), invoice_id: owner.id, reason: 'Old', lines }])
    await owner.query("select decide_sales_return($1, true, 'Sara')", [back(n)])
  }
  const credited = await Promise.allSettled(
    [...EIGHT, ...EIGHT].map(n => owner.query("select complete_sales_return($1, 'Sara')", [back(n)])),
  )
  expect(credited.filter(({ status }) => status === 'fulfilled')).toHaveLength(4)
  expect(await owner.query("select number from sales_returns where status = 'completed'")).toHaveLength(2)
  expect(await owner.query('select from invoice_notes')).toHaveLength(2)
  expect(await owner.query('select qty::int from inventory')).toEqual([{ qty: -2 }])
})
