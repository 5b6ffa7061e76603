import { expect, test } from 'vitest'
import { emptyCart } from '../offlineOutbox/cart'
import { availableQty, canAdd, hoursSince } from './tillItems'

test('a piece that is left of weighed goods can be sold', () => {
  const cheese = { id: 'a', code: 'A', name: 'A', barcode: null, sale_price: 1, asset_category: null }
  const left = availableQty({ ...cheese, tracking: null, qty: 4.1 }, new Map([['A', 3.1]]), emptyCart())
  expect([left, canAdd(left)]).toEqual([1, true])
})

test.each([
  [20, 0],
  [40, 1],
  [100, 2],
  // The clock was put back.
  [-90, 0],
])('products that were stored %i minutes ago are %i hours old', (minutes, hours) => {
  expect(hoursSince('2026-01-01T12:00:00Z', Date.parse('2026-01-01T12:00:00Z') + minutes * 60_000)).toBe(hours)
})
