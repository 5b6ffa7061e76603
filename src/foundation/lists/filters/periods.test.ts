import { expect, test } from 'vitest'
import { inRange, periodRange } from './periods'
import { matchesSearch } from './recordSearch'

test.each([
  ['today', '2026-12-18', 'sat', '2026-12-18', '2026-12-18'],
  ['week', '2026-12-18', 'sat', '2026-12-12', '2026-12-18'],
  ['week', '2026-12-19', 'sat', '2026-12-19', '2026-12-25'],
  ['week', '2026-12-19', 'sun', '2026-12-13', '2026-12-19'],
  ['month', '2028-02-10', 'sat', '2028-02-01', '2028-02-29'],
  ['month', '2026-12-31', 'sat', '2026-12-01', '2026-12-31'],
  ['quarter', '2025-11-05', 'sat', '2025-10-01', '2025-12-31'],
  ['quarter', '2026-03-31', 'sat', '2026-01-01', '2026-03-31'],
  ['year', '2026-06-01', 'sat', '2026-01-01', '2026-12-31'],
  ['all', '2026-06-01', 'sat', '', ''],
] as const)('%s on %s, weeks from %s on', (preset, today, weekStart, from, to) => {
  expect(periodRange(preset, { today, weekStart, from: 'x', to: 'y' })).toEqual({ from, to })
})

test.each([
  ['2026-03-01T10:00', '2026-03-01', '2026-03-01', true],
  ['2026-03-02', '2026-03-01', '2026-03-01', false],
  ['2026-03-02', '2026-03-01', '', true],
  ['2026-02-28', '2026-03-01', '', false],
  [null, '2026-03-01', '', false],
  ['', '', '', true],
])('%j lies in %j to %j: %s', (date, from, to, inside) => {
  expect(inRange(date, { from, to })).toBe(inside)
})

test.each([
  [' inv-1 ', true],
  ['noor', true],
  ['1,500', true],
  ['00.5', true],
  ['1501', false],
  ['e', false],
  ['memo', false],
  ['', true],
])('a search for %j finds the invoice: %s', (query, found) => {
  expect(matchesSearch({ number: 'INV-17', customer_name: 'Al Noor', total: 1500.5, note: 'memo' }, query)).toBe(found)
})
