import { expect, test } from 'vitest'
import {
  dueRuns,
  managedNextRun,
  managedStatus,
  nextRunDate,
  nthRunDate,
  type Schedule,
  templateStatus,
} from './schedule'

const rent = (changes: Partial<Schedule> = {}): Schedule => ({
  ...{ start_date: '2026-01-31', frequency: 'monthly', end_date: null, max_runs: null, runs_done: 0 },
  ...changes,
})

test.each([
  ['monthly', '2026-01-31', 1, '2026-02-28'],
  ['monthly', '2026-01-31', 2, '2026-03-31'],
  ['quarterly', '2025-11-30', 1, '2026-02-28'],
  ['yearly', '2024-02-29', 1, '2025-02-28'],
  ['yearly', '2024-02-29', 4, '2028-02-29'],
  ['weekly', '2026-01-28', 1, '2026-02-04'],
  ['biweekly', '2026-12-25T08:00:00Z', 1, '2027-01-08'],
  ['daily', '2026-01-31', 1, null],
  ['weekly', '31/01/2026', 1, null],
  ['monthly', '31/01/2026', 1, null],
  ['monthly', '2026-01-31', -1, null],
])('%s from %s gives for cycle %i the day %s', (frequency, start, k, expected) => {
  expect(nthRunDate(start, frequency, k)).toBe(expected)
})

test.each<[string, Partial<Schedule>, string | null, string]>([
  ['the first day itself is due', {}, '2026-01-31', 'due'],
  ['a day that comes is not', { runs_done: 1 }, '2026-02-28', 'scheduled'],
  ['the last day still counts', { end_date: '2026-01-31' }, '2026-01-31', 'due'],
  ['the day after the last does not', { runs_done: 1, end_date: '2026-02-27' }, null, 'finished'],
  ['no invoice at all is allowed', { max_runs: 0 }, null, 'finished'],
  ['all invoices were issued', { runs_done: 3, max_runs: 3 }, null, 'finished'],
  ['a pause keeps its next day', { status: 'paused' }, '2026-01-31', 'paused'],
  ['the end wins over a pause', { status: 'stopped', active: false }, '2026-01-31', 'stopped'],
])('%s', (_, changes, next, status) => {
  expect(managedNextRun(rent(changes))).toBe(next)
  expect(managedStatus(rent(changes), '2026-01-31')).toBe(status)
  expect(templateStatus(rent(changes), '2026-01-31')).toBe(status)
})

test('cycles that were skipped use up no invoice, unless nobody manages them', () => {
  const skipped = rent({ cursor_k: 5, runs_done: 3, max_runs: 4 })
  expect(managedNextRun(skipped)).toBe('2026-06-30')
  expect(nextRunDate(skipped)).toBeNull()
})

test('twenty missed cycles are taken twelve at a time', () => {
  const missed = rent({ frequency: 'weekly', start_date: '2026-01-01' })
  expect(dueRuns(missed, '2026-05-14')).toHaveLength(12)
  const rest = dueRuns({ ...missed, runs_done: 12 }, '2026-05-14')
  expect(rest).toHaveLength(8)
  expect(rest.at(-1)).toEqual({ k: 19, date: '2026-05-14' })
  expect(dueRuns({ ...missed, active: false }, '2026-05-14')).toEqual([])
})
