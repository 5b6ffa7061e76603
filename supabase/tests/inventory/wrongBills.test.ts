import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { todayISO } from '../../../src/foundation/text/dates'
import type { BilledOrder } from '../../../src/inventory/jsonColumns'
import { matchPurchaseOrder } from '../../../src/inventory/match/purchaseMatch'
import type { SupplyFigures } from '../../../src/inventory/planning/jsonColumns'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
  await owner.query("insert into inventory (id, code, name, qty, cost_price) values ($1, 'A', 'Apple', 10, 100)", [
    `apple-${owner.id}`,
  ])
})
afterAll(() => db.close())

let count = 0
const newId = () => `${owner.id}-${++count}`
const call = async <Answer>(procedure: string, values: unknown[], user = owner): Promise<Answer> => {
  const places = values.map((_, at) => `$${at + 1}`)
  return (await user.query<{ answer: Answer }>(`select to_jsonb(${procedure}(${places})) as answer`, values))[0].answer
}
const apples = (qty: number, unit_price: number) => [
  { id: 'a', item_code: 'A', description: 'Apple', qty, unit_price, tax_rate: 15 },
]
interface Document {
  id: string
  number: string
  status: string | null
}
const bill = async (qty: number, price: number, changes: object = {}) =>
  (
    await call<{ document: Document }>('post_purchase', [
      {
        ...{ id: newId(), supplier_name: 'Noor', date: '2026-05-01', payment_method: 'credit' },
        ...{ items: apples(qty, price), ...changes },
      },
    ])
  ).document
/** An order whose goods have come, unless it took fewer steps. */
async function received(
  qty: number,
  price: number,
  changes: object = {},
  steps = ['draft', 'awaiting_approval', 'dispatched'],
) {
  const order = await call<Document>('save_purchase_order', [
    { id: newId(), supplier_name: 'Noor', date: '2026-05-01', items: apples(qty, price), ...changes },
  ])
  for (const from of steps) await call('advance_purchase_order', [order.id, from])
  return order
}
async function sendBack(qty: number, purchase_ref: string, line_id = 'a') {
  const sent = { id: newId(), supplier_name: 'Noor', date: '2026-05-02', reason: 'Wrong', purchase_ref }
  await call('save_purchase_return', [{ ...sent, lines: [{ line_id, qty, unit_cost: 100 }] }])
  await call('complete_purchase_return', [sent.id])
  return sent.id
}
const cancel = (id: string, user = owner) => call<{ document: Document }>('cancel_bill', [id], user)
/** What the company has and owes, and what the books say of it. */
async function state(order?: Document) {
  const [item] = await owner.query<{ qty: number; cost: number }>(
    "select qty::float, round(cost_price, 4)::float as cost from inventory where code = 'A'",
  )
  const [{ owed, vat, paid }] = await owner.query(`
    select coalesce(sum(credit - debit) filter (where account = '2000'), 0)::float as owed,
      coalesce(sum(debit - credit) filter (where account = '2100' and source <> 'invoices'), 0)::float as vat,
      coalesce(sum(credit - debit) filter (where account in ('1000', '1010') and source <> 'invoices'), 0)::float as paid
    from journal_lines as line join journal_entries as entry on entry.id = entry_id`)
  const { closing } = await call<{ closing: number }>('supplier_statement', ['Noor'])
  expect(closing).toBe(owed)
  const left = order && (await call<Record<string, { items: { qty: number }[] }>>('unbilled_orders', [[order.number]]))
  const open = order && (left?.[order.number]?.items.reduce((sum, { qty }) => sum + qty, 0) ?? 0)
  return { ...item, owed, vat, paid, ...(order && { open }) }
}

const sell = (qty: number) =>
  qty > 0 &&
  call('post_invoice', [
    { id: newId(), date: '2026-05-01', customer_name: 'Huda', payment_method: 'cash', items: apples(qty, 200) },
  ])

