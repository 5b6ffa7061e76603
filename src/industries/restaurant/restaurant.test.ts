import { expect, test } from 'vitest'
import type { RestMenuItem } from '../../foundation/backend/schema'
import { foodCostPct, recipeCost, validateMenuItem } from './menu'
import { changedDishes, dishTotal, restaurantOrderTotals, setOrderLineQty } from './orderLines'

const tea = { id: 'tea', name: 'Tea', price: 5 }
const cola = { id: 'cola', name: 'Cola', price: 0.7 }

test('a dish keeps the price it was ordered at, until it is taken off', () => {
  const one = setOrderLineQty([], tea, 1)
  const two = setOrderLineQty(setOrderLineQty(one, cola, 1), { ...tea, price: 9 }, 2)
  expect(two).toEqual([
    { menu_id: 'tea', name: 'Tea', price: 5, qty: 2 },
    { menu_id: 'cola', name: 'Cola', price: 0.7, qty: 1 },
  ])
  expect(setOrderLineQty(two, tea, 0)).toEqual([two[1]])
  expect(setOrderLineQty(setOrderLineQty(two, tea, 0), { ...tea, price: 9 }, 1)[1].price).toBe(9)
  expect(changedDishes(one, setOrderLineQty(two, tea, 0))).toEqual([
    { menu_id: 'tea', qty: -1 },
    { menu_id: 'cola', qty: 1 },
  ])
  expect(changedDishes(two, two)).toEqual([])
})

test.each([
  ['ten at 1.00', 0.8696, 10, { subtotal: 8.7, vat: 1.3, total: 10 }],
  ['two at 15.00, typed with two decimals', 13.04, 2, { subtotal: 26.08, vat: 3.92, total: 30 }],
])('guests pay the price that they read: %s', (_, price, qty, totals) => {
  const line = { menu_id: 'a', name: 'Bread', price, qty }
  expect(restaurantOrderTotals([line])).toEqual(totals)
  expect(dishTotal(line)).toBe(totals.total)
})

test('a serving costs what its ingredients do, and nothing is divided by a price of 0', () => {
  const costOf = (code: string) => ({ MEAT: 3.456 })[code] ?? 0
  expect(
    recipeCost(
      [
        { code: 'MEAT', qty: 1 },
        { code: 'GONE', qty: '2' },
      ],
      costOf,
    ),
  ).toBe(3.46)
  expect([foodCostPct(12, 3.46), foodCostPct(0, 3)]).toEqual([28.8, 0])
})

const menu = [tea, cola] as RestMenuItem[]
test.each([
  [null, { name: 'Coffee', price: '0', recipe: [{ code: '', qty: '' }] }, undefined],
  [null, { name: ' tea ', price: 1 }, 'tea'],
  ['bad_price', { name: 'Coffee', price: '' }, undefined],
  ['duplicate', { name: ' TEA ', price: 1 }, undefined],
  ['bad_recipe', { name: 'Coffee', price: 1, recipe: [{ code: 'BEAN', qty: 0 }] }, undefined],
  [
    'duplicate_ingredient',
    {
      name: 'Coffee',
      price: 1,
      recipe: [
        { code: 'BEAN', qty: 1 },
        { code: 'BEAN', qty: 2 },
      ],
    },
    undefined,
  ],
])('a dish is checked: %s', (fault, entered, id) => {
  expect(validateMenuItem(entered, menu, id)).toBe(fault)
})
