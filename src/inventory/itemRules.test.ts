import { expect, test } from 'vitest'
import { saleMargin, skuPrefix, suggestedSalePrice } from './itemRules'

test.each([
  ['Raw material', 'SKU-RAW'],
  ['a1', 'SKU-A1'],
  ['x', 'SKU'],
  ['مواد خام', 'SKU'],
])('items of "%s" are numbered as %s', (category, prefix) => {
  expect(skuPrefix(category)).toBe(prefix)
})

test.each<[string, Parameters<typeof suggestedSalePrice>[0], number]>([
  [
    'the cost of making it counts before the purchase price',
    { manufacturing_cost: 10, margin_type: 'percentage' },
    12.5,
  ],
  ['a fixed margin', { manufacturing_cost: 10, margin_type: 'manual' }, 35],
  ['bought, as typed', { cost_price: '8', margin_type: 'percentage' }, 10],
  ['no cost yet', { cost_price: '', margin_type: 'manual' }, 0],
])('suggested price: %s', (_, item, price) => {
  expect(suggestedSalePrice({ cost_price: 8, margin_value: 25, ...item })).toBe(price)
})

test.each([
  [
    { sale_price: '20', cost_price: 10, manufacturing_cost: 5 },
    { amount: 5, percent: 25 },
  ],
  [
    { sale_price: 8, cost_price: 10, manufacturing_cost: '' },
    { amount: -2, percent: -25 },
  ],
  [{ sale_price: 8, cost_price: 0 }, null],
  [{ sale_price: '', cost_price: 10 }, null],
])('what a sale leaves of %j', (item, margin) => {
  expect(saleMargin(item)).toEqual(margin)
})
