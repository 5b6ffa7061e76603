import { expect, test } from 'vitest'
import { SAR } from '../text/numbers'
import { formatNegativeMoney } from './chartSettings'

test('a deduction reads as negative, whichever sign it was stored with', () => {
  expect(formatNegativeMoney(1200)).toBe(SAR(-1200))
  expect(formatNegativeMoney(-1200)).toBe(SAR(-1200))
  expect(formatNegativeMoney('')).toBe(SAR(0))
})
