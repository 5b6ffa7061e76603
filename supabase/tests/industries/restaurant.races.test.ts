/*
 * Lets many orders be changed and paid at once, and checks that repeats count once and that the
 * stock falls by exactly what was paid for. The presses go first and must have finished before the
 * payments start, because the payments name the total that the presses lead to. One late change
 * then competes with the payment of the first order.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('waiters add to orders and take payments at the same moment, and everything counts once', async () => {
  const owner = await newOwner(db)
  const menu_id = `tea ${owner.id}`
  await owner.query("insert into inventory (code, name, qty) values ('TEA', 'Tea', 100), ('CUP', 'Cup', 100)")
  await owner.query(
    `insert into rest_menu_items (id, name, price, recipe)
     values ($1, 'Tea', 10, '[{"code": "TEA", "qty": 1}, {"code": "CUP", "qty": 1}]')`,
    [menu_id],
  )
  const ids = ['a', 'b', 'c', 'd'].map(id => `${id} ${owner.id}`)
  // A call adds one tea to the order, making the order if it is new. The change tells a repeated
  // press from another one.
  const add = (id: string, change: number) =>
    owner.query('select save_restaurant_order($1)', [
      { id, change: String(change), kind: 'takeaway', lines: [{ menu_id, qty: 1 }] },
    ])
  // Five waiters at four tables, and each press arrives twice.
  const presses = ids.flatMap(id => [1, 2, 3, 4, 5].map(change => [id, change] as const))
  // That makes 40 calls for 20 presses. Five teas at 10 with 15% VAT are 57.5 per order, and
  // distinct leaves a single row only if the four orders are alike.
  await Promise.all([...presses, ...presses].map(press => add(...press)))
  expect(await owner.query("select distinct lines -> 0 ->> 'qty' as qty, total::float from rest_orders")).toEqual([
    { qty: '5.000', total: 57.5 },
  ])

  // One more cup is ordered while everybody pays: it is paid for, or it comes too late.
  const [paid] = await Promise.all([
    Promise.allSettled(
      [...ids, ...ids, ...ids].map(id => owner.query("select pay_restaurant_order($1, 'cash', null, 57.5)", [id])),
    ),
    add(ids[0], 6).catch(() => {}),
  ])
  // No payment may fail, neither a repeat nor one that came after the sixth cup. In that last case
  // the total no longer matches, and the order simply stays open.
  expect(paid.filter(({ status }) => status === 'rejected')).toEqual([])
  const [{ served }] = await owner.query<{ served: number }>(
    "select sum((lines -> 0 ->> 'qty')::numeric)::float as served from rest_orders where status = 'paid'",
  )
  // Four orders of five make 20. If the sixth cup came first, its order isn't paid and three
  // orders make 15.
  expect([15, 20]).toContain(served)
  // Tea and cups are used one for one, so both must stand at the same number, 80 or 85.
  expect(await owner.query('select distinct qty::float from inventory')).toEqual([{ qty: 100 - served }])
})
