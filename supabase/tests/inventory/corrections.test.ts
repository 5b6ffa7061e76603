/*
 * Checks that a mistake, once taken back, leaves stock, ledger balances and reorder advice as they
 * would be without it. The helpers post purchases, sales, credit notes and requests as whoever the
 * shared `owner` holds at that moment, so a test changes company by assigning that variable.
 * books() boils a company down to one comparable value, which is set against the same company
 * before the mistake or against another company that never made it. The last test mixes random
 * mistakes, their reversals and ordinary trade.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { InventoryItem } from '../../../src/foundation/backend/schema'
import { placedStock } from '../../../src/foundation/stock'
import { riyadhDate } from '../../../src/foundation/text/dates'
import type { SupplyFigures } from '../../../src/inventory/planning/jsonColumns'
import { replenishmentPlan } from '../../../src/inventory/planning/replenishmentPlan'
import { randomNumbers } from '../../bookkeeping'
import { newOwner, serverOf, type User } from '../../callers'
import { openShelf } from '../ecommerce/onlineOrders'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

/**
 * The procedure's name goes into the SQL as text, while the values are bound: two values make an
 * array that prints as `$1,$2` between the brackets. to_jsonb packs the result into the single
 * column `answer`, which is read from the first row.
 */
const call = async <Answer>(procedure: string, ...values: unknown[]): Promise<Answer> => {
  const places = values.map((_, at) => `$${at + 1}`)
  return (await owner.query<{ answer: Answer }>(`select to_jsonb(${procedure}(${places})) as answer`, values))[0].answer
}
/**
 * The line id is fixed at 'a', which is how the credit notes and supplier returns below name the
 * line they correct.
 */
const line = (item_code: string, qty: number, unit_price = 10) => [
  { id: 'a', item_code, description: item_code, qty, unit_price, tax_rate: 15 },
]
const date = riyadhDate(Date.now())
const buy = async (items: object[]) =>
  (
    await call<{ document: { id: string; number: string } }>('post_purchase', {
      ...{ id: randomUUID(), supplier_name: 'Noor', payment_method: 'credit', date, items },
    })
  ).document
const sell = async (items: object[]) => {
  const id = randomUUID()
  const sale = { id, customer_name: 'Huda', payment_method: 'credit', date, items }
  await call('post_invoice', sale)
  return id
}
const credit = async (invoice_id: string, qty: number) =>
  call('post_invoice_note', {
    ...{ id: randomUUID(), invoice_id, type: 'credit', reason: 'Typed wrong', date },
    items: [{ id: 'a', qty }],
  })
/** Material that only waits for the last word. */
const askFor = async (item_code: string, qty: number) =>
  (
    await serverOf(db, owner).query<{ id: string }>(
      `insert into hr_requests (tenant_id, type, department, status, employee_name, requested_by_name, items)
       values ($1, 'material_request', 'warehouse', 'dept_approved', 'Salem', 'Salem', $2) returning id`,
      [owner.id, JSON.stringify([{ item_code, qty }])],
    )
  )[0].id

/** What the company has, owes and is owed, and what it should order. */
async function books() {
  const items = await owner.query<InventoryItem>('select * from inventory order by code')
  const moves = new Map((await call<SupplyFigures>('supply_figures')).items.map(moved => [moved.code, moved]))
  // Accounts whose postings cancel out are left out. Otherwise a company that posted and reversed
  // would list an account at 0 that an untouched company doesn't have, and the two would differ.
  const balances = await owner.query<{ account: string; balance: number }>(
    `select account, sum(debit - credit)::float as balance from journal_lines group by account
     having sum(debit - credit) <> 0 order by account`,
  )
  return {
    items: replenishmentPlan(items, moves, []).map(({ item, onHand, suggested, stockValue }) => [
      ...[item.code, item.uom, item.warehouse, placedStock(item), onHand, suggested, stockValue],
    ]),
    balances: Object.fromEntries(balances.map(({ account, balance }) => [account, balance])),
  }
}

async function newShop() {
  const shop = await newOwner(db)
  await shop.query("insert into warehouses (code, name, is_default) values ('A', 'Shop', true)")
  return shop
}
beforeEach(async () => {
  owner = await newShop()
})

/** A company that bought 20 cartons of cups and sold 18. */
async function trade() {
  // Leaves 2 cups that cost 10 each, hence the stock value of 20 that is expected below.
  await buy(line('CUP', 20))
  await owner.query("update inventory set uom = 'Carton'")
  await sell(line('CUP', 18, 20))
}

