import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
  owner = await newOwner(db)
})
afterAll(() => db.close())

const STOCK = { qty: 10, cost_price: 5, warehouse: 'A', stock_by_warehouse: null as Record<string, number> | null }

test.each([
  ['a sale of one item on two lines', STOCK, [{ qty: -2 }, { qty: -3 }], { qty: 5 }],
  ['more sold than there was', STOCK, [{ qty: -12 }], { qty: -2 }],
  ['a receipt with its freight', STOCK, [{ qty: 10, unit_cost: 7.2 }], { qty: 20, cost: 6.1 }],
  [
    'a receipt that ends a shortage',
    { ...STOCK, qty: -5, cost_price: 10 },
    [{ qty: 10, unit_cost: 12 }],
    { qty: 5, cost: 14 },
  ],
  [
    'a cheap receipt that ends a dear shortage',
    { ...STOCK, qty: -5, cost_price: 30 },
    [{ qty: 6, unit_cost: 10 }],
    { qty: 1, cost: 10 },
  ],
  ['a receipt that leaves one', { ...STOCK, qty: -10 }, [{ qty: 10, unit_cost: 7 }], { qty: 0 }],
  ['a transfer of an item never kept by warehouse', STOCK, [{ warehouses: { A: -4, B: 4 } }], { map: { A: 6, B: 4 } }],
  [
    'a transfer of one that is',
    { ...STOCK, stock_by_warehouse: { A: 3, B: 1 } },
    [{ warehouses: { A: -3, B: 3 } }],
    { map: { A: 0, B: 4 } },
  ],
  [
    'a count that found more',
    { ...STOCK, warehouse: '' },
    [{ qty: 2, warehouses: { 'المستودع الرئيسي': 2 } }],
    { qty: 12, map: { 'المستودع الرئيسي': 12 } },
  ],
])('stock after %s', async (_, before, changes, after) => {
  const [{ id }] = await owner.query(
    `insert into inventory (name, qty, cost_price, warehouse, stock_by_warehouse) values ('I', $1, $2, $3, $4) returning id`,
    [before.qty, before.cost_price, before.warehouse, before.stock_by_warehouse],
  )
  const [row] = await owner.query(
    'select qty::float, cost_price::float as cost, stock_by_warehouse as map from inventory_apply($1)',
    [changes.map(change => ({ id, ...change }))],
  )
  expect(row).toEqual({ qty: before.qty, cost: before.cost_price, map: before.stock_by_warehouse, ...after })
})

test.each([{ qty: 'NaN' }, { qty: 1, unit_cost: 'Infinity' }, { qty: 1, unit_cost: -5 }, { warehouses: { A: 'NaN' } }])(
  'stock is never changed by %j',
  async change => {
    const [{ id }] = await owner.query("insert into inventory (name, qty) values ('I', 1) returning id")
    await expect(owner.query('select from inventory_apply($1)', [[{ id, ...change }]])).rejects.toThrow(
      /bad_stock|finite/,
    )
  },
)

test('a correction that is sent again counts once, and another one under its id not at all', async () => {
  const [{ id }] = await owner.query("insert into inventory (name, qty) values ('I', 10) returning id")
  const correct = (qty: number, user = owner) =>
    user.query('select qty::float from inventory_apply($1, false, $2)', [[{ id, qty }], 'correction'])
  expect([await correct(2), await correct(2)]).toEqual([[{ qty: 12 }], [{ qty: 12 }]])
  await expect(correct(3)).rejects.toThrow('saved_before')
  expect(await correct(2, await newOwner(db))).toEqual([])
})

test('the last piece leaves a warehouse once, and a refusal changes nothing', async () => {
  await owner.query(
    `insert into inventory (id, name, qty, warehouse) values ('last', 'L', 1, 'A'), ('other', 'O', 9, 'A')`,
  )
  const move = () =>
    owner.query('select from inventory_apply($1, true)', [
      [
        { id: 'last', warehouses: { A: -1, B: 1 } },
        { id: 'other', qty: -1 },
      ],
    ])
  await move()
  await expect(move()).rejects.toThrow('insufficient_stock')
  expect(await owner.query("select qty::int from inventory where id = 'other'")).toEqual([{ qty: 8 }])

  const neighbour = await newOwner(db)
  expect(await neighbour.query(`select * from inventory_apply('[{"id": "other", "qty": -1}]')`)).toEqual([])
  expect(await owner.query("select qty::int from inventory where id = 'other'")).toEqual([{ qty: 8 }])
})

test('what is typed into a line finds its items as the page does, the one that it names first', async () => {
  const owner = await newOwner(db)
  await owner.query(`insert into inventory (code, name, barcode, created_at) values
    ('A10', 'Green apples', null, now()), ('A1', 'قَهْوَة عربية', '628100001', now() - interval '1 day'),
    ('X7', 'Apple', null, now()), (null, 'إبرة ٤٩ (a.1)', '', now())`)
  const stranger = await newOwner(db)
  await stranger.query("insert into inventory (code, name) values ('A1', 'Apple')")

  const found = async (text: string) =>
    (await owner.query<{ name: string }>('select name from find_items($1)', [text])).map(({ name }) => name)
  const coffee = 'قَهْوَة عربية'
  const needle = 'إبرة ٤٩ (a.1)'
  expect(await found('a1')).toEqual([coffee, 'Green apples'])
  expect(await found(' 628100001 ')).toEqual([coffee])
  expect(await found('قهوه عربيه')).toEqual([coffee])
  expect(await found('ابرة 49')).toEqual([needle])
  expect(await found('a.1')).toEqual([needle])
  expect(await found('x')).toEqual(['Apple'])
  expect(await found('pple gr')).toEqual(['Green apples'])
  expect(await found('pear')).toEqual([])
  expect(await found('apple')).toEqual(['Apple', 'Green apples'])
  expect(await found(' ـ ')).toEqual(await found(''))
  expect(await found('')).toHaveLength(4)

  const coded = await owner.query<{ name: string }>('select name from items_coded($1) order by code', [
    ['a10', 'A1', '628100001', ''],
  ])
  expect(coded.map(({ name }) => name)).toEqual([coffee, 'Green apples'])
})

test('goods are looked for in every warehouse where some lie, in the register or not', async () => {
  const owner = await newOwner(db)
  await owner.query(`insert into inventory (name, warehouse, stock_by_warehouse) values
    ('Cups', 'Port', '{"Main": 7, "Shelf": 0}'), ('Plates', 'Yard', null), ('Forks', '', '{}'), ('Knives', 'Yard', '{}')`)
  const [{ names }] = await owner.query<{ names: string[] }>('select stocked_warehouses() as names')
  expect(names.toSorted()).toEqual(['Main', 'Shelf', 'Yard', 'المستودع الرئيسي'])
})
