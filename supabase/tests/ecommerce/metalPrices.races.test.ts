import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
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
  const approve = async (by: User, side: string) => {
    const sql = 'select ecom_approve_price($1, $2) as answer'
    return (await by.query<{ answer: { ok: boolean; applied?: boolean } }>(sql, [id, side]))[0].answer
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

  await owner.query('insert into ecom_metal_settings (feed_enabled) values (true)')
  await db.query("insert into ecom_market_latest values ('XAU_USD', 2800, now())")
  await Promise.all(Array.from({ length: 8 }, () => owner.query('select ecom_follow_market()')))
  expect(await owner.query("select id from ecom_price_requests where source = 'feed'")).toHaveLength(1)
})