// Ten apples at 100 lie there before each of them.
const NOTHING_OWED = { qty: 10, cost: 100, owed: 0, vat: 0, paid: 0 }
const MISTAKES: [string, (sold: number) => Promise<Document | undefined>, object][] = [
  [
    'a price of 1,000 typed for 100',
    async sold => {
      const { id } = await bill(10, 1000)
      await sell(sold)
      await cancel(id)
      return undefined
    },
    NOTHING_OWED,
  ],
  [
    'the same, sent back whole after others came,',
    async sold => {
      const { number } = await bill(10, 1000)
      await sell(sold)
      await bill(10, 100)
      await sendBack(10, number)
      await cancel((await bill(5, 7)).id)
      return undefined
    },
    { qty: 20, cost: 100, owed: 1150, vat: 150, paid: 0 },
  ],
  [
    'the wrong supplier, with freight',
    async sold => {
      const { id } = await bill(10, 100, { freight_cost: 200 })
      await sell(sold)
      await cancel(id)
      return undefined
    },
    NOTHING_OWED,
  ],
  [
    'the same, paid on the spot',
    async sold => {
      const { id } = await bill(10, 100, { freight_cost: 200, payment_method: 'cash' })
      await cancel(id)
      expect(await call('cash_flow_statement', [])).toMatchObject({ rows: [], closing: 0 })
      await sell(sold)
      return undefined
    },
    NOTHING_OWED,
  ],
  [
    'goods of an order sent back before its bill, which leaves them out',
    async sold => {
      const order = await received(100, 100)
      await sell(sold)
      await sendBack(20, order.number)
      await bill(80, 100, { po_number: order.number })
      return order
    },
    { qty: 90, cost: 100, owed: 9200, vat: 1200, paid: 0, open: 0 },
  ],
  [
    'an order received too early',
    async sold => {
      const order = await received(20, 110)
      await sell(sold)
      await sendBack(20, order.number)
      return order
    },
    { ...NOTHING_OWED, open: 0 },
  ],
  [
    'more billed than ordered, and the rest of it sent back on paper',
    async sold => {
      const order = await received(10, 100)
      await sell(sold)
      const { number } = await bill(15, 100, { po_number: order.number })
      await sendBack(5, number)
      return order
    },
    { qty: 20, cost: 100, owed: 1150, vat: 150, paid: 0, open: 0 },
  ],
  [
    'an order billed too dear',
    async sold => {
      const order = await received(10, 100)
      await sell(sold)
      const { id } = await bill(10, 120, { po_number: order.number, freight_cost: 30 })
      expect(await state()).toMatchObject({ cost: 111.5 })
      await cancel(id)
      return order
    },
    { qty: 20, cost: 100, owed: 0, vat: 0, paid: 0, open: 10 },
  ],
]
test.each(MISTAKES)('%s has its whole way back', async (_, err, after) => {
  expect(await state(await err(0))).toEqual(after)
})
test.each(MISTAKES)('%s has its whole way back, also when some was sold before', async (_, err, after) => {
  const { qty, ...rest } = after as { qty: number }
  expect(await state(await err(5))).toEqual({ qty: qty - 5, ...rest })
})

test.each([
  ['of a closed period', true],
  ['whose VAT can have been filed', false],
])('a bill %s counts there, and one of today takes it back', async (_, closed) => {
  const { id, number } = await bill(10, 100, { date: '2026-01-05', freight_cost: 30, freight_party_name: 'Carrier' })
  const cash = await bill(1, 200, { date: '2026-01-05', payment_method: 'cash' })
  if (closed) await owner.query("insert into period_locks (locked_through) values ('2026-01-31')")
  for (const one of [id, cash.id]) expect((await cancel(one)).document).toMatchObject({ status: 'reversed' })
  expect(await state()).toEqual({ ...NOTHING_OWED })
  expect(await call('supplier_statement', ['Carrier'])).toMatchObject({ closing: 0 })
  expect(await call('payables', [])).toMatchObject({ rows: [] })
  const vat = (from: string, to: string) => call('vat_return', [from, to])
  expect(await vat('2026-01-01', '2026-01-31')).toMatchObject({ inputVat: 180 })
  expect(await vat('2026-02-01', '2100-01-01')).toMatchObject({ inputVat: -180 })
  const [back] = await owner.query<Document>('select * from purchases where supplier_ref = $1', [number])
  await expect(cancel(back.id)).rejects.toThrow('not_allowed')
})

test('what was paid for a bill on credit stays with its supplier, for his next bill', async () => {
  const { id } = await bill(10, 100)
  const payment = {
    id: newId(),
    supplier_name: 'Noor',
    purchase_id: id,
    amount: 1150,
    method: 'bank',
    date: '2026-05-03',
  }
  await call('pay_supplier', [payment])
  await cancel(id)
  expect(await state()).toEqual({ ...NOTHING_OWED, owed: -1150, paid: 1150 })
  await bill(10, 110)
  expect(await call('payable_bills', ['Noor'])).toMatchObject({ rows: [{ remaining: 115 }] })
})

