import { expect, test } from 'vitest'
import { dateDiffDays, reorderSuggestions, unitCostOf, warehouseQtyMap } from './supplyRules'

test.each([
  ['its purchase price first, also one of nothing', { purchase_price: 0, cost: 5, manufacturing_cost: 6 }, 0],
  ['its cost where the price is empty', { purchase_price: '', cost: '5.5', manufacturing_cost: 6 }, 5.5],
  ['what making it costs', { purchase_price: null, manufacturing_cost: 6, cost_price: 4 }, 6],
  ['what was paid, for one that is not made here', { manufacturing_cost: 0, cost_price: 4 }, 4],
  ['nothing that is no number', { cost: 'x' }, 0],
  ['nothing that nobody knows', {}, 0],
])('an item costs %s', (_, item, cost) => {
  expect(unitCostOf(item)).toBe(cost)
})

test('stock lies where the map says, and otherwise in the default warehouse', () => {
  expect(warehouseQtyMap({ qty: 9, stock_by_warehouse: { Jeddah: 2, Riyadh: -1 } }, 'Main')).toEqual({
    Jeddah: 2,
    Riyadh: -1,
  })
  expect(warehouseQtyMap({ qty: 9, stock_by_warehouse: {} }, 'Main')).toEqual({ Main: 9 })
  expect(warehouseQtyMap({ qty: null, stock_by_warehouse: null }, 'Main')).toEqual({ Main: 0 })
})

test('what ran low is ordered up to twice its minimum, the shortest first', () => {
  const items = [
    { id: 'at no minimum', qty: 0, min_stock: 0 },
    { id: 'at the usual minimum', qty: 3, min_stock: null },
    { id: 'enough', qty: 4, min_stock: null },
    { id: 'owed', qty: -2, min_stock: 5 },
  ]
  expect(
    reorderSuggestions(items).map(({ item, qty, min, shortfall, suggested }) => [
      item.id,
      qty,
      min,
      shortfall,
      suggested,
    ]),
  ).toEqual([
    ['owed', -2, 5, 7, 12],
    ['at no minimum', 0, 0, 0, 1],
    ['at the usual minimum', 3, 3, 0, 3],
  ])
})

test('days are counted by the calendar, whatever the hour', () => {
  expect(dateDiffDays('2026-02-27T23:59:00Z', '2026-03-02')).toBe(3)
  expect(dateDiffDays('2026-03-02', '2026-02-27')).toBe(-3)
})
