/*
 * Checks that deliveries of one order can't exceed it when they arrive together, and that one
 * delivery sent repeatedly counts once. The order is saved and confirmed first, then the same
 * calls run at the same time, and the stored rows and the status tell how many got through.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('many who deliver the same order at the same moment hand over what was ordered, and no more', async () => {
  const owner = await newOwner(db)
  const order = {
    id: owner.id,
    customer_name: 'Noor',
    lines: [{ id: 'a', description: 'Paper', qty: 10, unit_price: 1 }],
  }
  await owner.query('select save_sales_order($1)', [order])
  await owner.query('select decide_sales_order($1, true)', [owner.id])

  const deliveries = await Promise.allSettled(
    Array.from({ length: 12 }, (_, n) =>
      owner.query('select deliver_order($1)', [
        { id: `${owner.id}${n}`, order_id: owner.id, lines: [{ id: 'a', qty: 3 }] },
      ]),
    ),
  )
  // Three times 3 makes 9 of the 10 ordered; a fourth would make 12, so the other nine are
  // refused.
  expect(deliveries.filter(({ status }) => status === 'fulfilled')).toHaveLength(3)
  expect(await owner.query('select from sales_deliveries')).toHaveLength(3)
  expect(await owner.query('select status from sales_orders')).toEqual([{ status: 'partially_delivered' }])

  // One whose answer was lost sends it several times over.
  const last = { id: `${owner.id} last`, order_id: owner.id, lines: [{ id: 'a', qty: 1 }] }
  // All six carry one id and all must succeed, yet they add a single row, which brings the sum to
  // 10.
  await Promise.all(Array.from({ length: 6 }, () => owner.query('select deliver_order($1)', [last])))
  expect(await owner.query('select from sales_deliveries')).toHaveLength(4)
  expect(await owner.query('select status from sales_orders')).toEqual([{ status: 'delivered' }])
})