test('a bill is cancelled once, by finance, and not after some of it was sent back', async () => {
  const { id, number } = await bill(10, 100)
  const staff = (views: string[], approvals: string[]) => newStaff(db, owner, { permissions: { views, approvals } })
  for (const user of [await staff(['scm', 'purchases'], ['warehouse']), await newOwner(db)]) {
    await expect(cancel(id, user)).rejects.toThrow('not_allowed')
  }
  await sendBack(1, number)
  await expect(cancel(id)).rejects.toThrow('bill_sent_back')
  const other = await bill(5, 100)
  const drafted = {
    id: newId(),
    supplier_name: 'Noor',
    date: '2026-05-02',
    reason: 'Wrong',
    purchase_ref: other.number,
  }
  await call('save_purchase_return', [{ ...drafted, lines: [{ line_id: 'a', qty: 1 }] }])
  const finance = await staff(['purchases'], ['finance'])
  await cancel(other.id, finance)
  await cancel(other.id, finance)
  expect(await state()).toMatchObject({ qty: 19, owed: 1035 })
  await expect(call('complete_purchase_return', [drafted.id])).rejects.toThrow('bill_cancelled')
})

test('what somebody set by hand stays the cost of an item', async () => {
  const { id } = await bill(10, 1000)
  await owner.query('update inventory set cost_price = 90, uom = $1', ['Box'])
  await cancel(id)
  expect(await state()).toMatchObject({ qty: 10, cost: 90 })
})

test('pieces that were sold before a bill was corrected cost what its successor says', async () => {
  await sell(10)
  await owner.query('update inventory set cost_price = 0')
  const { id } = await bill(10, 120)
  await sell(2)
  // Whoever cancels it has to know that less than nothing is left meanwhile.
  await expect(cancel(id)).rejects.toThrow('below_zero: بِيع من «Apple»')
  expect(await state()).toMatchObject({ qty: 8 })
  await call('cancel_bill', [id, true])
  expect(await state()).toMatchObject({ qty: -2 })
  await bill(10, 100)
  expect(await state()).toMatchObject({ qty: 8, cost: 100 })
})

test('goods whose sale is taken back have their cost again beside others that came for nothing, and don’t leave it to these', async () => {
  const sold = {
    id: newId(),
    date: '2026-05-01',
    customer_name: 'Huda',
    payment_method: 'credit',
    items: apples(10, 200),
  }
  await call('post_invoice', [sold])
  await bill(10, 0)
  const note = { id: newId(), invoice_id: sold.id, type: 'credit', date: todayISO(), reason: 'Back' }
  await call('post_invoice_note', [{ ...note, items: [{ id: 'a', qty: 10 }] }])
  expect(await state()).toMatchObject({ qty: 20, cost: 50 })
  await sell(20)
  await bill(5, 0)
  const [{ worth }] = (await db.query<{ worth: number }>('select app.stock_value($1)::float as worth', [owner.id])).rows
  expect(worth).toBe(0)
})

test('an order that won’t come is called off, but not before its bill is', async () => {
  const items = apples(10, 100)
  const order = await call<Document>('save_purchase_order', [
    { id: newId(), supplier_name: 'Noor', date: '2026-05-01', items },
  ])
  const step = (from: string) => call('advance_purchase_order', [order.id, from])
  await step('draft')
  await step('awaiting_approval')
  const callOff = (user = owner) => call('cancel_purchase_order', [order.id], user)
  const clerk = await newStaff(db, owner, { permissions: { views: ['scm'] } })
  await expect(callOff(clerk)).rejects.toThrow('not_allowed')
  const { id } = await bill(10, 100, { po_number: order.number })
  await expect(callOff()).rejects.toThrow('order_billed')
  await cancel(id)
  await callOff(await newOwner(db))
  expect(await call('supply_figures', [])).toMatchObject({ items: [{ incoming: 10 }] })
  await callOff()
  await callOff()
  expect(await call('supply_figures', [])).toMatchObject({ items: [], suppliers: [], lateOrders: [] })
  await expect(step('dispatched')).rejects.toThrow('order_moved')
  await expect(bill(10, 100, { po_number: order.number })).rejects.toThrow('order_not_sent')
})

