import { expect, test } from 'vitest'
import { fxRateOf } from './purchaseRate'

test.each([
  ['USD', 3.75, 3.75],
  ['SAR', 3.75, 1],
  ['USD', 0, 1],
  [null, 3.75, 1],
])('goods bought in %s at %s are received at %d', (currency_code, exchange_rate, rate) => {
  expect(fxRateOf({ currency_code, functional_currency_code: 'SAR', exchange_rate })).toBe(rate)
})
