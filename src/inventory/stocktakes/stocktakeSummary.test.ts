import { expect, test } from 'vitest'
import { stocktakeSummary } from './stocktakeSummary'

const line = (counted_qty: number | null, system_qty = 10, system_most?: number) => ({
  ...{ item_id: 'a', code: 'A', name: 'Coffee', cost: 2.5 },
  ...{ counted_qty, system_qty, system_most },
})

test.each([
  ['nothing counted', [line(null)], { counted: 0, pending: 1, netValue: 0, accuracy: 0 }],
  [
    'one of four is wrong',
    [line(10), line(0, 0), line(0.3, 0.1 + 0.2), line(8), line(null)],
    { counted: 4, pending: 1, matching: 3, shortage: 1, netValue: -5, accuracy: 75 },
  ],
  [
    'only what lies beyond two figures counts',
    [line(10, 10, 40), line(25, 10, 40), line(44, 10, 40), line(9, 10, 40)],
    { matching: 2, surplusValue: 10, shortageValue: -2.5, netValue: 7.5 },
  ],
])('what a sheet comes to: %s', (_, lines, expected) => {
  expect(stocktakeSummary(lines)).toMatchObject(expected)
})
