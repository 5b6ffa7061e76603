import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { EcomMarketingSummary } from '../../../src/ecommerce/jsonColumns'
import { newOwner, newStaff, type User } from '../../callers'
import { openShelf } from './onlineOrders'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

const summaryFor = async (by: User, store: string | null, from = '2026-03-09', to = '2026-03-10') => {
  const sql = 'select ecom_marketing_summary($1, $2, $3) as summary'
  return (await by.query<{ summary: EcomMarketingSummary }>(sql, [store, from, to]))[0].summary
}

test('visits count by the days of Riyadh, for one store or all, and for nobody else', async () => {
  const [owner, stranger] = [await newOwner(db), await newOwner(db)]
  const [shop, other] = [await openShelf(db, owner), await openShelf(db, owner)]
  await owner.query("insert into inventory (code, name, qty) values ('RING', 'Ring', 3)")
  const visits = [
    // Midnight in Riyadh is nine in the evening in London.
    [shop, '2026-03-08T20:59:00Z', 'a', '1', 'pageview', null],
    [shop, '2026-03-08T21:00:00Z', 'a', '1', 'pageview', null],
    [shop, '2026-03-09T20:58:00Z', 'a', '2', 'product_view', 'RING'],
    [shop, '2026-03-09T21:01:00Z', 'a', '2', 'purchase', 'RING'],
    [other, '2026-03-10T10:00:00Z', 'b', '3', 'product_view', '=1+1'],
    [other, '2026-03-10T21:00:00Z', 'c', '4', 'pageview', null],
  ] as const
  for (const [{ store_id }, at, visitor, session, event, ref] of visits) {
    await db.query(
      `insert into ecom_track_events (tenant_id, store_id, created_at, visitor_id, session_id, event, product_ref)
       values ($1, $2, $3, $4, $5, $6, $7)`,
      [owner.id, store_id, at, visitor, session, event, ref],
    )
  }
  await shop.receive({}, { created_at: '2026-03-10T09:00:00Z', declared_total: 100.5 })
  await shop.receive({}, { created_at: '2026-03-10T09:00:00Z', declared_total: 40, currency: 'USD' })

  const all = await summaryFor(owner, null)
  expect(all).toMatchObject({
    totals: { visitors: 2, sessions: 3, pageviews: 1, product_views: 2, purchases: 1 },
    daily: [
      { day: '2026-03-09', visitors: 1, sessions: 2 },
      { day: '2026-03-10', visitors: 2, sessions: 2 },
    ],
    orders: [
      { currency: 'SAR', orders: 1, total: 100.5 },
      { currency: 'USD', orders: 1, total: 40 },
    ],
    orders_daily: [{ orders: 0 }, { orders: 2 }],
    top_products: [
      { ref: '=1+1', stock: null },
      { ref: 'RING', views: 1, purchases: 1, stock: 3 },
    ],
  })
  expect((await summaryFor(owner, other.store_id)).totals).toMatchObject({ visitors: 1, sessions: 1 })
  expect((await summaryFor(stranger, shop.store_id)).totals).toMatchObject({ visitors: 0, sessions: 0 })
  expect(await summaryFor(owner, null, '2000-01-01')).toEqual({ ok: false, error: 'bad_request' })
  const clerk = await newStaff(db, owner, { permissions: { views: ['pos'] } })
  await expect(summaryFor(clerk, null)).rejects.toMatchObject({ code: '42501' })
})
