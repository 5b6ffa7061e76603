/*
 * Follows restaurant orders from the first dish to payment, with their prices, VAT, stock, costs
 * and permissions. One database serves all the tests, and beforeEach gives each a new owner with
 * two ingredients and four dishes. Orders are made with open, changed with save and closed with
 * pay, which sends back the total that the guest was told. Stock moves at payment and not before,
 * so the tests read it with item afterwards.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { InventoryItem, RestOrder } from '../../../src/foundation/backend/schema'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
let dish: Record<'burger' | 'fries' | 'cola' | 'tea', string>
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
  // Beef lies in two warehouses. Oil has no division by warehouse, so its whole quantity counts
  // for its own warehouse, the kitchen. The costs differ on purpose: oil is costed at 2.5, what it
  // costs to make, and beef at 20, since its manufacturing cost is zero.
  await owner.query(`insert into inventory (code, name, qty, stock_by_warehouse, warehouse, cost_price, manufacturing_cost)
    values ('BEEF', 'Beef', 5, '{"Kitchen": 3, "Store": 2}', 'Store', 20, 0), ('OIL', 'Oil', 4, null, 'Kitchen', 9, 2.5)`)
  const add = async (name: string, price: number, recipe: object[]) => {
    const sql = 'insert into rest_menu_items (name, price, recipe) values ($1, $2, $3) returning id'
    return (await owner.query<{ id: string }>(sql, [name, price, JSON.stringify(recipe)]))[0].id
  }
  // Cola needs an ingredient that isn't in the inventory, and tea needs none.
  dish = {
    burger: await add('Burger', 30, [
      { code: 'BEEF', qty: 0.2 },
      { code: 'OIL', qty: 0.05 },
    ]),
    fries: await add('Fries', 9.5, [{ code: 'OIL', qty: 0.15 }]),
    cola: await add('Cola', 0.7, [{ code: 'COLA', qty: 1 }]),
    tea: await add('Tea', 5, []),
  }
})
afterAll(() => db.close())

/**
 * The expression becomes part of the SQL text, while the values are bound to $1, $2 and so on.
 * Turning the answer into JSON gives rows and numbers in one form for comparing.
 */
const call = async <Answer>(user: User, sql: string, ...values: unknown[]): Promise<Answer> =>
  (await user.query<{ answer: Answer }>(`select to_jsonb(${sql}) as answer`, values))[0].answer

/**
 * It goes on counting through all the tests, so generated order ids and changes don't repeat in
 * the shared database.
 */
let count = 0
const lines = (quantities: object) => Object.entries(quantities).map(([menu_id, qty]) => ({ menu_id, qty }))
/**
 * A new change is made up unless one is sent. To send the same press again, a test must give the
 * change itself.
 */
const save = (sent: object, user = owner) =>
  call<RestOrder>(user, 'save_restaurant_order($1)', { change: `change ${++count}`, ...sent })
const open = (quantities: object, changes: object = {}) =>
  save({ id: `order ${++count}`, kind: 'dine_in', table_code: 'T1', lines: lines(quantities), ...changes })
interface Paid {
  order: RestOrder
  short: object[]
}
/**
 * The total is what the guest agreed to, not what he is charged whatever happens: if the order has
 * another total by now, it isn't paid.
 */
const pay = ({ id, total }: Pick<RestOrder, 'id' | 'total'>, method = 'cash', user = owner) =>
  call<Paid>(user, 'pay_restaurant_order($1, $2, $3, $4)', id, method, 'Kitchen', total)
const item = (code: string) => call<InventoryItem>(owner, '(select item from inventory as item where code = $1)', code)

test('paying an order takes what its recipes need, each ingredient once', async () => {
  const order = await open({ [dish.burger]: 2, [dish.fries]: 3 })
  // VAT is rounded for each dish and then multiplied: 1.425 for fries becomes 1.43, and 3 × 1.43 +
  // 2 × 4.50 = 13.29. Rounding 15% of 88.5 at once would give 13.28.
  expect(order).toMatchObject({ number: 'RO-00000001', subtotal: 88.5, vat: 13.29, total: 101.79, status: 'open' })
  const { order: paid, short } = await pay(order)
  expect(short).toEqual([])
  expect(paid).toMatchObject({ status: 'paid', payment_method: 'cash', food_cost: 9.38 })
  // Oil is in both recipes and is taken in one sum: 2 × 0.05 + 3 × 0.15 = 0.55. The cost is 0.4 ×
  // 20 + 0.55 × 2.5 = 9.375, rounded to 9.38.
  expect(paid.issued).toMatchObject([
    { code: 'BEEF', qty: 0.4, unit_cost: 20 },
    { code: 'OIL', qty: 0.55, unit_cost: 2.5 },
  ])
  expect(await item('BEEF')).toMatchObject({ qty: 4.6, stock_by_warehouse: { Kitchen: 2.6, Store: 2 } })
  expect(await item('OIL')).toMatchObject({ qty: 3.45, stock_by_warehouse: { Kitchen: 3.45 } })

  // Sent again, it is paid once; and nothing changes a paid order.
  expect((await pay(order)).order).toEqual(paid)
  expect(await item('BEEF')).toMatchObject({ qty: 4.6 })
  // A repeat must have the same method; paying by card what was paid in cash is another payment,
  // and refused.
  await expect(pay(order, 'card')).rejects.toThrow('order_closed')
  await expect(save({ id: order.id, lines: lines({ [dish.tea]: 1 }) })).rejects.toThrow('order_closed')
  for (const step of ['cancel_restaurant_order', 'delete_restaurant_order']) {
    await expect(call(owner, `${step}($1)::text`, order.id)).rejects.toThrow('order_closed')
  }
})

