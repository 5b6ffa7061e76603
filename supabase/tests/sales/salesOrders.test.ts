/*
 * Follows sales orders through their life in the database functions: draft, confirmed, partly
 * delivered, delivered or cancelled, with the refusals on the way. Builders make orders and
 * deliveries with fresh ids, thin wrappers send them as a chosen user, and the tests read the
 * state back through the paged list. A new owner before each test starts the numbers at 1 again,
 * while the database and the id counter last for the whole run.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { Figure } from '../../../src/foundation/backend/jsonColumns'
import { salesOrderTotals } from '../../../src/sales/orders/salesOrders'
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

interface Order {
  id: string
  number: string
  status: string
  customer_id: string | null
  lines: object[]
  subtotal: number
  vat_total: number
  total: number
  deliveries: { id: string; number: string; lines: object[] }[]
}

let count = 0
/**
 * Takes the call of one SQL function with its placeholders and hands back its result as JSON, so
 * that numerics arrive as numbers, where a plain query gives strings such as '9'.
 */
const call = async <Answer>(user: User, sql: string, ...values: unknown[]): Promise<Answer> =>
  (await user.query<{ answer: Answer }>(`select to_jsonb(${sql}) as answer`, values))[0].answer

const line = (id: string, qty: Figure, unit_price: Figure = 10) => ({ id, description: `Goods ${id}`, qty, unit_price })
const order = (changes: object = {}) => ({
  ...{ id: `order-${++count}`, customer_name: ' noor ', lines: [line('a', 5), line('b', '0.3')] },
  ...changes,
})
const save = (sent: object, user = owner) => call<Order>(user, 'save_sales_order($1)', sent)
const decide = (id: string, confirmed = true, user = owner) =>
  call<Order>(user, 'decide_sales_order($1, $2)', id, confirmed)
const delivery = (order_id: string, quantities: Record<string, unknown>) => ({
  ...{ id: `delivery-${++count}`, order_id, delivered_by: 'Sara' },
  lines: Object.entries(quantities).map(([id, qty]) => ({ id, qty })),
})
const deliver = (sent: object, user = owner) => call<{ number: string }>(user, 'deliver_order($1)', sent)
const listed = async (user = owner) =>
  (await call<{ rows: Order[]; count: number }>(user, 'sales_orders_page($1)', null)).rows

test('an order is delivered in parts that add up, and never beyond', async () => {
  // The year in the numbers is that of a clock three hours ahead of UTC: from 21:00 UTC on 31
  // December it is already the next one.
  const year = new Date(Date.now() + 3 * 3_600_000).getUTCFullYear()
  const [customer] = await owner.query("insert into customers (name) values ('Noor') returning id")
  await owner.query("insert into inventory (code, name, qty) values ('a', 'Goods a', 9)")
  const sent = order()
  const draft = await save(sent)
  expect(draft).toMatchObject({ number: `SO-${year}-000001`, status: 'draft', customer_id: customer.id })
  // The same order sent again gives back the stored one, with no second number.
  expect(await save(sent)).toEqual(draft)
  await expect(deliver(delivery(draft.id, { a: 1 }))).rejects.toThrow('not_deliverable')
  await decide(draft.id)

  const first = delivery(draft.id, { a: 2, b: '0.1' })
  expect(await deliver(first)).toMatchObject({ number: `DN-${year}-000001` })
  await deliver(first)
  expect((await listed())[0]).toMatchObject({
    status: 'partially_delivered',
    deliveries: [{ lines: first.lines.map(({ id, qty }) => ({ id, qty: Number(qty) })) }],
  })

  // By now 2 of 5 and 0.1 of 0.3 are delivered: 4 more would make 6, and 0.21 more would make
  // 0.31. A bad line refuses the whole delivery, even beside a good one.
  for (const [quantities, refusal] of [
    [{ a: 4 }, 'over_delivery'],
    [{ b: 0.21 }, 'over_delivery'],
    [{ c: 1 }, 'line_not_in_order'],
    [{ a: 0 }, 'bad_line'],
    [{ a: -1, b: 0.1 }, 'bad_line'],
  ] as const) {
    await expect(deliver(delivery(draft.id, quantities)), refusal).rejects.toThrow(refusal)
  }
  await deliver(delivery(draft.id, { a: 3 }))
  expect((await listed())[0].status).toBe('partially_delivered')
  // Has to add up in exact decimals: as binary floats 0.1 + 0.2 comes out above 0.3 and would be
  // refused.
  await deliver(delivery(draft.id, { b: 0.2 }))
  expect((await listed())[0].status).toBe('delivered')
  await expect(deliver(delivery(draft.id, { a: 1 }))).rejects.toThrow('not_deliverable')
  // The invoice moves the stock.
  expect(await owner.query('select qty from inventory')).toEqual([{ qty: '9' }])
})

