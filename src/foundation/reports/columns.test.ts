/*
 * Pins down how cells are written and columns totalled, with group headings, subtotals, excluded
 * rows and values that aren't numbers among the input.
 */
import { expect, test } from 'vitest'
import { type AnyColumn, columnTotals, formatCell } from './columns'

// An amount that rounds to zero loses its minus, a whole number in a `num` column shows no
// decimals, and text that isn't a number stays as it is.
test.each([
  ['money', -0.001, '0.00'],
  ['money', -0.01, '-0.01'],
  ['money', 1234567.5, '1,234,567.50'],
  ['num', 3, '3'],
  ['num', 2.5, '2.50'],
  ['num', '1200', '1,200'],
  ['num', 'abc', 'abc'],
  ['pct', 12.34, '12.3%'],
  ['pct', -0.02, '0.0%'],
  ['money', null, ''],
  ['date', '2026-02-01', '2026-02-01'],
  ['text', 0, '0'],
] as const)('a %s cell of %j shows "%s"', (type, amount, shown) => {
  expect(formatCell({ key: 'amount', label: '', type }, { amount })).toBe(shown)
})

test('totals count records only, and only those that should count', () => {
  type Row = { amount?: unknown; void?: boolean; _group?: string; _subtotal?: Record<string, unknown> }
  const columns: AnyColumn<Row>[] = [
    { key: 'amount', label: '', type: 'money', total: 'sum' },
    { key: 'rows', label: '', total: 'count' },
    { key: 'note', label: '', total: 'SAR' },
    { key: 'plain', label: '' },
  ]
  const rows: Row[] = [
    { _group: 'Riyadh' },
    { amount: 0.1 },
    { amount: 0.2 },
    { amount: 50, void: true },
    { _subtotal: { amount: 0.3 } },
  ]
  // `toEqual` compares exactly, so the sum must come without the binary remainder of 0.1 + 0.2,
  // which is 0.30000000000000004.
  expect(columnTotals(columns, rows, row => !row.void)).toEqual({ amount: 0.3, rows: 2, note: 'SAR' })
})

test('an average leaves empty cells out and counts text as 0', () => {
  const rows = ['', null, 4, 'x'].map(rate => ({ rate }))
  // Two of the four rows count: (4 + 0) / 2 = 2.
  expect(columnTotals([{ key: 'rate', label: '', type: 'num', total: 'avg' }], rows)).toEqual({ rate: 2 })
})
