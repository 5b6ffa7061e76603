import { expect, test } from 'vitest'
import type { InventoryItem } from '../../foundation/backend/schema'
import { abcClasses } from './abcClasses'
import { inventoryInsights } from './inventoryInsights'
import { lowestOf } from './lowestOf'

const item = (changes: Partial<InventoryItem>): InventoryItem => ({
  id: 'milk',
  tenant_id: 'tenant',
  created_at: '2025-01-01T00:00:00Z',
  code: 'SKU-001',
  name: 'Milk',
  qty: 5,
  stock_by_warehouse: null,
  warehouse: 'Riyadh',
  uom: 'Piece',
  sale_price: 6,
  cost_price: 4,
  manufacturing_cost: null,
  margin_type: 'percentage',
  margin_value: null,
  min_stock: null,
  asset_category: null,
  barcode: null,
  purchase_price: null,
  cost: null,
  tracking: null,
  shelf_life_days: null,
  ...changes,
})

const figuresOf = (...items: Partial<InventoryItem>[]) => inventoryInsights({ items: items.map(item) })

test('a company without items has no figures, and nothing is praised', () => {
  const { abc, ...figures } = figuresOf()
  expect(abc.map(({ value }) => value)).toEqual([0, 0, 0])
  expect(Object.values(figures).flat()).toEqual(Array(9).fill(0))
})

test.each([
  ['the value that crosses a border still belongs before it', [5, 50, 15, 30], [2, 1, 1]],
  ['exactly 80 % is reached, whatever binary fractions make of it', [0.09, 0.09, 0.06, 0.03, 0.03], [3, 2, 0]],
  ['a single item', [7], [1, 0, 0]],
  ['nothing of value', [], [0, 0, 0]],
])('classes: %s', (_, values, counts) => {
  expect(abcClasses(values).map(({ count }) => count)).toEqual(counts)
})

test.each<[string, Partial<InventoryItem>, Partial<ReturnType<typeof inventoryInsights>>]>([
  ['ten of at least three are too many', { qty: 10, min_stock: 3 }, { overstock: 1, overstockValue: 40 }],
  ['nine of at least three are not', { qty: 9, min_stock: 3 }, { overstock: 0, overstockValue: 0 }],
  ['without a minimum nothing is too much', { qty: 1000, min_stock: 0 }, { overstock: 0, lowStock: 0 }],
  ['none left and none needed is low and out', { qty: 0, min_stock: 0 }, { lowStock: 1, outOfStock: 1, noCost: 0 }],
  ['sold below zero lowers the value', { qty: -2 }, { outOfStock: 1, stockValue: -8 }],
  ['what was made is worth its making', { cost_price: 0, manufacturing_cost: 1.5 }, { stockValue: 7.5, noCost: 0 }],
  ['in stock without any cost', { cost_price: null }, { stockValue: 0, noCost: 1 }],
])('%s', (_, changes, expected) => {
  expect(figuresOf(changes)).toMatchObject(expected)
})

test('warehouses are valued by what is to be found there, the smallest together', () => {
  const places = { Jeddah: 1, Mecca: 2, Medina: 3, Taif: 4, Abha: 5 }
  const { stockValue, warehouses, byWarehouse } = figuresOf({ qty: 100 }, { qty: 15, stock_by_warehouse: places })
  expect(stockValue).toBe(460)
  expect(warehouses).toBe(6)
  expect(byWarehouse.map(({ name, value }) => [name, value])).toEqual([
    ['Riyadh', 400],
    ['Abha', 20],
    ['Taif', 16],
    ['Medina', 12],
    ['Mecca', 8],
    ['__other', 4],
  ])
})

test('insights come in the order of their weight, and calm is said only when there is none', () => {
  const insights = (...items: Partial<InventoryItem>[]) => figuresOf(...items).insights
  const four = [5, 5, 5, 5].map(qty => ({ qty }))
  expect(insights(...four)).toEqual([{ id: 'steady', tone: 'good', params: {} }])
  expect(insights(...four, { qty: 0 }, { qty: 2 }, { qty: 10 }, { cost_price: 0 })).toEqual([
    { id: 'out', tone: 'risk', params: { n: 1 } },
    { id: 'low', tone: 'warn', params: { n: 1 } },
    { id: 'abc', tone: 'info', params: { a: 5, p: 94, t: 6 } },
    { id: 'over', tone: 'warn', params: { n: 1, v: 40 } },
    { id: 'nocost', tone: 'warn', params: { n: 1 } },
  ])
})

test('the lowest few are found in order, equal ones as they came', () => {
  const rows = ['b3', 'a1', 'c3', 'd2', 'e1', 'f0'].map(name => ({ name, figure: Number(name[1]) }))
  const names = (count: number) => lowestOf(rows, count, ({ figure }) => figure).map(({ name }) => name)
  expect(names(4)).toEqual(['f0', 'a1', 'e1', 'd2'])
  expect(names(9)).toEqual(['f0', 'a1', 'e1', 'd2', 'b3', 'c3'])
})
