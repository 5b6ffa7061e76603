import { expect, test } from 'vitest'
import { type AnyColumn, columnTotals, formatCell, type ReportColumn, writtenValue } from './columns'

test.each([
  ['money', -0.001, '0.00'],
  ['money', -0.01, '-0.01'],
  ['money', 1234567.5, '1,234,567.50'],
  ['num', 3, '3'],
  ['num', 2.5, '2.50'],
  ['num', '1200', '1,200'],
  ['num', 'abc', 'abc'],
  ['qty', 1200, '1,200'],
  ['qty', 2.5, '2.5'],
  ['qty', 0.004, '0.004'],
  ['pct', 12.34, '12.3%'],
  ['pct', -0.02, '0.0%'],
  ['money', null, ''],
  ['date', '2026-02-01', '2026-02-01'],
  ['text', 0, '0'],
] as const)('a %s cell of %j shows "%s"', (type, amount, shown) => {
  expect(formatCell({ key: 'amount', label: '', type }, { amount })).toBe(shown)
})

test('paper and files hold a foreign amount with its currency, and one in riyals as a number', () => {
  const total: ReportColumn<{ total: number; code: string | null }> = {
    ...{ key: 'total', label: '', type: 'money' },
    currency: ({ code }) => code,
  }
  const rows = [
    { total: 17.25, code: 'USD' },
    { total: 1500, code: 'SAR' },
    { total: 2, code: null },
  ]
  expect(rows.map(row => writtenValue(total, row))).toEqual(['17.25 USD', 1500, 2])
  expect(rows.map(row => formatCell(total, row))).toEqual(['17.25 USD', '1,500.00', '2.00'])
})

test('a column that is drawn has a written value, or the compiler refuses it', () => {
  const draw = () => 'Paid'
  // @ts-expect-error: paper would say "paid 0", or a code
  const silent: ReportColumn<{ status: string }> = { key: 'status', label: '', render: draw }
  const told: ReportColumn<{ status: string }> = { key: 'status', label: '', text: draw, render: draw }
  expect([silent, told].map(column => formatCell(column, { status: 'p' }))).toEqual(['p', 'Paid'])
})

test('totals count records only, and only those that should count', () => {
  type Row = { amount?: unknown; grams?: number; void?: boolean; _group?: string; _subtotal?: Record<string, unknown> }
  const columns: AnyColumn<Row>[] = [
    { key: 'amount', label: '', type: 'money', total: 'sum' },
    { key: 'rows', label: '', total: 'count' },
    { key: 'note', label: '', total: 'SAR' },
    { key: 'grams', label: '', type: 'qty', total: 'sum' },
    { key: 'plain', label: '' },
  ]
  const rows: Row[] = [
    { _group: 'Riyadh' },
    { amount: 0.1, grams: 0.018 },
    { amount: 0.2, grams: 0.018 },
    { amount: 50, void: true },
    { _subtotal: { amount: 0.3 } },
  ]
  expect(columnTotals(columns, rows, row => !row.void)).toEqual({
    amount: 0.3,
    rows: 2,
    note: 'SAR',
    grams: 0.036,
  })
})

test('an average leaves empty cells out and counts text as 0', () => {
  const rows = ['', null, 4, 'x'].map(rate => ({ rate }))
  expect(columnTotals([{ key: 'rate', label: '', type: 'num', total: 'avg' }], rows)).toEqual({ rate: 2 })
})
