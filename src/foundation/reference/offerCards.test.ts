/*
 * Checks how offer cards are spread over rows and how their stored prices, sizes, links and
 * features are read. Bad input has to end in null, a fallback or an empty text rather than an
 * exception.
 */
import { expect, test } from 'vitest'
import { clampWhole, offerFeatureLines, offerLinkUrl, offerRowSizes, priceOrNull, splitOfferRows } from './offerCards'

test.each([
  [0, []],
  [-1, []],
  [3, [3]],
  [4, [2, 2]],
  [5, [3, 2]],
  [7, [3, 2, 2]],
  [8, [3, 3, 2]],
  [9, [3, 3, 3]],
  [10, [3, 3, 2, 2]],
])('%i cards stand in even rows', (count, sizes) => {
  // For 7 cards there are 3 rows, of ceil(7/3) = 3, ceil(6/3) = 2 and ceil(5/3) = 2.
  expect(offerRowSizes(count)).toEqual(sizes)
})

test('every card keeps its place in the rows', () => {
  expect(splitOfferRows(['a', 'b', 'c', 'd', 'e'])).toEqual([
    ['a', 'b', 'c'],
    ['d', 'e'],
  ])
})

test('a stored price or size that is no number does no harm', () => {
  expect(['', null, -5, 'x', 0, '12.345'].map(priceOrNull)).toEqual([null, null, null, null, 0, 12.35])
  // 150.6 rounds to 151 and is raised to the minimum of 200; x takes the fallback.
  expect([150.6, 333.4, 'x'].map(width => clampWhole(width, 200, 480, 300))).toEqual([200, 333, 300])
})

test.each([
  [' HTTPS://shop.example/a ', 'HTTPS://shop.example/a'],
  ['https://shop.example/a b', ''],
  ['javascript:alert(1)//https://', ''],
  [null, ''],
])('a card opens %s as "%s"', (stored, opened) => {
  expect(offerLinkUrl(stored)).toBe(opened)
})

test('features are the lines that say something', () => {
  expect(offerFeatureLines({ features_ar: 'فواتير \r\n\n مخزون', features_en: '' }, 'ar')).toEqual(['فواتير', 'مخزون'])
})