test('a kitchen takes what is there, from its own warehouse, and says what was short', async () => {
  const order = await open({ [dish.burger]: 20, [dish.cola]: 1 })
  const { order: paid, short } = await pay(order)
  // Twenty burgers need 4 of beef, and the kitchen has 3; the 2 in the store aren't touched. An
  // unknown ingredient is reported under its code for want of a name. The shortage doesn't stop
  // the payment.
  expect(short).toEqual([
    { code: 'BEEF', name: 'Beef', required: 4, available: 3, missing: 1 },
    { code: 'COLA', name: 'COLA', required: 1, available: 0, missing: 1 },
  ])
  expect(paid.issued).toMatchObject([
    { code: 'BEEF', qty: 3 },
    { code: 'OIL', qty: 1 },
  ])
  // Only what was really taken is costed: 3 × 20 + 1 × 2.5.
  expect(paid.food_cost).toBe(62.5)
  // The same is said to whoever missed the answer.
  expect(await pay(order)).toMatchObject({ order: paid, short })
  expect(await item('BEEF')).toMatchObject({ qty: 2, stock_by_warehouse: { Kitchen: 0, Store: 2 } })
})

test('a kitchen empties the lots of its ingredients, the first to expire before the others', async () => {
  await owner.query("update inventory set tracking = 'lot' where code = 'BEEF'")
  await owner.query(`insert into stock_lots (item_code, lot_no, qty, expiry_date) values
    ('BEEF', 'fresh', 4, '2999-02-01'), ('BEEF', 'older', 1, '2999-01-01'), ('BEEF', 'expired', 1, '2001-01-01')`)
  // Ten burgers need 2 of beef: 1 empties the older lot and 1 comes from the fresh one. The
  // expired lot is passed over, though its date is the earliest.
  await pay(await open({ [dish.burger]: 10 }))
  expect(await owner.query('select lot_no, qty::float from stock_lots order by lot_no')).toEqual([
    { lot_no: 'expired', qty: 1 },
    { lot_no: 'fresh', qty: 3 },
    { lot_no: 'older', qty: 0 },
  ])
})

test('two waiters who add to one order both have their dishes served', async () => {
  const order = await open({ [dish.burger]: 1 })
  // The quantities are added to what is on the order and don't replace it, so neither waiter has
  // to know what the other sent.
  const added = { id: order.id, change: 'from the terrace', lines: lines({ [dish.burger]: 1, [dish.tea]: 2 }) }
  await save(added)
  await save({ id: order.id, lines: lines({ [dish.fries]: 1 }), notes: ' No salt ' })
  // An answer was lost, and the same comes again; what was changed since then is told apart.
  await save(added)
  await expect(save({ ...added, lines: lines({ [dish.tea]: 3 }) })).rejects.toThrow('saved_before')
  await owner.query('update rest_menu_items set price = 99 where id = $1', [dish.burger])
  // The burger was sent three times, apart from the repeat, and keeps the 30 it was ordered at
  // although the menu now says 99. Taking off five of two teas removes the line and doesn't leave
  // −3.
  const both = await save({ id: order.id, lines: lines({ [dish.burger]: 1, [dish.tea]: -5 }) })
  expect(both.lines).toMatchObject([
    { name: 'Burger', qty: 3, price: 30 },
    { name: 'Fries', qty: 1, price: 9.5 },
  ])
  expect(both).toMatchObject({ notes: 'No salt', table_code: 'T1', subtotal: 99.5 })

  // The guest was told another total: nothing is paid until he knows the new one.
  const { order: asked } = await pay(order)
  expect(asked).toMatchObject({ status: 'open', total: 114.43 })
  expect((await pay({ id: order.id, total: 0.01 })).order.status).toBe('open')
  // The refused totals must not have moved any stock either.
  expect(await item('BEEF')).toMatchObject({ qty: 5 })
  expect((await pay(asked)).order.status).toBe('paid')
})

