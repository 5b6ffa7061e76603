/*
 * Checks how the next code of a series is counted from existing ones, and when a code counts as
 * taken.
 */
import { expect, test } from 'vitest'
import { isDuplicateCode, nextCode } from './recordCodes'

// Here 007 and 12 count despite case, spaces and width, so 013 follows. Width is a minimum: 999
// grows to 1000.
test.each([
  ['none of the series', ['SKU-004', null], 'SKU-RAW-001'],
  ['other codes that look alike', [' sku-raw-007', 'SKU-RAW-12', 'SKU-RAW-X1', 'SKU-RAW-13-B'], 'SKU-RAW-013'],
  ['a full width', ['SKU-RAW-999', 'SKU-RAW-2'], 'SKU-RAW-1000'],
])('the next code after %s', (_, codes, next) => {
  expect(nextCode('SKU-RAW', codes)).toBe(next)
})

test('a prefix is taken literally', () => {
  expect(nextCode('A.B', ['AxB-005', 'A.B-002'])).toBe('A.B-003')
})

test.each([
  [' sku-1 ', ['SKU-1'], true],
  ['SKU-1', ['SKU-11', null], false],
  [' ', ['', null], false],
])('"%s" among %j', (code, codes, taken) => {
  expect(isDuplicateCode(code, codes)).toBe(taken)
})
