/*
 * Checks which price list applies to a customer on a date, which price it gives for an item, and
 * what is kept of its items on saving. Reading and saving treat an empty price differently: when
 * read it is no price, so the item's own holds, but when saved it becomes 0.
 */
import { expect, test } from 'vitest'
import { activePriceList, normalizePriceItems, priceListPrice } from './priceLists'

/**
 * The last day carries a time on purpose: days are compared by their first ten characters, so
 * 2026-03-31 still counts.
 */
const list = { id: 'p', valid_from: '2026-03-01', valid_to: '2026-03-31T00:00:00Z' }
const customer = { price_list_id: 'p' }

test.each([
  ['before its first day', list, '2026-02-28', null],
  ['on its first day', list, '2026-03-01', 'p'],
  ['on its last day', list, '2026-03-31', 'p'],
  ['after its last day', list, '2026-04-01', null],
  ['switched off', { ...list, active: false }, '2026-03-10', null],
  ['without dates', { id: 'p', active: null }, '2000-01-01', 'p'],
  ['of somebody else', { id: 'q' }, '2026-03-10', null],
])('a price list %s', (_, given, date, id) => {
  expect(activePriceList(customer, [given], date)?.id ?? null).toBe(id)
})

// The numeric code 100 is found by the text '100', because both sides are compared as text.
test('an item without a usable price keeps its own', () => {
  const items = [
    { code: 100, price: '7.5' },
    { code: 'free', price: 0 },
    { code: 'empty', price: '' },
    { code: 'none', price: null },
    { code: 'wrong', price: -1 },
  ]
  const prices = ['100', 'free', 'empty', 'none', 'wrong', 'other'].map(code =>
    priceListPrice({ id: 'p', items }, code),
  )
  expect(prices).toEqual([7.5, 0, null, null, null, null])
  expect(priceListPrice(null, '100')).toBeNull()
})

// The first of two equal codes wins after trimming, so A1 keeps 12.35 and not 9. A price that is
// no number drops its item.
test('a price list is saved with each code once', () => {
  const items = [
    { code: ' A1 ', name: ' Tea ', price: 12.345 },
    { code: 'A1', price: 9 },
    { code: '', price: 1 },
    { code: 'B', price: 'x' },
    { code: 'C', price: '2' },
    { code: 'D', price: '' },
  ]
  expect(normalizePriceItems(items)).toEqual([
    { code: 'A1', name: 'Tea', price: 12.35 },
    { code: 'C', name: '', price: 2 },
    { code: 'D', name: '', price: 0 },
  ])
})