test('ten typed for one is taken back, and an order of which nothing was delivered can still be cancelled', async () => {
  const { id } = await save(order({ lines: [line('a', 10)] }))
  await decide(id)
  const [first, wrong] = [delivery(id, { a: 1 }), delivery(id, { a: 9 })]
  for (const sent of [first, wrong]) await deliver(sent)
  await expect(decide(id, false)).rejects.toThrow('order_decided')

  const back = (sent: { id: string }, user = owner) => user.query('select take_back_delivery($1)', [sent.id])
  const clerk = await newStaff(db, owner, { permissions: { views: ['hr'] } })
  for (const user of [clerk, await newOwner(db)]) await expect(back(wrong, user)).rejects.toThrow('not_allowed')
  // Deliveries go back from the latest to the earliest, so the first one has to wait while the
  // other stands.
  await expect(back(first)).rejects.toThrow('delivery_followed')
  // Taking back the same delivery twice is no error, so a repeated click does no harm.
  for (const _ of ['pressed', 'pressed again']) await back(wrong)
  expect((await listed())[0].status).toBe('partially_delivered')
  // A page that got no answer sends it again, and hears that it is gone.
  await expect(deliver(wrong)).rejects.toThrow('changed_meanwhile')
  await deliver(delivery(id, { a: 2 }))
  // 1 and 2 of the 10 are out, so 8 more would make 11.
  await expect(deliver(delivery(id, { a: 8 }))).rejects.toThrow('over_delivery')

  const [{ deliveries }] = await listed()
  // The list has the oldest first, hence the reversal: in the listed order the first call would be
  // refused.
  for (const sent of deliveries.toReversed()) await back(sent)
  expect((await listed())[0].status).toBe('confirmed')
  await expect(decide(id, false)).rejects.toThrow('order_decided')
  // Asked directly, because decide passes two arguments. A confirmed order is cancelled when the
  // third names that status; without it the refusal above stands.
  const [{ given }] = await owner.query("select to_jsonb(decide_sales_order($1, false, 'confirmed')) as given", [id])
  expect(given).toMatchObject({ status: 'cancelled' })
  await expect(deliver(delivery(id, { a: 1 }))).rejects.toThrow('not_deliverable')
})

test('what an order comes to is worked out here, as the form shows it', async () => {
  const lines = [
    { ...line('a', 3, '0.335'), tax_rate: 15 },
    { ...line('b', '1.5', 19.99), tax_rate: '' },
    { ...line('c', 2, ''), tax_rate: 0 },
  ]
  const { subtotal, vat_total, total } = await save(order({ lines, total: 1, subtotal: 1, status: 'delivered' }))
  expect({ subtotal, vat_total, total }).toEqual(salesOrderTotals(lines))
  // 3 * 0.335 + 1.5 * 19.99 is 1.005 + 29.985 = 30.99. Rounding each line first would give 1.01 +
  // 29.99 = 31.00. The empty rate counts as 15 percent and the empty price as 0, so VAT is 4.6485,
  // rounded to 4.65. The sums sent along are ignored.
  expect([subtotal, vat_total, total]).toEqual([30.99, 4.65, 35.64])
})

// Where a case has two lines, one of them is good: the order 'that pays the customer' would still
// come to 45, so the check must look at single lines and not at the sum.
test.each([
  ['without lines', { lines: [] }],
  ['for nobody', { customer_name: ' ' }],
  ['of nothing', { lines: [line('a', 1), line('b', 0)] }],
  ['of something unnamed', { lines: [{ ...line('a', 1), description: ' ' }] }],
  ['that pays the customer', { lines: [line('a', 1, -5), line('b', 1, 50)] }],
])('no order is stored %s', async (_, changes) => {
  await expect(save(order(changes))).rejects.toThrow(/bad_(line|order)/)
})

test('a draft is decided on once', async () => {
  const [kept, given] = [await save(order()), await save(order())]
  await decide(kept.id)
  // The same decision again is accepted as a repeat; the opposite one is refused.
  expect(await decide(kept.id)).toMatchObject({ status: 'confirmed' })
  await expect(decide(kept.id, false)).rejects.toThrow('order_decided')
  await decide(given.id, false)
  await expect(decide(given.id)).rejects.toThrow('order_decided')
  await expect(deliver(delivery(given.id, { a: 1 }))).rejects.toThrow('not_deliverable')
})

test('sellers take orders and deliver, finance confirms, and nobody reaches another company', async () => {
  const staff = (views: string[], approvals: string[] = []) =>
    newStaff(db, owner, { permissions: { views, approvals } })
  const [seller, keeper, approver, intruder] = [
    await staff(['sales']),
    await staff(['inventory'], ['warehouse']),
    await staff(['sales'], ['finance']),
    await newOwner(db),
  ]
  const { id } = await save(order(), seller)
  await expect(save(order(), keeper)).rejects.toThrow('not_allowed')
  for (const user of [seller, keeper, intruder]) await expect(decide(id, true, user)).rejects.toThrow('not_allowed')
  // Confirmed before the others try to deliver, so that they are refused for who they are and not
  // for the state of the order.
  await decide(id, true, approver)
  for (const user of [keeper, intruder]) {
    await expect(deliver(delivery(id, { a: 1 }), user)).rejects.toThrow('not_allowed')
  }
  await deliver(delivery(id, { a: 1 }), seller)
  expect(await listed(intruder)).toEqual([])
  // Even the owner can't write to the tables directly; changes have to go through the functions,
  // which keep the rules tested above.
  for (const sql of ["update sales_orders set status = 'draft'", 'delete from sales_deliveries']) {
    await expect(owner.query(sql)).rejects.toThrow('permission denied')
  }
})

test('orders are found by number and customer, the newest first', async () => {
  for (const customer_name of ['أحمد', 'Noor', 'Noor Foods']) await save(order({ customer_name }))
  const find = (text: string | null, limit = 20) =>
    call<{ rows: Order[]; count: number }>(owner, 'sales_orders_page($1, $2)', text, limit)
  // The last digit is enough to tell three orders apart, as each test starts from number 1.
  const found = async (text: string) => (await find(text)).rows.map(({ number }) => number.slice(-1))
  expect(await found('noor')).toEqual(['3', '2'])
  // Typed without the hamza that the stored name has, and still found.
  expect(await found('احمد')).toEqual(['1'])
  expect(await found('000002')).toEqual(['2'])
  const page = await find(null, 1)
  // The count covers all matches, not just the rows on the page.
  expect([page.count, page.rows.length]).toEqual([3, 1])
})
