import { expect, test } from 'vitest'
import { linePriceBreakdown } from './linePrice'

test.each([
  ['three at ten', [10, 15, 3, 0], [10, 1.5, 11.5, 30, 4.5, 34.5]],
  ['a discount on the line', [10, 15, 2, 2], [10, 1.5, 11.5, 18, 2.7, 20.7]],
  ['a discount above the price', [10, 15, 2, 25], [10, 1.5, 11.5, 0, 0, 0]],
  ['no quantity yet', [10, 15, 0, 0], [10, 1.5, 11.5, 10, 1.5, 11.5]],
  ['a zero rate', [10, 0], [10, 0, 10, 10, 0, 10]],
  ['no rate and no number', ['x'], [0, 0, 0, 0, 0, 0]],
  // In binary fractions 1.005 × 100 and 10.5 × 1.45 × 100 fall short of their half.
  ['a half halala', [1.005, 15, 1], [1.01, 0.15, 1.16, 1.01, 0.15, 1.16]],
  ['goods by weight', [10.5, 15, 1.45], [10.5, 1.58, 12.08, 15.23, 2.28, 17.51]],
] as [string, Parameters<typeof linePriceBreakdown>, number[]][])('%s', (_, line, figures) => {
  expect(Object.values(linePriceBreakdown(...line))).toEqual(figures)
})
