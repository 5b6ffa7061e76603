/*
 * Follows goods from purchase order to bill and checks what each step does to stock, cost, cash
 * and rights. An order is saved as a draft and moved on state by state with advance, and leaving
 * the state dispatched brings its goods in; a bill for an order then books money, while a bill
 * without one brings goods as well. A fresh owner with ten apples at a cost of 5 is made before
 * each test and shared through owner. The helpers act for that owner unless they are given another
 * user.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
  await owner.query("insert into inventory (id, code, name, qty, cost_price) values ($1, 'A', 'Apple', 10, 5)", [
    `apple-${owner.id}`,
  ])
})
afterAll(() => db.close())

/**
 * Never set back, because all tests write to one database and an id must not come up twice.
 */
let count = 0
/**
 * Quantity and price are left unknown so that tests can send numbers, numerals as text and even
 * NaN, as a form might.
 */
const line = (id: string, item_code: string, qty: unknown, unit_price: unknown) => ({
  ...{ id, item_code, description: `Goods ${item_code}`, qty, unit_price, tax_rate: 15 },
})
/**
 * The lines come to 60 + 40, with 15% tax 115. The total of 1 is wrong on purpose: tests expect
 * 115, so the database has to work it out from the lines.
 */
const purchase = (changes: object = {}) => ({
  id: `purchase-${++count}`,
  supplier_name: 'Al Amal',
  date: '2026-05-01',
  items: [line('1', 'a', '10', 6), line('2', 'NEW', 5, '8')],
  freight_cost: 20,
  payment_method: 'cash',
  payment_ref: 'R-1',
  total: 1,
  ...changes,
})
const post = async (bill: object, user = owner) =>
  (await user.query<{ posted: { document: { number: string } } }>('select post_purchase($1) as posted', [bill]))[0]
    .posted
/**
 * The cost is rounded to four places so that averages can be compared exactly.
 */
const stock = () =>
  owner.query('select code, qty::float, round(cost_price, 4)::float as cost from inventory order by created_at, code')
const cash = () => owner.query('select description, amount::float, method from cashbox order by amount')

test('a bill brings its goods at their price with freight, and takes its money, once', async () => {
  const bill = purchase()
  const first = await post(bill)
  expect(await post(bill)).toMatchObject({ document: first.document })
  // Freight is shared by value: of the 20, line one takes 12 and line two 8. Apples cost (10 × 5 +
  // 60 + 12) / 20 = 6.1, and the new goods (40 + 8) / 5 = 9.6. The small a of the bill finds the
  // item A.
  expect(await stock()).toEqual([
    { code: 'A', qty: 20, cost: 6.1 },
    { code: 'NEW', qty: 5, cost: 9.6 },
  ])
  expect(await cash()).toEqual([
    { description: 'فاتورة مشتريات PUR-000001', amount: -115, method: 'cash' },
    { description: 'مصاريف شحن وجمارك: PUR-000001', amount: -20, method: 'cash' },
  ])
  // The same id with other content is no repeat. The error names the bill that is already there.
  await expect(post({ ...bill, freight_cost: 21 })).rejects.toThrow(/already_saved.*PUR-000001/)
})

