import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { SupplierPerformance } from '../../../src/inventory/jsonColumns'
import { newOwner, serverOf, type User } from '../../callers'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

test('suppliers are rated by what they delivered, when, and at which prices', async () => {
  const owner = await newOwner(db)
  const server = serverOf(db, owner)
  const order = (
    supplier: string,
    created: number,
    expected: string | null,
    received: string | null,
    ...rest: unknown[]
  ) =>
    server.query(
      `insert into purchase_orders (tenant_id, number, supplier_name, status, created_at, expected_date, received_date, total,
         items, exchange_rate, total_functional, date, subtotal, vat_total)
       values ($1, gen_random_uuid(), $2, case when $4 = '' then 'draft' else 'received' end, now() + $3 * interval '1 minute',
         $5::date, nullif($4, '')::date, $6, $7, $8, $9, '2026-03-01', 0, 0)`,
      [owner.id, supplier, created, received ?? '', expected, created * 100, ...rest],
    )
  const item = (item_code: string, unit_price: unknown) => ({ item_code, unit_price })
  await owner.query("insert into suppliers (name) values ('Amal'), ('Noor'), ('Nobody')")

  // Written on one day: the order in which they were made tells which price is the later one.
  await order('Amal', 2, '2026-03-10', '2026-03-08', [item('A', '110'), item('', 999), item('FREE', 5)], null, null)
  await order('Amal', 1, '2026-03-10', '2026-03-13', [item('A', 100), item('', 1), item('FREE', 0)], null, null)
  await order('Amal', 3, null, '2026-03-20', [item('ONCE', 7)], null, null)
  await order('Amal', 4, '2026-03-10', null, [], null, null)
  await order('amal', 5, null, null, [], null, null)
  // 10 dollars, then 40 riyals.
  await order('Noor', 1, null, null, [item('A', 10)], 3.75, 375)
  for (const created of [2, 3, 4, 5, 6, 7]) await order('Noor', created, null, null, [item('A', 40)], null, null)

  // Of what was sent to him one order is late, and one has no date. Noor's are drafts.
  await server.query(
    "update purchase_orders set status = 'dispatched' where supplier_name ilike 'amal' and status = 'draft'",
  )

  const rated = async (user: User) =>
    (await user.query<{ rows: SupplierPerformance[] }>('select supplier_performance() as rows'))[0].rows
  expect((await rated(owner)).toSorted((a, b) => a.supplier.localeCompare(b.supplier))).toEqual([
    {
      ...{ supplier: 'Amal', poCount: 5, fulfillmentRate: 75, avgDelay: 0.5, avgPriceVariance: 5 },
      trend: [100, 200, 300, 400, 500],
    },
    {
      ...{ supplier: 'Noor', poCount: 7, fulfillmentRate: null, avgDelay: null, avgPriceVariance: 6.67 },
      trend: [200, 300, 400, 500, 600, 700],
    },
  ])
  expect(await rated(await newOwner(db))).toEqual([])
})
