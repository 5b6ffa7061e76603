import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, type User } from '../../callers'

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
    owner.query<{ id: string }>("select unnest(post_depreciation($1, '2026-02', 'Depreciation')) as id", [
      at % 2 ? ASSETS : ASSETS.toReversed(),
    ]),
  )
  const sales = [10, 20, 30].map(price => owner.query("select dispose_asset('asset 7', $1, 'cash')", [price]))
  const [sold, posted] = await Promise.all([Promise.allSettled(sales), Promise.all(posts)])
  // Whoever sells one posts it before, if nobody has.
  expect(posted.flat().filter(({ id }) => id !== 'asset 7')).toHaveLength(29)
  expect(sold.filter(({ status }) => status === 'fulfilled')).toHaveLength(1)

  const [counts] = await owner.query(
    `select (select count(*)::int from depreciation_runs where asset_id <> 'asset 7') as runs, (
       select sum(credit - debit)::float from journal_lines where account = '1590') as depreciated`,
  )
  expect(counts).toEqual({ runs: 58, depreciated: 5800 })
})

test('assets that are entered while the accounts are opened stand in them once, and no account is opened twice', async () => {
  const company = await newOwner(db)
  const open = (day: string) =>
    company.query('select post_opening_balances($1, $2)', [day, [{ account: '1500', debit: 1000 }]])
  const buy = (n: number) =>
    company.query("insert into fixed_assets (id, name, acquisition_date, cost) values ($1, 'Van', '2020-05-01', 50)", [
      `opened ${n}`,
    ])
  const days = ['2026-01-01', '2026-01-02', '2026-01-03']
  const work = Array.from({ length: 20 }, (_, n) => [buy(n), ...(n % 7 === 3 ? [open(days[(n - 3) / 7])] : [])]).flat()
  const failed = (await Promise.allSettled(work)).filter(({ status }) => status === 'rejected')
  expect(failed.map(one => String(Reflect.get(one, 'reason').message))).toEqual(['opening_exists', 'opening_exists'])
  expect(
    await company.query(`select sum(debit - credit)::float as assets, (
       select count(distinct opened_on)::int from fixed_assets) as openings
     from journal_lines where account = '1500'`),
  ).toEqual([{ assets: 1000, openings: 1 }])
})

test('assets from stock that are entered while its valuation is taken back cost what was purchased', async () => {
  const company = await newOwner(db)
  const items = [{ id: 'l', item_code: '', description: 'Desk', qty: 40, unit_price: 100, tax_rate: 0 }]
  const date = new Date().toISOString().slice(0, 10)
  await company.query('select post_purchase($1)', [
    { id: 'desks', date, supplier_name: 'Noor', payment_method: 'credit', items },
  ])
  const value = () => company.query('select post_inventory_valuation(app.riyadh_day())')
  const keep = () =>
    company.query(`insert into fixed_assets (name, acquisition_date, payment_method, item_id, item_qty)
      select 'Desk', app.riyadh_day(), 'stock', id, 1 from inventory`)
  for (let round = 0; round < 5; round++) {
    await value()
    const takeBack = company.query(`select reverse_journal_entry(id, id || ' back', entry_date, '')
      from journal_entries as entry where source = 'inventory_valuation' and not exists (
        select from journal_entries as back where back.reversal_of = entry.id)`)
    await Promise.all([keep(), takeBack, keep(), keep()])
    expect(
      await company.query("select sum(debit - credit)::int as lying from journal_lines where account = '1200'"),
    ).toEqual([{ lying: 0 }])
  }
})