test('whoever types the bill of an order, or one that is there already, is told', async () => {
  await owner.query("insert into suppliers (id, name) values ($1, 'Al Amal')", [`amal-${owner.id}`])
  // Gives for each order its number and the quantities still to be billed.
  const toBill = async (user = owner) =>
    (
      await user.query<{ found: { order: { number: string }; unbilled: { items: { qty: number }[] } }[] }>(
        'select orders_to_bill($1) as found',
        [`amal-${owner.id}`],
      )
    )[0].found.map(({ order, unbilled }) => [order.number, unbilled.items.map(({ qty }) => qty)])
  const order = purchase({ freight_cost: 0 })
  await owner.query('select save_purchase_order($1)', [order])
  // A draft isn't offered for billing yet.
  expect(await toBill()).toEqual([])
  for (const status of ['draft', 'awaiting_approval', 'dispatched']) {
    await owner.query('select advance_purchase_order($1, $2)', [order.id, status])
  }
  expect(await toBill()).toEqual([['PO-000001', [10, 5]]])

  // 69 is what the one line in part comes to, 60 and 15% tax. Each question gets a new id from
  // purchase, so it asks about another paper.
  const similar = async (changes: object, user = owner) =>
    (await user.query('select similar_bill($1) as number', [{ ...purchase(), total: 69, ...changes }]))[0].number
  const part = purchase({ po_number: 'PO-000001', items: [line('1', 'a', '10', 6)], freight_cost: 0 })
  expect(await similar({})).toBeNull()
  await post(part)
  expect(await toBill()).toEqual([['PO-000001', [5]]])
  // Supplier, date, total and currency have to agree for a bill to count as similar, but the
  // spelling of the supplier may differ.
  expect(await similar({ supplier_name: 'al  amal' })).toBe('PUR-000001')
  for (const other of [part, { date: '2026-05-02' }, { total: 70 }, { supplier_name: 'B' }, { currency_code: 'USD' }]) {
    expect(await similar(other), JSON.stringify(other)).toBeNull()
  }
  await owner.query('select cancel_bill($1)', [part.id])
  expect(await similar({})).toBeNull()
  // The same paper, entered as something else.
  const spent = { id: `spent ${owner.id}`, description: 'Desks', vendor: 'Al Amal', date: part.date, method: 'bank' }
  // 60 and 9 of VAT make 69 again. For an expense the answer is its description, and for the asset
  // below its name.
  await owner.query('select post_expense($1)', [{ ...spent, amount: 60, vat_rate: 15, vat_amount: 9 }])
  expect(await similar({})).toBe('Desks')
  await owner.query('select cancel_expense($1)', [spent.id])
  expect(await similar({})).toBeNull()
  await owner.query(
    `insert into fixed_assets (name, cost, vat_amount, acquisition_date, payment_method, supplier_name)
     values ('Office', 60, 9, $1, 'credit', 'Al Amal')`,
    [part.date],
  )
  expect(await similar({})).toBe('Office')
  // The total is compared with VAT included, so the net 60 finds nothing.
  expect(await similar({ total: 60 })).toBeNull()

  // The other company asks with the same supplier id and gets an empty list, whereas a cashier of
  // this company is refused.
  expect(await toBill(await newOwner(db))).toEqual([])
  const cashier = await newStaff(db, owner, { permissions: { views: ['pos'] } })
  await expect(toBill(cashier)).rejects.toThrow('not_allowed')
  await expect(similar({}, cashier)).rejects.toThrow('not_allowed')
})

test('goods that a bill names only in words get the next codes of the register', async () => {
  await owner.query("insert into inventory (code, name) values ('sku-007', 'Tea')")
  const words = (id: string, description: string) => ({ ...line(id, ' ', 2, 3), description })
  await post(purchase({ items: [words('1', 'Ice'), line('2', 'SKU-008', 1, 1), words('3', 'Salt')], freight_cost: 0 }))
  // The highest code is 007, but the bill itself names SKU-008. The nameless goods therefore begin
  // at 009, though Ice stands before that line.
  expect(
    await owner.query("select code, name, qty::float from inventory where code ilike 'sku%' order by upper(code)"),
  ).toEqual([
    { code: 'sku-007', name: 'Tea', qty: 0 },
    { code: 'SKU-008', name: 'Goods SKU-008', qty: 1 },
    { code: 'SKU-009', name: 'Ice', qty: 2 },
    { code: 'SKU-010', name: 'Salt', qty: 2 },
  ])
})

test('goods bought in dollars cost riyals, and only the freight of a credit bill stands in the cash book', async () => {
  const dollars = {
    ...{ currency_code: 'USD', functional_currency_code: 'SAR', exchange_rate: 3.75, exchange_rate_date: '2026-05-01' },
    ...{ payment_method: 'credit', due_date: '2026-06-01' },
  }
  const posted = await post(purchase({ ...dollars, items: [line('1', `apple-${owner.id}`, 10, 4)] }))
  // 40 dollars and 15% tax are 46, at 3.75 riyals 172.5, of which 22.5 is VAT.
  expect(posted.document).toMatchObject({ total: 46, total_functional: 172.5, vat_total_functional: 22.5 })
  // Freight is in riyals already and isn't multiplied: (10 × 5 + 40 × 3.75 + 20) / 20 = 11. The
  // line names the item by its id instead of its code, and finds it.
  expect(await stock()).toEqual([{ code: 'A', qty: 20, cost: 11 }])
  expect(await cash()).toMatchObject([{ amount: -20, method: 'credit' }])
})