test('goods that were only described go back as what they became, whatever that is called by then', async () => {
  const chairs = (qty: number, description = 'Chair') => ({
    items: [{ id: 'c', item_code: '', description, qty, unit_price: 50, tax_rate: 15 }],
  })
  const stock = async () =>
    Object.fromEntries(
      (await owner.query<{ code: string; qty: number }>('select code, qty::float from inventory')).map(item => [
        item.code,
        item.qty,
      ]),
    )
  const first = await bill(0, 0, chairs(4))
  // One of them is free.
  await bill(0, 0, { items: [...chairs(5, 'Stool').items, { ...chairs(1, 'stool').items[0], id: 'f', unit_price: 0 }] })
  // What was described in the same words before its item was known is no second one.
  await bill(0, 0, chairs(2, 'chair '))
  await sendBack(3, first.number, 'c')
  expect(await stock()).toEqual({ A: 10, 'SKU-001': 3, 'SKU-002': 6 })
  await owner.query("update inventory set code = 'OLD', name = 'Armchair' where code = 'SKU-001'")
  await sendBack(1, first.number, 'c')
  expect(await stock()).toEqual({ A: 10, OLD: 2, 'SKU-002': 6 })

  // Billed before they come, and found in the order and its bill once they have.
  const order = await call<Document>('save_purchase_order', [
    { id: newId(), supplier_name: 'Noor', date: '2026-05-01', ...chairs(5) },
  ])
  for (const from of ['draft', 'awaiting_approval']) await call('advance_purchase_order', [order.id, from])
  const early = await bill(0, 0, { po_number: order.number, date: '2026-01-05', ...chairs(5) })
  await owner.query("insert into period_locks (locked_through) values ('2026-01-31')")
  await call('advance_purchase_order', [order.id, 'dispatched'])
  expect(
    await owner.query(
      "select items #>> '{0,item_code}' as code from purchases where id = $1 union all select items #>> '{0,item_code}' from purchase_orders",
      [early.id],
    ),
  ).toEqual([{ code: 'SKU-003' }, { code: 'SKU-003' }])
  await sendBack(2, early.number, 'c')
  expect(await stock()).toMatchObject({ 'SKU-003': 3 })
  const { code, received } = await call<{ code: string[]; received: number[] }>('stock_report', [])
  expect(Object.fromEntries(code.map((item, at) => [item, received[at]]))).toEqual({
    ...{ A: 0, OLD: 6, 'SKU-002': 6, 'SKU-003': 5 },
  })
})

test('a new item of which nothing came yet costs what its line says', async () => {
  const line = { id: 'n', item_code: 'N', description: 'New', qty: 0, unit_price: 7 }
  await bill(0, 0, { items: [...apples(1, 100), line] })
  expect(await owner.query("select qty::float, cost_price::float as cost from inventory where code = 'N'")).toEqual([
    { qty: 0, cost: 7 },
  ])
})

test('a return that was a mistake leaves nothing behind, of a bill and of an order without one', async () => {
  const dear = await bill(10, 1000)
  const order = await received(20, 100)
  const before = await state(order)
  for (const number of [dear.number, order.number]) {
    const id = await sendBack(7, number)
    expect(await state(order)).not.toEqual(before)
    await call('take_back_purchase_return', [id])
    expect(await state(order)).toEqual(before)
  }
})

