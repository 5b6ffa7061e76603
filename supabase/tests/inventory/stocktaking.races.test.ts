import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('sheets that are counted and approved by many at the same moment correct the stock once', async () => {
  const owner = await newOwner(db)
  const id = (n: number) => `${owner.id}${n}`
  const items = Array.from({ length: 40 }, (_, n) => n)
  await owner.query(
    `insert into inventory (id, name, qty, stock_by_warehouse)
     select $1 || n, 'Item ' || n, 20, '{"A": 10, "B": 10}' from generate_series(0, 39) as n`,
    [owner.id],
  )
  const sheets = ['A', 'B', null].map((warehouse, n) => ({ id: id(n), warehouse, date: '2026-12-31' }))
  for (const sheet of sheets) await owner.query('select make_stocktake($1)', [sheet])

  // Each counts some of the items, in an order of their own.
  const counts = sheets.flatMap(({ id: sheet, warehouse }) =>
    items.flatMap(n => {
      const some = [n, (n * 7 + 3) % 40].map(n => ({ item_id: id(n), known: null, counted_qty: warehouse ? 9 : 18 }))
      return [some, some.toReversed()].map(sent => owner.query('select count_stock($1, $2, $3)', [sheet, sent, 'Sara']))
    }),
  )
  await Promise.all(counts)

  await Promise.all(
    [...sheets, ...sheets, ...sheets].map(({ id }) => owner.query("select approve_stocktake($1, 'Omar')", [id])),
  )
  // One piece was missing in each warehouse, whichever sheet told it first.
  expect(await owner.query('select distinct qty::int from inventory')).toEqual([{ qty: 18 }])
})