test('each name without a code is new goods, and doubles of a new code are one item', async () => {
  await post(
    purchase({
      freight_cost: 0,
      items: [
        { ...line('1', '', 1, 2), description: 'Chair' },
        { ...line('2', '', 1, 2), description: 'Table' },
        line('3', 'b', 1, 2),
        line('4', 'B', 3, 4),
      ],
    }),
  )
  // Chair and Table stay apart although neither has a code. The lines b and B become one item of 4
  // at (1 × 2 + 3 × 4) / 4 = 3.5. The plain sort compares the pairs as text, so 10 comes before 4.
  expect((await stock()).map(({ qty, cost }) => [qty, cost]).sort()).toEqual([
    [1, 2],
    [1, 2],
    [10, 5],
    [4, 3.5],
  ])
})

const save = async (order: object, user = owner) =>
  (await user.query<{ id: string; number: string; total: string }>('select * from save_purchase_order($1)', [order]))[0]
/**
 * from is the state that the caller believes the order to be in, which makes a repeated call
 * recognisable.
 */
const advance = (id: string, from: string, user = owner) =>
  user.query('select advance_purchase_order($1, $2)', [id, from])

test('an order comes in once, and its bill books money alone', async () => {
  const draft = await save(purchase())
  expect(draft).toMatchObject({ number: 'PO-000001', total: '115.00' })
  // Saving under the same id changes the draft and keeps its number.
  expect(await save({ ...draft, items: [line('1', 'A', 10, 6)] })).toMatchObject({
    number: 'PO-000001',
    total: '69.00',
  })
  const bill = purchase({ po_number: draft.number, items: [line('1', 'A', 10, 6)] })
  await advance(draft.id, 'draft')
  await expect(post(bill)).rejects.toThrow('order_not_sent')
  await advance(draft.id, 'awaiting_approval')
  await advance(draft.id, 'dispatched')
  // The repeat must not bring the goods again: the stock below is 20, not 30.
  await advance(draft.id, 'dispatched')
  // The order's freight goes into the cost at receipt: (50 + 60 + 20) / 20 = 6.5.
  const received = [{ code: 'A', qty: 20, cost: 6.5 }]
  expect(await stock()).toEqual(received)
  // The answer got lost.
  for (const _ of ['sent', 'sent again']) await post(bill)
  // The bill takes 69 and the freight of 20 from cash, once, and leaves quantity and cost as the
  // receipt made them.
  expect([await stock(), (await cash()).map(({ amount }) => amount)]).toEqual([received, [-69, -20]])
  await expect(save(draft)).rejects.toThrow('order_moved')
  await expect(owner.query('select cancel_purchase_order($1)', [draft.id])).rejects.toThrow('order_moved')
})

test('a form that was opened before a colleague saved doesn’t put back what stood there', async () => {
  const order = await save(purchase())
  await save({ ...order, edition: 'hers', items: [line('1', 'A', 50, 6)] })
  // His form doesn't say that it follows hers, so saving it would wipe out her 50. It is refused
  // although it changes another field.
  await expect(save({ ...order, edition: 'his', expected_date: '2026-08-01' })).rejects.toThrow('changed_meanwhile')
  // After a lost answer she goes on with her own form.
  await save({ ...order, edition: 'hers', items: [line('1', 'A', 60, 6)] })
  // Naming her edition in follows shows that he has seen it, so his change is taken.
  await save({ ...order, edition: 'his', follows: 'hers', items: [line('1', 'A', 60, 7)] })
})

/**
 * Leaves the order in the state dispatched: it can be billed, but its goods have not come in.
 */
const sent = async (items: object[], changes: object = {}) => {
  const order = await save(purchase({ items, ...changes }))
  await advance(order.id, 'draft')
  await advance(order.id, 'awaiting_approval')
  return order
}
/**
 * Asks for a second number as well, which these tests give to no order. An order with nothing left
 * to bill is missing from the answer, so the result is undefined.
 */
