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

test('an invoice of many items never fails because a count of some of them is approved', async () => {
  const owner = await newOwner(db)
  await owner.query(
    `insert into inventory (id, code, name, qty, stock_by_warehouse)
     select $1 || n, 'I' || n, 'Item ' || n, 200, '{"A": 100, "B": 100}' from generate_series(10, 69) as n`,
    [owner.id],
  )
  const items = Array.from({ length: 60 }, (_, n) => ({ id: `${n}`, item_code: `I${n + 10}`, qty: 1, unit_price: 1 }))
  const counts = items.slice(40).map((_, n) => ({ item_id: `${owner.id}${n + 50}`, known: null, counted_qty: 150 }))
  for (let round = 0; round < 6; round++) {
    const id = `${owner.id} ${round}`
    const invoice = { customer_name: 'Hind', date: '2026-01-01', payment_method: 'cash', items }
    await owner.query('select make_stocktake($1)', [{ id, warehouse: null, date: '2026-01-01' }])
    await owner.query("select count_stock($1, $2, 'Sara')", [id, counts])
    await Promise.all([
      owner.query('select post_invoice($1)', [{ ...invoice, id: `${id} first` }]),
      owner.query("select approve_stocktake($1, 'Omar')", [id]),
      owner.query('select post_invoice($1)', [{ ...invoice, id: `${id} second` }]),
    ])
  }
  expect(await owner.query('select distinct qty::int from inventory order by qty')).toEqual([
    { qty: 148 },
    { qty: 188 },
  ])
})

test('a count of goods that never came is approved while colleagues enter bills of their order', async () => {
  const owner = await newOwner(db)
  await owner.query("insert into inventory (id, code, name, warehouse) values ($1, 'A', 'Steel', 'Shop')", [owner.id])
  for (let round = 1; round <= 20; round++) {
    const id = `${owner.id} ${round}`
    const sheet = `${id} count`
    const order = { id, supplier_name: 'Hind', date: '2026-12-31', payment_method: 'credit' }
    const items = (qty: number, unit_price: number) => [
      { id: '1', item_code: 'A', description: 'Steel', qty, unit_price },
    ]
    const [{ number: po_number }] = await owner.query('select number from save_purchase_order($1)', [
      { ...order, items: items(40, 10) },
    ])
    for (const from of ['draft', 'awaiting_approval', 'dispatched']) {
      await owner.query('select advance_purchase_order($1, $2)', [id, from])
    }
    const bill = (qty: number, price: number) =>
      owner.query('select post_purchase($1)', [
        { ...order, id: `${id} at ${price}`, po_number, items: items(qty, price) },
      ])
    await bill(30, 11)
    await owner.query('select make_stocktake($1)', [{ id: sheet, warehouse: 'Shop', date: '2026-12-31' }])
    await owner.query("select count_stock($1, $2, 'Sara')", [
      sheet,
      [{ item_id: owner.id, known: null, counted_qty: 35 * round }],
    ])
    await Promise.all([owner.query("select approve_stocktake($1, 'Omar')", [sheet]), bill(3, 12), bill(2, 13)])
    expect(await owner.query('select qty::int from inventory')).toEqual([{ qty: 35 * round }])
  }
})

test.each([null, 'Shop'])(
  'goods that somebody counts while a colleague confirms their receipt are there once: %s',
  async warehouse => {
    const owner = await newOwner(db)
    const [id, east, west] = [`${owner.id}-tea`, `${owner.id}-east`, `${owner.id}-west`]
    await owner.query("insert into branches (id, name) values ($1, 'East'), ($2, 'West')", [east, west])
    await owner.query("insert into warehouses (code, name, branch_id) values ('D', 'Depot', $1), ('S', 'Shop', $2)", [
      east,
      west,
    ])
    await owner.query(
      `insert into inventory (id, name, qty, stock_by_warehouse) values ($1, 'Tea', 200, '{"Depot": 40, "Shop": 160}')`,
      [id],
    )
    const transfer = { id: `${id}-way`, item_id: id, from_warehouse: 'Depot', to_warehouse: 'Shop', qty: 40 }
    await owner.query('select transfer_stock($1)', [transfer])
    await owner.query('select make_stocktake($1)', [{ id, warehouse, date: '2026-12-31' }])
    let confirmed: Promise<unknown> | undefined
    await owner.run(async tx => {
      await tx.query("select count_stock($1, $2, 'Sara')", [id, [{ item_id: id, known: null, counted_qty: 200 }]])
      confirmed = owner.query("select end_transfer($1, true, 'Omar')", [transfer.id])
      await Promise.race([confirmed, new Promise(resolve => setTimeout(resolve, 300))])
    })
    await confirmed
    await owner.query("select approve_stocktake($1, 'Omar')", [id])
    expect(await owner.query('select qty::int from inventory')).toEqual([{ qty: 200 }])
  },
)
