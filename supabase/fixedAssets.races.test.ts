import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../backend/realPostgres'
import { newOwner, type User } from './callers'

let db: Awaited<ReturnType<typeof realPostgres>>
let owner: User
beforeAll(async () => {
  db = await realPostgres()
  owner = await newOwner(db)
  await owner.query(
    `insert into fixed_assets (id, name, acquisition_date, cost)
     select 'asset ' || n, 'Van', '2026-01-01', 6000 from generate_series(1, 30) as n`,
  )
})
afterAll(() => db.close())

const ASSETS = Array.from({ length: 30 }, (_, at) => `asset ${at + 1}`)

test('of many who post a month, or sell an asset meanwhile, each asset is posted by one', async () => {
  const posts = Array.from({ length: 10 }, (_, at) =>
    owner.query("select unnest(post_depreciation($1, '2026-02', 'Depreciation'))", [
      at % 2 ? ASSETS : ASSETS.toReversed(),
    ]),
  )
  const sales = [10, 20, 30].map(price => owner.query("select dispose_asset('asset 7', $1, 'cash')", [price]))
  const [sold, posted] = await Promise.all([Promise.allSettled(sales), Promise.all(posts)])
  expect(posted.flat()).toHaveLength(30)
  expect(sold.filter(({ status }) => status === 'fulfilled')).toHaveLength(1)

  const [counts] = await owner.query(
    `select (select count(*)::int from expenses) as expenses, (
       select sum(credit - debit)::float from journal_lines where account = '1590') as depreciated`,
  )
  expect(counts).toEqual({ expenses: 30, depreciated: 2900 })
})