test('guests pay the prices that they read, and what makes no order is refused', async () => {
  await owner.query("insert into rest_menu_items (name, price) values ('Water', 0.7), ('Bread', 0.7)")
  const others = await owner.query<{ id: string }>("select id from rest_menu_items where name in ('Water', 'Bread')")
  const quantities = Object.fromEntries([dish.cola, ...others.map(({ id }) => id)].map(id => [id, 1]))
  // One dish at 0.70 costs 0.805 with VAT, read as 0.81, so three cost 2.43. The VAT follows from
  // that: 2.43 − 2.10 = 0.33.
  expect(await open(quantities)).toMatchObject({ subtotal: 2.1, vat: 0.33, total: 2.43 })
  // The table that open sends by default is dropped for takeaway.
  expect(await open({ [dish.tea]: 1 }, { kind: 'takeaway' })).toMatchObject({ table_code: null })

  await expect(open({ [dish.tea]: 1 }, { table_code: ' ' })).rejects.toThrow('table_required')
  // Taking off what was never ordered leaves no lines, and a new order needs at least one.
  await expect(open({ [dish.tea]: -1 })).rejects.toThrow('order_empty')
  await expect(open({ [dish.tea]: 1 }, { kind: 'delivery' })).rejects.toThrow('violates check')
  await owner.query('update rest_menu_items set active = false where id = $1', [dish.tea])
  await expect(open({ [dish.tea]: 1 })).rejects.toThrow('dish_gone')
  await expect(open({ [dish.fries]: 'NaN' })).rejects.toThrow()
})

test('the board tells how today goes', async () => {
  const order = await open({ [dish.burger]: 1, [dish.tea]: 3 })
  await pay(order)
  await pay(await open({ [dish.tea]: 1 }, { table_code: 'T2' }), 'card')
  const yesterday = await open({ [dish.fries]: 9 })
  await pay(yesterday)
  // Moves the payment a day back, which takes the nine fries out of today's sales and out of the
  // top dishes.
  await db.query("update rest_orders set paid_at = now() - interval '1 day' where id = $1", [yesterday.id])
  await open({ [dish.tea]: 1 }, { table_code: 'T3' })
  // Sales are without VAT, 45 + 5 = 50, but cash is what was received, 45 × 1.15 = 51.75, without
  // the card payment. Food is 0.2 × 20 + 0.05 × 2.5 = 4.125, rounded to 4.13. Only the table of
  // the open order is taken.
  expect(await call(owner, 'restaurant_day()')).toEqual({
    ...{ paid: 2, sales: 50, food: 4.13, cash: 51.75, open: 1, taken: ['T3'], is_empty: false },
    top: [
      { name: 'Tea', qty: 4 },
      { name: 'Burger', qty: 1 },
    ],
  })
  expect(await call(owner, "restaurant_orders_page(p_list => 'today')")).toMatchObject({ count: 2 })
})

test('recipes hold each ingredient once, and follow an item that gets another code', async () => {
  const recipe = (value: unknown) =>
    owner.query('update rest_menu_items set recipe = $1 where id = $2', [JSON.stringify(value), dish.tea])
  // Refused are a quantity of zero, a blank code, a quantity sent as text, an ingredient listed
  // twice and an object in place of a list. The table itself checks this, so it holds for a plain
  // update too.
  for (const wrong of [
    [{ code: 'OIL', qty: 0 }],
    [{ code: ' ', qty: 1 }],
    [{ code: 'OIL', qty: '1' }],
    [
      { code: 'OIL', qty: 1 },
      { code: 'OIL', qty: 2 },
    ],
    { code: 'OIL', qty: 1 },
  ]) {
    await expect(recipe(wrong)).rejects.toThrow('violates check')
  }
  await owner.query("update inventory set code = 'OLIVE' where code = 'OIL'")
  await pay(await open({ [dish.fries]: 2 }))
  // Two fries take 0.3 from 4. Had the recipe kept the old code, the oil would be reported as
  // short and stay at 4.
  expect(await item('OLIVE')).toMatchObject({ qty: 3.7 })
})

test('only who has the view and approves something takes orders, in his own company', async () => {
  const order = await open({ [dish.tea]: 1 })
  const steps: [string, unknown[]][] = [
    ['save_restaurant_order($1)', [{ id: order.id, change: 'x', lines: lines({ [dish.tea]: 1 }) }]],
    ['pay_restaurant_order($1, $2, null, $3)', [order.id, 'cash', order.total]],
    ['cancel_restaurant_order($1)', [order.id]],
    ['delete_restaurant_order($1)::text', [order.id]],
  ]
  const other = await newOwner(db)
  // The first has the view without an approval, the second an approval without the view, and the
  // third has his own company but not this one.
  for (const stranger of [
    await newStaff(db, owner, { permissions: { views: ['restaurant'] } }),
    await newStaff(db, owner, { permissions: { views: ['sales'], approvals: ['finance'] } }),
    other,
  ]) {
    for (const [step, values] of steps) await expect(call(stranger, step, ...values)).rejects.toThrow('not_allowed')
  }
  // In his own company the other owner may take orders, so here it is the dish that is refused,
  // because it isn't on his menu.
  const theirs = { id: 'theirs', kind: 'takeaway', lines: lines({ [dish.tea]: 1 }) }
  await expect(save(theirs, other)).rejects.toThrow('dish_gone')
  // Any approval will do along with the view, here one for staff matters. That his payment
  // succeeds also shows that the refused steps left the order open and its total unchanged.
  const waiter = await newStaff(db, owner, { permissions: { views: ['restaurant'], approvals: ['hr'] } })
  expect((await pay(order, 'card', waiter)).order.status).toBe('paid')
})