test('1,000 sold for 1 leave, once 999 are credited, what 1 leaves', async () => {
  await trade()
  await sell(line('CUP', 1, 20))
  const right = await books()
  expect(right.items).toEqual([['CUP', 'Carton', 'Shop', { Shop: 1 }, 1, 11, 10]])
  owner = await newShop()
  await trade()
  // Stock falls from 2 to -998 and comes back to 1, so the unit cost of 10 has to survive the time
  // below zero.
  await credit(await sell(line('CUP', 1000, 20)), 999)
  expect(await books()).toEqual(right)
})

test.each<[string, () => Promise<unknown>]>([
  [
    'a return to the supplier',
    async () => {
      const draft = { id: randomUUID(), supplier_name: 'Noor', date, reason: 'Broken' }
      const lines = [{ line_id: 'a', qty: 2 }]
      // The company has posted a single purchase, so the first number is the right one. The 2 sent
      // back are all that trade() left.
      await call('save_purchase_return', { ...draft, purchase_ref: 'PUR-000001', lines })
      await call('complete_purchase_return', draft.id)
      await call('take_back_purchase_return', draft.id)
    },
  ],
  [
    'material for somebody else',
    async () => {
      const id = await askFor('cup', 2)
      await call('decide_request', id, true, 'The owner')
      await call('take_back_request', id, 'The owner', 'Wrong')
    },
  ],
  [
    'another unit',
    async () => {
      // 2 cartons at 10 become 24 pieces at 10/12, still worth 20: the cost is divided by 12 here
      // and the missing 22 pieces are added next. The way back multiplies the cost and takes the
      // same 22 off again.
      const [{ id }] = await owner.query(
        "update inventory set uom = 'Piece', cost_price = cost_price / 12 returning id",
      )
      await call('inventory_apply', JSON.stringify([{ id, qty: 22 }]))
      await owner.query("update inventory set uom = 'Carton', cost_price = cost_price * 12")
      await call('inventory_apply', JSON.stringify([{ id, qty: -22 }]))
    },
  ],
])('a mistake that was put right leaves the books as they were: %s', async (_, mistake) => {
  await trade()
  const before = await books()
  expect(before.items).toEqual([['CUP', 'Carton', 'Shop', { Shop: 2 }, 2, 9, 20]])
  await mistake()
  expect(await books()).toEqual(before)
})

test('what was sold of a deleted item doesn’t come back as its successor', async () => {
  // Without a code the item is given one: SKU-001 for the coffee, SKU-002 for the milk. The credit
  // note then refers to an item that is gone, and the 5 of milk must not become 6.
  await buy([{ id: 'a', description: 'Coffee', qty: 1, unit_price: 10 }])
  const sale = await sell(line('SKU-001', 1))
  await owner.query('delete from inventory')
  await buy([{ id: 'a', description: 'Milk', qty: 5, unit_price: 2 }])
  await credit(sale, 1)
  expect((await books()).items).toEqual([['SKU-002', null, 'Shop', { Shop: 5 }, 5, 0, 10]])
})

