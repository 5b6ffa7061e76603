import { expect, test } from 'vitest'
import { netOfVat, splitVatInclusive } from './vatInclusive'

test.each([
  ['a round price', 115, {}, { net: 100, vat: 15, total: 115, rate: 15 }],
  ['parts that add up again', 100, {}, { net: 86.96, vat: 13.04, total: 100, rate: 15 }],
  ['no VAT', '80.5', { vat_percent: 0 }, { net: 80.5, vat: 0, total: 80.5, rate: 0 }],
  ['no rate', 80, { vat_percent: null }, { net: 80, vat: 0, total: 80, rate: 0 }],
  ['no amount', 'x', {}, { net: 0, vat: 0, total: 0, rate: 15 }],
])('%s', (_, gross, options, parts) => {
  expect(splitVatInclusive(gross, options)).toEqual(parts)
  expect(netOfVat(gross, parts.rate)).toBe(parts.net)
})
