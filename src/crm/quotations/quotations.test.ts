/*
 * Pins down the rules for quotes: how totals round, when a quote lapses, which status may follow
 * which, and which lines are saved. The day is passed in as a fixed string, so the results don't
 * depend on the clock.
 */
import { expect, test } from 'vitest'
import { canMove } from '../../foundation/records/statuses'
import { finishedLines, isQuoteLapsed, newQuoteLine, QUOTE_STATUS_STYLES, quoteTotals } from './quotations'

// In the first case 10.005 becomes 10.01 before it is doubled, so 20.02 and 0.10 make 20.12; 15
// percent of that is 3.018, hence 3.02. In the second, 0.35 × 10.1 is 3.535 and goes up to 3.54.
test.each([
  [
    'each price in whole halalas first',
    [
      { qty: 2, price: 10.005 },
      { qty: 1, price: '0.10' },
    ],
    [20.12, 3.02, 23.14],
  ],
  ['halves of a halala up', [{ qty: 0.35, price: 10.1 }], [3.54, 0.53, 4.07]],
  [
    'blanks are nothing',
    [
      { qty: '', price: 5 },
      { qty: 3, price: '' },
    ],
    [0, 0, 0],
  ],
])('a quote comes to: %s', (_, lines, [subtotal, vat, total]) => {
  expect(quoteTotals(lines)).toEqual({ subtotal, vat, total })
})

// The first case has a full timestamp, which must count by its date alone.
test.each([
  ['on its last day', 'sent', '2026-05-02T00:00:00Z', false],
  ['a day later', 'sent', '2026-05-01', true],
  ['without a last day', 'sent', null, false],
  ['never sent', 'draft', '2026-05-01', false],
] as const)('whether a quote has lapsed: %s', (_, status, valid_until, lapsed) => {
  expect(isQuoteLapsed({ status, valid_until }, '2026-05-02')).toBe(lapsed)
})

test('answers are final, and nothing is answered before it was sent', () => {
  expect(canMove(QUOTE_STATUS_STYLES, 'draft', 'accepted')).toBe(false)
  expect(canMove(QUOTE_STATUS_STYLES, 'sent', 'accepted')).toBe(true)
  expect(canMove(QUOTE_STATUS_STYLES, 'accepted', 'rejected')).toBe(false)
})

test('lines without a description or a quantity are left out', () => {
  const lines = [
    { description: ' Paper ', qty: '2', unit_price: '' },
    { description: ' ', qty: 1, unit_price: 9 },
    { description: 'Pen', qty: 0, unit_price: 9 },
  ].map(line => ({ ...newQuoteLine(), ...line }))
  expect(finishedLines(lines)).toEqual([{ description: 'Paper', qty: 2, price: 0 }])
})
