import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { SupplyFigures } from '../../../src/inventory/planning/jsonColumns'
import { newOwner, newStaff, serverOf, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
})
afterAll(() => db.close())

const figures = async (user = owner) =>
  (await user.query<{ figures: SupplyFigures }>('select supply_figures() as figures'))[0].figures

const line = (item_code: string, qty: unknown) => ({ item_code, qty, unit_price: 10, tax_rate: 15, id: item_code })

test('demand is what was sold in the last 90 days and not cancelled since', async () => {
  const server = serverOf(db, owner)
  const sell = async (daysAgo: number, qty: unknown, status = 'active', credited = 0, back: object[] = []) => {
    const [{ id }] = await server.query<{ id: string }>(
      `insert into invoices (tenant_id, date, customer_name, items, total, status)
       values ($1, (now() at time zone 'Asia/Riyadh')::date - $2::integer, 'C', $3, 100, $4) returning id`,
      [owner.id, daysAgo, JSON.stringify([line(' a1 ', qty), line('GONE', 1), line('', 1)]), status],
    )
    if (credited > 0) {
      await server.query(
        `insert into invoice_notes (tenant_id, invoice_id, type, date, reason, items, total)
         values ($1, $2, 'credit', current_date, 'returned', $3, $4)`,
        [owner.id, id, JSON.stringify(back), credited],
      )
    }
  }
  await owner.query("insert into inventory (code, name) values ('A1', 'Coffee'), ('B', 'Tea')")
  await sell(0, '1')
  await sell(90, 2)
  await sell(91, 4)
  await sell(-1, 8)
  // A credit of an amount takes no goods back; credited whole, the invoice is cancelled.
  await sell(5, 16, 'active', 50, [{ id: 'refund a1', line_id: 'a1', qty: 1 }])
  await sell(5, 32, 'active', 100, [line('A1', 32)])
  // 1,000 typed for 10.
  await sell(5, 1000, 'active', 99, [line('A1', '990')])
  for (const status of ['cancelled', 'void', 'draft', 'rejected']) await sell(5, 64, status)

  expect((await figures()).items).toEqual([{ code: 'A1', sold: 29, incoming: 0, planned: false }])
  expect((await figures(await newOwner(db))).items).toEqual([])
})

test('only orders that were sent bring goods, and suppliers are judged by the days that they named', async () => {
  const order = (supplier: string, status: string, expected: number | null, received: number | null, rate = 1) =>
    serverOf(db, owner).query(
      `insert into purchase_orders (tenant_id, number, supplier_name, status, date, expected_date, received_date, items,
         subtotal, vat_total, total, total_functional)
       select $1, gen_random_uuid(), $2, $3, today - 10, today + $4::integer, today + $5::integer, $6, 0, 0, 100, $7
       from (select (now() at time zone 'Asia/Riyadh')::date as today) as clock`,
      [
        owner.id,
        supplier,
        status,
        expected,
        received,
        JSON.stringify([line(itemId, 5)]),
        rate === 1 ? null : 100 * rate,
      ],
    )
  const [{ id: itemId }] = await owner.query<{ id: string }>(
    "insert into inventory (name) values ('Nameless') returning id",
  )
  await order('Drafts', 'draft', null, null)
  await order('Mixed', 'received', -4, -2)
  await order('Mixed', 'received', -4, -5)
  await order('Mixed', 'received', null, -3, 3.75)
  await order('Late', 'dispatched', -1, null)
  await order('Late', 'dispatched', 0, null)
  await order('Late', 'awaiting_approval', -1, null)
  await order('Punctual', 'received', -4, -4)

  const { items, suppliers, lateOrders } = await figures()
  expect(items).toEqual([{ code: itemId, sold: 0, incoming: 10, planned: false }])
  const none = { onTimePct: null, avgDelay: 0, avgLead: null, overdue: 0 }
  expect(suppliers).toEqual([
    { supplier: 'Mixed', orders: 3, onTimePct: 50, avgDelay: 2, avgLead: 6.7, spend: 575, overdue: 0 },
    { ...none, supplier: 'Punctual', orders: 1, onTimePct: 100, avgLead: 6, spend: 100 },
    { ...none, supplier: 'Late', orders: 3, spend: 300, overdue: 1 },
    { ...none, supplier: 'Drafts', orders: 1, spend: 100 },
  ])
  expect(lateOrders).toMatchObject([{ supplier: 'Late', daysLate: 1, total: 100 }])
})

