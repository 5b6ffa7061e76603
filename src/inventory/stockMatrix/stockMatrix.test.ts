/*
 * Checks `stockMatrix` by small stocks whose sums can be done by hand: where goods are placed,
 * what is left outside the warehouses, and which warehouses sold more than had come. The cases
 * also fix the order of the warehouses and the rounding.
 */
import { expect, test } from 'vitest'
import { stockMatrix } from './stockMatrix'

/**
 * Fills in nulls and a quantity of 0, so that a test names just the values it is about.
 */
const item = (id: string, values: Partial<Parameters<typeof stockMatrix>[0][number]>) => ({
  ...{ id, name: id, code: null, qty: 0, stock_by_warehouse: null, warehouse: null },
  ...{ cost_price: null, manufacturing_cost: null },
  ...values,
})

test('an item without places lies in its own warehouse, or in the main one, which comes first', () => {
  // `home` costs 0 to buy, so its value falls back on the cost of making it: 3 × 7 = 21.
  const { warehouses, rows, totals } = stockMatrix(
    [
      item('far', { qty: 5, stock_by_warehouse: { Tabuk: 4, Abha: 1 }, cost_price: 2.5 }),
      item('home', { qty: 3, cost_price: 0, manufacturing_cost: 7 }),
      item('own', { qty: 2, warehouse: 'Abha' }),
    ],
    'Main',
  )
  // By name Abha would come first; the default warehouse goes before the sorted others.
  expect(warehouses).toEqual(['Main', 'Abha', 'Tabuk'])
  expect(rows.map(({ per, total, value }) => [per, total, value])).toEqual([
    [{ Tabuk: 4, Abha: 1 }, 5, 12.5],
    [{ Main: 3 }, 3, 21],
    [{ Abha: 2 }, 2, 0],
  ])
  // Abha has 1 of `far` and 2 of `own`. The value is 12.5 + 21 + 0.
  expect(totals).toEqual({ per: { Main: 3, Abha: 3, Tabuk: 4 }, unplaced: 0, qty: 10, value: 33.5 })
})

test('goods that were sold without naming their warehouse lie there no more, and what is on its way in none', () => {
  const sold = item('sold', { qty: 20, stock_by_warehouse: { Shop: 100 }, cost_price: 2 })
  // In floating point 0.1 + 0.2 is slightly more than 0.3. Without rounding, a tiny negative rest
  // would count as unplaced.
  const crumbs = item('crumbs', { qty: 0.3, stock_by_warehouse: { Shop: 0.1, Main: 0.2 } })
  // 5 of the 9 lie in the shop and the other 4 are on their way.
  const sent = item('sent', { qty: 9, stock_by_warehouse: { Shop: 5 }, warehouse: 'Shop' })
  const { rows, totals } = stockMatrix([sold, crumbs, sent], 'Main', new Map([['sent', 4]]))
  expect(rows.map(({ unplaced, total, value }) => [unplaced, total, value])).toEqual([
    [0, 20, 40],
    [0, 0.3, 0],
    [4, 9, 0],
  ])
  // The shop has 20 + 0.1 + 5: of the 100 noted for `sold`, only its quantity of 20 is counted.
  expect(totals).toEqual({ per: { Main: 0.2, Shop: 25.1 }, unplaced: 4, qty: 29.3, value: 40 })
})

test('a shop that sold more than had come lacks a transfer, or its receipt', () => {
  // Its places add up to -15 against a quantity of 30, which leaves the 45 on their way.
  const unconfirmed = item('unconfirmed', { qty: 30, stock_by_warehouse: { Main: 15, Port: -30 } })
  const forgotten = item('forgotten', { qty: 12, stock_by_warehouse: { Main: 20, Shop: -8 } })
  // One that was sold before it was received lacks none.
  const early = item('early', { qty: -3, stock_by_warehouse: { Yard: -3 } })
  const { rows, lacking } = stockMatrix([unconfirmed, forgotten, early], 'Main', new Map([['unconfirmed', 45]]))
  expect(rows.map(({ per, unplaced }) => [per, unplaced])).toEqual([
    [{ Main: 15, Port: -30 }, 45],
    [{ Main: 20, Shop: -8 }, 0],
    [{ Yard: -3 }, 0],
  ])
  // Port and Shop are below 0 while their items have more than that in all. Yard's -3 equals the
  // item's whole quantity, so it isn't named.
  expect(lacking).toEqual(['Port', 'Shop'])
})
