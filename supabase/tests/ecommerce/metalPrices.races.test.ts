import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { metalPricesFromSpot } from '../../../src/ecommerce/metalPrices'
import { newOwner, newStaff, type User } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('at the same moment nobody approves for both sides, and the market asks once', async () => {
  const owner = await newOwner(db)
  const permissions = { views: ['ecom'], approvals: ['finance'] }
  const [sara, omar] = [await newStaff(db, owner, { permissions }), await newStaff(db, owner, { permissions })]
  await owner.query("insert into ecom_stores (name, slug, kind) values ('Gold', 'gold', 'jewelry')")
  await owner.query("select ecom_set_metal_prices('gold', '{}', 'spot', 2000, 0, 'World price')")
  const [{ id }] = await owner.query<{ id: string }>('select id from ecom_price_requests')
  const approve = async (by: User, side: string, request = id) => {
    const sql = 'select ecom_approve_price($1, $2) as answer'
    return (await by.query<{ answer: { ok: boolean; applied?: boolean } }>(sql, [request, side]))[0].answer
  }
  // Each presses twice for either side, and is told twice of the one that was first.
  const press = async (by: User) => {
    const [accounts, ecom, ...again] = await Promise.all(
      ['accounts', 'ecom', 'accounts', 'ecom'].map(side => approve(by, side)),
    )
    expect([accounts.ok, ecom.ok]).toEqual(again.map(({ ok }) => ok))
    return [accounts, ecom].filter(({ ok }) => ok)
  }
  expect(await press(sara)).toEqual([{ ok: true, applied: false }])
  expect(await press(omar)).toEqual([{ ok: true, applied: true }])
  expect(await owner.query('select purity from ecom_metal_prices')).toHaveLength(4)

  // Of several that get their second approval at once the newest holds, whoever is last.
  for (let round = 0; round < 5; round++) {
    const requests: string[] = []
    for (const ounce of [2010, 2020, 2030, 2040]) {
      await owner.query("select ecom_set_metal_prices('gold', '{}', 'spot', $1, 0, 'World price')", [ounce])
      const latest = 'select id from ecom_price_requests order by created_at desc limit 1'
      requests.push((await owner.query<{ id: string }>(latest))[0].id)
    }
    const all = (by: User, side: string) => Promise.all(requests.map(request => approve(by, side, request)))
    await all(sara, 'accounts')
    expect((await all(omar, 'ecom')).at(-1)).toEqual({ ok: true, applied: true })
    expect(await owner.query('select price_per_gram::float from ecom_metal_current where purity = 24')).toEqual([
      { price_per_gram: metalPricesFromSpot('gold', 2040)?.[24] },
    ])
  }

  await owner.query('insert into ecom_metal_settings (feed_enabled) values (true)')
  await db.query("insert into ecom_market_latest values ('XAU_USD', 2800, now())")
  await Promise.all(Array.from({ length: 8 }, () => owner.query('select ecom_follow_market()')))
  expect(await owner.query("select id from ecom_price_requests where source = 'feed'")).toHaveLength(1)
})