interface Draft {
  id: string
  number: string
  supplier_name: string
  status: string
  total: string
  items: { item_code: string }[]
}
const plan = (supplier_name: string, ...codes: string[]) => ({
  supplier_name,
  items: codes.map(code => line(code, 10)),
})
const draft = (run: string, orders: object[], user = owner) =>
  user.query<Draft>('select * from draft_planned_orders($1, $2)', [run, JSON.stringify(orders)])

test('a confirmed plan makes its drafts once, whoever confirms it how often', async () => {
  await owner.query("insert into inventory (code, name) values ('A', 'Coffee'), ('B', 'Tea'), ('C', 'Cups')")
  const run = `run-${owner.id}`
  const drafts = await draft(run, [plan('Amal', 'A', 'B'), plan('Noor', 'C')])
  expect(drafts).toMatchObject([
    { number: 'PO-000001', supplier_name: 'Amal', status: 'draft', total: '230.00' },
    { number: 'PO-000002', supplier_name: 'Noor', status: 'draft', total: '115.00' },
  ])
  // The answer was lost.
  expect(await draft(run, [plan('Amal', 'A', 'B'), plan('Noor', 'C')])).toEqual(drafts)
  // A colleague had the same plan open, with one item more.
  expect(await draft(`${run}2`, [plan('Amal', 'A', 'B', 'D'), plan('Noor', 'C')])).toMatchObject([
    { supplier_name: 'Amal', items: [{ item_code: 'D' }] },
  ])
  expect((await figures()).items.map(({ code, planned }) => [code, planned]).sort()).toEqual([
    ['A', true],
    ['B', true],
    ['C', true],
  ])

  // Given up, a draft holds nothing back; another company's never did.
  await owner.query('select cancel_purchase_order($1)', [drafts[1].id])
  expect(await draft(`${run}3`, [plan('Noor', 'C')])).toHaveLength(1)
  const other = await newOwner(db)
  expect(await draft(`${run}4`, [plan('Noor', 'C')], other)).toHaveLength(1)
  await expect(draft(run, [plan('Noor', 'D')], other)).rejects.toThrow('not_allowed')
})

test('only whoever approves for the warehouse drafts orders and plans items, and signs with their own name', async () => {
  const staff = (approvals: string[]) =>
    newStaff(db, owner, { permissions: { views: ['scm'], approvals }, staff_id: `keeper-${owner.id}` })
  const [clerk, keeper] = [await staff(['finance']), await staff(['warehouse'])]
  await owner.query("insert into employees (id, name) values ($1, 'Huda')", [`keeper-${owner.id}`])
  const save = (user: User, changes: object = {}) =>
    user.query('select * from save_supply_params($1)', [
      { item_code: 'A', lead_time_days: 0, safety_days: 2, min_order_qty: 0.5, updated_by: 'admin', ...changes },
    ])

  await expect(draft('run', [plan('Amal', 'A')], clerk)).rejects.toThrow('not_allowed')
  await expect(save(clerk)).rejects.toThrow('not_allowed')
  await expect(keeper.query("insert into supply_params (item_code) values ('A')")).rejects.toThrow('permission denied')
  for (const wrong of [{ lead_time_days: 366 }, { safety_days: -1 }, { min_order_qty: 0 }]) {
    await expect(save(keeper, wrong)).rejects.toThrow('check constraint')
  }

  const [first] = await save(keeper, { supplier_name: ' ' })
  expect(first).toMatchObject({ lead_time_days: 0, supplier_name: null, updated_by: 'Huda' })
  expect(await save(keeper, { supplier_name: ' Amal ' })).toEqual([{ ...first, supplier_name: 'Amal' }])
  await save(keeper, { edition: 'hers' })
  await expect(save(keeper, { edition: 'his' })).rejects.toThrow('changed_meanwhile')
  await save(await newOwner(db), { safety_days: 9 })
  expect(await owner.query('select safety_days from supply_params')).toEqual([{ safety_days: 2 }])
})
