import { afterEach, expect, test, vi } from 'vitest'
import {
  addDays,
  addMonths,
  diffDays,
  isIsoDate,
  localDateText,
  monthLabel,
  riyadhTimestamp,
  shiftMonth,
  todayISO,
} from './dates'

afterEach(() => void vi.useRealTimers())

test('today is the day in Riyadh, also while it is yesterday in London', () => {
  vi.useFakeTimers({ now: new Date('2026-01-31T21:30:05Z') })
  expect(todayISO()).toBe('2026-02-01')
  expect(addDays(28)).toBe('2026-03-01')
  expect(riyadhTimestamp(new Date())).toBe('2026-02-01 00:30:05 (GMT+3)')
})

test('days are counted from a date and between dates', () => {
  expect(addDays(-1, new Date('2024-03-01'))).toBe('2024-02-29')
  expect(diffDays('2026-02-27', '2026-03-02')).toBe(3)
  expect(diffDays('2026-03-02', '2026-02-27')).toBe(-3)
  expect(localDateText(new Date(2026, 0, 5))).toBe('2026-01-05')
})

test.each([
  ['2025-01-31', 1, '2025-02-28'],
  ['2024-01-31', 1, '2024-02-29'],
  ['2025-03-31', -1, '2025-02-28'],
  ['2025-11-15T08:00:00Z', 14, '2027-01-15'],
  ['2025-01-15', -13, '2023-12-15'],
  ['31/03/2025', 1, null],
])('%s and %i months', (date, months, result) => expect(addMonths(date, months)).toBe(result))

test('months are turned over, also past the end of a year, and named', () => {
  expect([shiftMonth('2026-01', -1), shiftMonth('2025-12', 1)]).toEqual(['2025-12', '2026-01'])
  expect([monthLabel('2026-10', 'ar'), monthLabel('2026-10', 'en')]).toEqual(['أكتوبر 2026', 'October 2026'])
})

test.each([
  ['2024-02-29', true],
  ['2025-02-29', false],
  ['2025-13-01', false],
  ['2024-2-29', false],
  ['2024-02-29T00:00', false],
  [20240229, false],
])('%s names a day: %s', (value, real) => expect(isIsoDate(value)).toBe(real))