const unbilled = async (number: string, user = owner) =>
  (await user.query<{ left: Record<string, object> }>('select unbilled_orders($1) as left', [[number, 'PO-9']]))[0]
    .left[number]

test('an order is billed in parts, also before its goods come, and its receipt alone brings them', async () => {
  // Two lines carry the same code at different prices, one spelled with a space and a quantity as
  // text, and the third has no code at all.
  const [cheap, dear, ice] = [line('1', 'A', 10, 5), line('2', 'a ', '4', 6), line('3', '', 2, 1)]
  const { id, number } = await sent([cheap, dear, ice])
  await owner.query("insert into suppliers (name, tax_number) values ('AL  AMAL', '3001')")
  // The order was made out to the former name, and still finds the tax number of the renamed
  // supplier.
  await owner.query("update suppliers set name = 'Al Amal Trading'")
  expect(await unbilled(number)).toMatchObject({ freight_cost: 20, supplier_tax_number: '3001' })
  const bill = (items: object[], changes: object = {}) => post(purchase({ po_number: number, items, ...changes }))
  await bill([{ ...dear, qty: 3 }], { freight_cost: 5, supplier_tax_number: '3002' })
  // Billing before the receipt brings no goods.
  expect(await stock()).toEqual([{ code: 'A', qty: 10, cost: 5 }])
  await advance(id, 'dispatched')
  // Six apples under a line id that the order doesn't know are still counted against it by their
  // code. Delivery is not part of the order and is accepted beside it.
  await bill([{ ...line('x', 'A', 6, 5) }, line('y', 'delivery', 1, 9)], { freight_cost: 0 })
  // Freight left is 20 - 5 = 15, and the tax number is the one from the bill. Apples left are 10 -
  // 6 and 4 - 3. Ice got its code when the goods came in.
  expect(await unbilled(number)).toEqual({
    ...{ freight_cost: 15, supplier_tax_number: '3002' },
    items: [
      { ...cheap, qty: 4 },
      { ...dear, qty: 1 },
      { ...ice, item_code: 'SKU-001' },
    ],
  })
  // 10 from the start and 10 + 4 from the order. The bills added nothing.
  expect((await stock())[0]).toMatchObject({ qty: 24 })

  await expect(bill([{ ...cheap, qty: 6 }])).rejects.toThrow('more_than_ordered')
  await bill([{ ...cheap, qty: 5 }, ice])
  expect(await unbilled(number)).toBeUndefined()
  await expect(bill([{ ...ice, qty: 0.5 }])).rejects.toThrow('more_than_ordered')
  expect(await stock()).toHaveLength(2)
})

test('goods come in and go out by the code of their day, until another item takes it', async () => {
  const { id } = await sent([line('1', 'A', 10, 5)])
  await owner.query("update inventory set code = 'B' where code = 'A'")
  await advance(id, 'dispatched')
  // The order says A, but the item that had this code when it was ordered is now called B, and its
  // goods go there.
  expect(await stock()).toMatchObject([{ code: 'B', qty: 20 }])
  await owner.query("insert into inventory (code, name) values ('a', 'Another')")
  // Now that another item has the code, a new bill for A goes to that item and leaves B at 20.
  await post(purchase({ items: [line('1', 'A', 1, 5)] }))
  expect(await stock()).toMatchObject([
    { code: 'B', qty: 20 },
    { code: 'a', qty: 1 },
  ])
})

test('an order and the document of another kind never share an id', async () => {
  const bill = purchase()
  await post(bill)
  // The bill's id can't be used for an order.
  await expect(save(bill)).rejects.toThrow('id_taken')
  await expect(save(purchase({ id: 'order/freight' }))).rejects.toThrow('bad_id')
})

test('nobody bills the order of another company, and reads nothing of it', async () => {
  const { number } = await sent([line('1', 'A', 10, 5)])
  const other = await newOwner(db)
  expect(await unbilled(number, other)).toBeUndefined()
  // The other company gets the same answer as for an order that was never sent, so it learns
  // nothing about this one.
  await expect(post(purchase({ po_number: number }), other)).rejects.toThrow('order_not_sent')
})