/** Takes a mistake back. Gives what is still to be taken back afterwards. */
type WayBack = () => Promise<unknown>
/** What people do by mistake with some cups, if there are any to do it with. */
const mistakes = (shelf: Awaited<ReturnType<typeof openShelf>>, listing: string) => ({
  async sale(qty: number): Promise<WayBack> {
    const invoice_id = await sell(line('CUP', qty, 300))
    return () => call('cancel_invoice', { id: randomUUID(), invoice_id, reason: 'Typed wrong', date })
  },
  // One more than `qty` is sold so that something is left for a second credit note: for 7, 8 are
  // sold, then 7 and 1 come back. Other steps can happen between the two.
  async saleThatComesBackInParts(qty: number): Promise<WayBack> {
    const sale = await sell(line('CUP', qty + 1, 300))
    return async () => {
      await credit(sale, qty)
      return () => credit(sale, 1)
    }
  },
  async bill(qty: number, price: number): Promise<WayBack> {
    const { id } = await buy(line('CUP', qty, price))
    return () => call('cancel_bill', id, true)
  },
  async returnToSupplier(qty: number): Promise<WayBack | undefined> {
    const draft = { id: randomUUID(), supplier_name: 'Noor', date, reason: 'Broken', purchase_ref: 'PUR-000001' }
    const [{ qty: there }] = await owner.query<{ qty: number }>('select qty::float from inventory')
    // At most 9 go back, and no more than are there: a `qty` of 20 gives 1 + 2 = 3. An empty or
    // overdrawn shelf gives no return and so nothing to take back.
    const lines = [{ line_id: 'a', qty: Math.min(there, 1 + (qty % 9)) }]
    if (there <= 0) return
    await call('save_purchase_return', { ...draft, lines })
    await call('complete_purchase_return', draft.id)
    return () => call('take_back_purchase_return', draft.id)
  },
  async material(qty: number): Promise<WayBack> {
    const id = await askFor('CUP', qty)
    await call('decide_request', id, true, 'The owner')
    return () => call('take_back_request', id, 'The owner', 'Wrong')
  },
  async onlineOrder(qty: number): Promise<WayBack | undefined> {
    const order = await shelf.receive({ [listing]: qty }, { payment: { method: 'cod' } })
    // An order that isn't accepted changes nothing to be undone, so no way back is handed out.
    if (!(await shelf.call('ecom_accept_order', [order])).ok) return
    return async () => {
      await shelf.steps(['ecom_set_fulfilment', order, 'delivered'])
      return () => shelf.steps(['ecom_set_fulfilment', order, 'cancelled'])
    }
  },
  /** Its refund is the mistake first: the goods leave once more. */
  async paidOrder(qty: number): Promise<WayBack | undefined> {
    const order = await shelf.receive({ [listing]: qty })
    if (!(await shelf.call('ecom_accept_order', [order])).ok) return
    const { total } = (await shelf.money(order)) as { total: number }
    const refund = () => shelf.steps(['ecom_refund_order', randomUUID(), order, total, 'Broken', true])
    await shelf.steps(
      ['ecom_set_payment', order, total, 'card', 'Gateway', 0, randomUUID()],
      ['ecom_set_fulfilment', order, 'delivered'],
    )
    await refund()
    // Taking the refund back leaves a valid sale, which the other company doesn't have. The refund
    // is therefore handed on as one more way back, and it runs under a new id.
    return async () => {
      const [{ id }] = await owner.query('select id from ecom_refunds where order_id = $1', [order])
      await shelf.steps(['ecom_take_back_refund', id, true])
      return refund
    }
  },
})

test.each([1, 2, 3, 4, 5, 6])(
  'what is taken back between purchases at other prices, in any order, leaves what would be there without it (%i)',
  async seed => {
    const random = randomNumbers(seed * 7919)
    const one = <Choice>(choices: Choice[]) => choices[random(choices.length)]
    const erring = owner
    // Both companies trade alike, but only the first one errs. The second shows what the first
    // should look like in the end.
    const companies = [erring, await newShop()]
    const shelf = await openShelf(db, erring)
    // The loop assigns the shared `owner`, so buy() and the other helpers act for each company in
    // turn. It stays at the last company afterwards and has to be set back.
    for (owner of companies) {
      await owner.query("insert into inventory (id, code, name) values ($1, 'CUP', 'Cup')", [`cup-${owner.id}`])
      await buy(line('CUP', 200, 100))
    }
    owner = erring
    const err = mistakes(shelf, await shelf.list(`cup-${erring.id}`, 300))
    const waysBack: WayBack[] = []
    // Draws one pending reversal at random and removes it. If that gives another function, a
    // further step is due and goes back into the list; other answers are dropped. With an empty
    // list nothing happens.
    const takeBack = async () => {
      const next = await waysBack.splice(random(waysBack.length), 1)[0]?.()
      if (typeof next === 'function') waysBack.push(next as WayBack)
    }

    for (let step = 0; step < 80; step++) {
      const [qty, price] = [1 + random(90), 80 + random(60)]
      // 0 takes a mistake back, 1 makes one, 2 sells and 3 buys. The last two are done by both
      // companies with the same quantity and price, otherwise their books couldn't be compared.
      const happens = random(4)
      owner = erring
      if (happens === 0) await takeBack()
      else if (happens === 1) {
        const wayBack = await one(Object.values(err))(qty, price)
        if (wayBack) waysBack.push(wayBack)
      } else for (owner of companies) await (happens === 2 ? sell(line('CUP', qty, 300)) : buy(line('CUP', qty, price)))
    }
    owner = erring
    // This ends because each mistake has at most two steps back. Whatever is still pending has to
    // be undone before the companies can be equal.
    while (waysBack.length) await takeBack()
    const left = []
    for (owner of companies) {
      // Both companies post the valuation on the same date before their balances are read, so
      // neither is compared in a state the other hasn't reached.
      await call('post_inventory_valuation', date)
      left.push(await books())
    }
    expect(left[0]).toEqual(left[1])
  },
)
