import { expect, test } from 'vitest'
import { seasonalPeriodIssues } from './seasonalPeriod'

const ramadan = { name: 'Ramadan', date_from: '2026-02-08', date_to: '2026-03-20', daily_hours: 6 }

test.each([
  ['41 days', {}, null],
  ['42 days', { date_to: '2026-03-21' }, 'span'],
  ['an end before its start', { date_to: '2026-02-07' }, 'dates'],
  ['no name', { name: ' ', date_to: '' }, 'name'],
  ['cleared hours', { daily_hours: '' }, 'hours'],
  ['13 hours', { daily_hours: 13 }, 'hours'],
  ['times as people type them', { start_time: '8 ص', end_time: '3pm' }, null],
  ['a time that no clock shows', { start_time: '25:00' }, 'time'],
])('a season with %s', (_, changes, issue) => {
  expect(seasonalPeriodIssues({ ...ramadan, ...changes })).toBe(issue)
})
