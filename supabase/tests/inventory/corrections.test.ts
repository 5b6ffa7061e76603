import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { InventoryItem } from '../../../src/foundation/backend/schema'
import { placedStock } from '../../../src/foundation/stock'
import { riyadhDate } from '../../../src/foundation/text/dates'
import type { SupplyFigures } from '../../../src/inventory/planning/jsonColumns'
import { replenishmentPlan } from '../../../src/inventory/planning/replenishmentPlan'
import { newOwner, serverOf, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

const call = async <Answer>(procedure: string, ...values: unknown[]): Promise<Answer> => {
  const places = values.map((_, at) => `$${at + 1}`)
  return (await owner.query<{ answer: Answer }>(`select to_jsonb(${procedure}(${places})) as answer`, values))[0].answer
}
const line = (item_code: string, qty: number, unit_price = 10) => [
  { id: 'a', item_code, description: item_code, qty, unit_price, tax_rate: 15 },
]
const date = riyadhDate(Date.now())
const buy = async (items: object[]) =>
  (
    await call<{ document: { number: string } }>('post_purchase', {
      ...{ id: randomUUID(), supplier_name: 'Noor', payment_method: 'credit', date, items },
    })
  ).document.number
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

/** What the company has, owes and is owed, and what it should order. */
async function books() {
  const items = await owner.query<InventoryItem>('select * from inventory order by code')
  const moves = new Map((await call<SupplyFigures>('supply_figures')).items.map(moved => [moved.code, moved]))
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

beforeEach(async () => {
  owner = await newOwner(db)
  await owner.query("insert into warehouses (code, name, is_default) values ('A', 'Shop', true)")
})

/** A company that bought 20 cartons of cups and sold 18. */
async function trade() {
  await buy(line('CUP', 20))
  await owner.query("update inventory set uom = 'Carton'")
  await sell(line('CUP', 18, 20))
}

test('1,000 sold for 1 leave, once 999 are credited, what 1 leaves', async () => {
  await trade()
  await sell(line('CUP', 1, 20))
  const right = await books()
  expect(right.items).toEqual([['CUP', 'Carton', 'Shop', { Shop: 1 }, 1, 11, 10]])
  owner = await newOwner(db)
  await owner.query("insert into warehouses (code, name, is_default) values ('A', 'Shop', true)")
  await trade()
  await credit(await sell(line('CUP', 1000, 20)), 999)
  expect(await books()).toEqual(right)
})

test.each<[string, () => Promise<unknown>]>([
  [
    'a return to the supplier',
    async () => {
      const draft = { id: randomUUID(), supplier_name: 'Noor', date, reason: 'Broken' }
      const lines = [{ line_id: 'a', qty: 2 }]
      await call('save_purchase_return', { ...draft, purchase_ref: 'PUR-000001', lines })
      await call('complete_purchase_return', draft.id)
      await call('take_back_purchase_return', draft.id)
    },
  ],
  [
    'material for somebody else',
    async () => {
      const [{ id }] = await serverOf(db, owner).query<{ id: string }>(
        `insert into hr_requests (tenant_id, type, department, status, employee_name, requested_by_name, items)
         values ($1, 'material_request', 'warehouse', 'dept_approved', 'Salem', 'Salem', $2) returning id`,
        [owner.id, JSON.stringify([{ item_code: 'cup', qty: 2 }])],
      )
      await call('decide_request', id, true, 'The owner')
      await call('take_back_request', id, 'The owner', 'Wrong')
    },
  ],
  [
    'another unit',
    async () => {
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
  await buy([{ id: 'a', description: 'Coffee', qty: 1, unit_price: 10 }])
  const sale = await sell(line('SKU-001', 1))
  await owner.query('delete from inventory')
  await buy([{ id: 'a', description: 'Milk', qty: 5, unit_price: 2 }])
  await credit(sale, 1)
  expect((await books()).items).toEqual([['SKU-002', null, 'Shop', { Shop: 5 }, 5, 0, 10]])
})
