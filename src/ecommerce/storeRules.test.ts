/*
 * Pins the figures and cut-offs of the store calculations: metal prices per gram, age labels of
 * prices and rates, currency conversion, funnel percentages and slugs. Each case calls a plain
 * function with fixed input, and where age matters the current time is passed in, so results do
 * not depend on the clock. Input that cannot give a figure is expected to give null, or to count
 * as zero in sums.
 */
import { expect, test } from 'vitest'
import { crossRate, rateAge, rateText } from './exchangeRates'
import { gramPriceFromOunce, metalPricesFromSpot, priceFreshness } from './metalPrices'
import { funnelSteps, slugify, sumBy } from './storeFigures'

test('a gram costs by its purity and what is charged above it', () => {
  // 2000 an ounce / 31.1035 grams * 3.75 = 241.1304 for 24 karat, and 22 karat is 22/24 of that,
  // 221.0362. A 2 percent charge on top makes 245.953.
  expect(metalPricesFromSpot('gold', 2000)).toEqual({ 24: 241.1304, 22: 221.0362, 21: 210.9891, 18: 180.8478 })
  expect(metalPricesFromSpot('gold', '2000', 3.75, 2)?.[24]).toBe(245.953)
  expect(metalPricesFromSpot('silver', 31.1035, 1)).toEqual({ 999: 0.999, 925: 0.925, 900: 0.9, 800: 0.8 })
  expect(gramPriceFromOunce(2000)).toBe(241.1304)
  // 'toString' is here because a plain object inherits that name, so a careless lookup would take
  // it for a metal.
  for (const nothing of [
    metalPricesFromSpot('copper', 2000),
    metalPricesFromSpot('toString', 2000),
    metalPricesFromSpot('gold', 0),
    metalPricesFromSpot('gold', 2000, 0),
    gramPriceFromOunce('', 3.75),
  ]) {
    expect(nothing).toBeNull()
  }
})

test.each([
  ['2026-05-04', 'fresh'],
  ['2026-05-03T23:00:00Z', 'fresh'],
  ['2026-05-02', 'stale'],
  ['2026-05-01', 'old'],
  ['soon', 'old'],
  ['', null],
])('prices of %s are %s on the morning of the third', (date, freshness) => {
  // 22:00 UTC on the second is 01:00 on the third, three hours ahead, so a price of the second
  // already counts as yesterday's.
  expect(priceFreshness(date, new Date('2026-05-02T22:00:00Z'))).toBe(freshness)
})

test.each([
  [14.9, 'fresh'],
  [15, 'ok'],
  [179, 'ok'],
  [180, 'stale'],
])('rates of %d minutes ago are %s', (minutes, age) => {
  const now = Date.parse('2026-05-03T12:00:00Z')
  // The limits belong to the older label: exactly 15 minutes is 'ok' and exactly 180 is 'stale'.
  expect(rateAge(new Date(now - minutes * 60_000).toISOString(), now)).toBe(age)
})

test('currencies are worth what they are in dollars', () => {
  const rates = { USD_SAR: 3.75, USD_EUR: '0.9', USD_GBP: 0 }
  // Both rates are per dollar, so a euro is 3.75 / 0.9 = 4.1667 riyals. A zero or absent rate
  // gives null, not infinity.
  expect(crossRate(rates, 'EUR', 'SAR')).toBeCloseTo(4.1667, 4)
  expect(crossRate({}, 'USD', 'USD')).toBe(1)
  expect([crossRate(rates, 'GBP', 'SAR'), crossRate(rates, 'SAR', 'JPY')]).toEqual([null, null])
  expect([3.75 / 0.9, 3.75 / 89_500].map(rateText)).toEqual(['4.1667', '0.000042'])
})

test('a funnel tells how many got to each step', () => {
  // Absent steps count as 0. The third is 0 of 400, thus 0 percent, but the fourth has a previous
  // step of 0 and gets null instead of a division by zero.
  expect(funnelSteps({ visitors: 1000, product_views: '400' }).map(({ ofPrev, ofFirst }) => [ofPrev, ofFirst])).toEqual(
    [
      ...[
        [null, null],
        [40, 40],
        [0, 0],
        [null, 0],
      ],
      [null, 0],
    ],
  )
  expect(sumBy([{ n: 1 }, { n: '2.5' }, { n: 'x' }], ({ n }) => n)).toBe(3.5)
})

test.each([
  [' Noor & Sons Trading ', 'noor-sons-trading'],
  ['متجر نور', ''],
  ['x'.repeat(50), 'x'.repeat(40)],
])('the address of "%s" is "%s"', (name, slug) => {
  // A name without Latin letters or digits leaves an empty slug, and a long one is cut at 40
  // characters.
  expect(slugify(name)).toBe(slug)
})
