import { expect, test } from 'vitest'
import { minStockOf, stockByWarehouse } from './stock'
import { MAIN_WAREHOUSE } from './text/storedNames'

test.each([
  [{ min_stock: 0 }, 0],
  [{ min_stock: null }, 3],
  [{ min_stock: '' }, 3],
  [{}, 3],
])('%j runs low at %i', (item, level) => {
  expect(minStockOf(item)).toBe(level)
})

test.each([
  ['an item that never moved', { qty: 5, warehouse: '', stock_by_warehouse: {} }, { [MAIN_WAREHOUSE]: 5 }],
  ['one with a home', { qty: 5, warehouse: 'Jeddah', stock_by_warehouse: null }, { Jeddah: 5 }],
  [
    'one kept by warehouse, whatever its total says',
    { qty: 5, warehouse: 'Jeddah', stock_by_warehouse: { Riyadh: 2 } },
    { Riyadh: 2 },
  ],
])('where the stock lies of %s', (_, item, places) => {
  expect(stockByWarehouse(item)).toEqual(places)
})