describe('100 ordered, of which 40 never came, and billed whole', () => {
  let order: Document
  let billed: Document
  beforeEach(async () => {
    await db.query("update inventory set qty = 0, tracking = 'lot' where tenant_id = $1", [owner.id])
    order = await received(100, 100)
    await owner.query("insert into stock_lots (item_code, lot_no, qty) values ('A', 'May', 60)")
    await sendBack(40, order.number)
    billed = await bill(100, 100, { po_number: order.number, freight_cost: 300 })
  })
  /** How many apples lie there and in their lots, and are on their way, and what the company lost. */
  async function shelves() {
    const [{ qty, lots }] = await owner.query(
      'select item.qty::float, lot.qty::float as lots from inventory as item, stock_lots as lot',
    )
    const { items } = await call<SupplyFigures>('supply_figures', [])
    await call('post_inventory_valuation', [todayISO()])
    const [{ cost }] = await owner.query(
      "select sum(debit - credit)::float as cost from journal_lines where account = '5200'",
    )
    return { qty, lots, coming: items[0]?.incoming ?? 0, cost }
  }

  async function creditOnTheWay() {
    const order = await received(10, 100, {}, ['draft', 'awaiting_approval'])
    const { number } = await bill(10, 100, { po_number: order.number })
    return { order, credit: await sendBack(4, number) }
  }

  test.each<[string, () => Promise<unknown>, object]>([
    ['until they come', async () => {}, { qty: 60, lots: 60, coming: 40 }],
    [
      'once they come',
      async () => {
        const [{ id }] = await owner.query('select id from purchase_returns')
        await call('take_back_purchase_return', [id])
      },
      { qty: 100, lots: 60, coming: 0 },
    ],
    ['once they are credited', () => sendBack(40, billed.number), { qty: 60, lots: 60, coming: 0 }],
    [
      'once they are credited, and the return by the order’s number was a mistake',
      async () => {
        await sendBack(40, billed.number)
        await call('take_back_purchase_return', [
          (await owner.query('select id from purchase_returns where purchase_ref = $1', [order.number]))[0].id,
        ])
      },
      // Their freight, for they came and went back.
      { qty: 60, lots: 60, coming: 0, cost: 120 },
    ],
    ['beside 10 of which 4 are credited on their way', () => creditOnTheWay(), { qty: 60, lots: 60, coming: 46 }],
    [
      'beside the other 6, which have come',
      async () => call('advance_purchase_order', [(await creditOnTheWay()).order.id, 'dispatched']),
      { qty: 66, lots: 60, coming: 40 },
    ],
    [
      'beside all 10, once it shows that they weren’t credited',
      async () => {
        const { order, credit } = await creditOnTheWay()
        await call('advance_purchase_order', [order.id, 'dispatched'])
        await call('take_back_purchase_return', [credit])
      },
      { qty: 70, lots: 60, coming: 40 },
    ],
    [
      'when nothing came at all',
      async () => {
        await cancel(billed.id)
        await sendBack(60, order.number)
        await bill(100, 100, { po_number: order.number, freight_cost: 300 })
      },
      { qty: 0, lots: 0, coming: 100 },
    ],
    [
      'once the bill is cancelled',
      async () => {
        await cancel(billed.id)
        await bill(60, 100, { po_number: order.number, freight_cost: 300 })
      },
      { qty: 60, lots: 60, coming: 0 },
    ],
  ])('cost nothing before they are sold: %s', async (_, happens, expected) => {
    await happens()
    expect(await shelves()).toEqual({ cost: 0, ...expected })
  })
})

test('goods of an order are found for their return, and expected on a bill, as long as some of them wait for one', async () => {
  const order = await received(10, 100)
  const first = await bill(6, 100, { po_number: order.number })
  const found = async () => (await call<Document[]>('find_bills', ['PO-'])).map(({ number }) => number)
  const matched = async () =>
    (await call<{ rows: BilledOrder[] }>('billed_orders', [])).rows.map(order => ({
      ...order,
      total: matchPurchaseOrder(order).ordered_total,
    }))
  expect(await found()).toEqual(expect.arrayContaining([order.number, first.number]))
  await sendBack(4, order.number)
  expect(await found()).toEqual([first.number])
  expect(await matched()).toMatchObject([{ items: [{ qty: 6 }], total: 690 }])

  const early = await received(3, 100)
  await sendBack(3, early.number)
  expect(await found()).toEqual([first.number])
  expect(await matched()).toMatchObject([{ items: [], total: 0 }, {}])
})

test.each([
  ['bill', async () => (await bill(10, 400)).number],
  ['order', async () => (await received(10, 400)).number],
  ['billed order', async () => (await bill(10, 400, { po_number: (await received(10, 100)).number })).number],
])('goods of a %s leave their own item, also when another one bears its code by then', async (_, buy) => {
  const number = await buy()
  await owner.query("update inventory set code = 'B'")
  await sendBack(4, number)
  await owner.query("insert into inventory (code, name, qty, cost_price) values ('A', 'Apricot', 50, 7)")
  await sendBack(6, number)
  expect(await owner.query('select code, qty::float, cost_price::float as cost from inventory order by code')).toEqual([
    { code: 'A', qty: 50, cost: 7 },
    { code: 'B', qty: 10, cost: 100 },
  ])
})