test('an order without a supplier stays a draft until somebody chooses one', async () => {
  const draft = await save(purchase({ supplier_name: ' ' }))
  await expect(advance(draft.id, 'draft')).rejects.toThrow('order_without_supplier')
  await save({ ...draft, supplier_name: 'Al Amal' })
  await advance(draft.id, 'draft')
})

test('an order is approved by whoever may, up to their limit in riyals', async () => {
  // The limit is for the warehouse alone. keeper approves under it, and both has the right of
  // finance besides.
  await db.query("insert into approval_limits (tenant_id, dept, max_amount) values ($1, 'warehouse', 100)", [owner.id])
  const staff = (approvals: string[]) => newStaff(db, owner, { permissions: { views: ['scm'], approvals } })
  const [clerk, keeper, both] = [await staff([]), await staff(['warehouse']), await staff(['warehouse', 'finance'])]
  // The clerk saves the order and hands it in, which takes no right to approve.
  const waiting = async (changes: object) => {
    const { id } = await save(purchase({ freight_cost: 0, ...changes }), clerk)
    await advance(id, 'draft', clerk)
    return id
  }
  // Exactly 100 is still within the limit. One hundredth of freight takes the next order over it,
  // so freight counts too.
  const exact = await waiting({ items: [{ ...line('1', 'A', 1, 100), tax_rate: 0 }] })
  await expect(advance(exact, 'awaiting_approval', clerk)).rejects.toThrow('not_allowed')
  await advance(exact, 'awaiting_approval', keeper)
  const shipped = await waiting({ items: [{ ...line('1', 'A', 1, 100), tax_rate: 0 }], freight_cost: 0.01 })
  await expect(advance(shipped, 'awaiting_approval', keeper)).rejects.toThrow('over_approval_limit')
  // 50 dollars with tax are 57.5, below 100 as a number, but at 3.75 some 215 riyals.
  const dollars = await waiting({
    ...{ currency_code: 'USD', functional_currency_code: 'SAR', exchange_rate: 3.75, exchange_rate_date: '2026-05-01' },
    items: [line('1', 'A', 1, 50)],
  })
  await expect(advance(dollars, 'awaiting_approval', keeper)).rejects.toThrow('over_approval_limit')
  await advance(dollars, 'awaiting_approval', both)
  // At the rate typed here 1150 dollars would be about 0.12 riyals. The approval is still refused,
  // so a tiny rate doesn't get an order past the limit.
  const cheapened = await waiting({
    ...{ currency_code: 'USD', functional_currency_code: 'SAR', exchange_rate: 1e-4, exchange_rate_date: '2026-05-01' },
    items: [line('1', 'A', 1, 1000)],
  })
  await expect(advance(cheapened, 'awaiting_approval', keeper)).rejects.toThrow('over_approval_limit')
})

test('nobody buys without the right, for another company or in figures that no form gives', async () => {
  const bill = purchase()
  await post(bill)
  const intruder = await newOwner(db)
  const clerk = await newStaff(db, owner, { permissions: { views: ['invoices'] } })
  // The intruder sends the very id and content of a saved bill and is refused, where the owner
  // would get the saved document back.
  await expect(post(bill, intruder)).rejects.toThrow('not_allowed')
  await expect(post(purchase(), clerk)).rejects.toThrow('not_allowed')
  await expect(clerk.query('delete from purchases')).rejects.toThrow('denied')
  // NaN is a valid numeric in PostgreSQL and sorts above all numbers, so a check for negative
  // values alone would let it through. Dollars come without a rate, the due date lies a day before
  // the bill, and the year 0026 is a slip in typing.
  for (const wrong of [
    { freight_cost: -1 },
    { freight_cost: 'NaN' },
    { supplier_name: ' ' },
    { items: [line('1', 'A', -1, 5)] },
    { items: [line('1', 'A', 1, 'NaN')] },
    { currency_code: 'USD' },
    { payment_method: 'credit', due_date: '2026-04-30' },
    { date: '0026-05-01' },
  ]) {
    await expect(post(purchase(wrong)), JSON.stringify(wrong)).rejects.toThrow()
  }
  // The two entries are those of the first bill, goods and freight. None of the refused ones
  // reached the cash book.
  expect(await cash()).toHaveLength(2)
})
