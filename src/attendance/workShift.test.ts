import { expect, test } from 'vitest'
import { isWorkDay, minutesToTime, type SeasonalHours, seasonalShift, shiftIssues, shiftWindow } from './workShift'

const shift = { id: 'day', name: 'Day', start_time: '08:00', end_time: '17:00', break_minutes: 60 }

test.each([
  ['08:00', '17:00', 60, { start: 480, end: 1020, scheduled: 480 }],
  ['22:00', '06:00', 30, { start: 1320, end: 1800, scheduled: 450 }],
  ['08:00', '08:00', 0, { start: 480, end: 1920, scheduled: 1440 }],
  ['08:00', '09:00', 90, { start: 480, end: 540, scheduled: 0 }],
  ['8', '17:00', 0, null],
])('a shift from %s to %s', (start_time, end_time, break_minutes, hours) => {
  expect(shiftWindow({ start_time, end_time, break_minutes })).toEqual(hours)
})

test('times go round the clock', () => {
  expect([-30, 0, 1500].map(minutesToTime)).toEqual(['23:30', '00:00', '01:00'])
})

test('people work from Sunday to Thursday where the shift names no days', () => {
  const week = ['2026-10-04', '2026-10-05', '2026-10-06', '2026-10-07', '2026-10-08', '2026-10-09', '2026-10-10']
  const worked = (work_days: number[] | null) => week.flatMap((date, at) => (isWorkDay({ work_days }, date) ? at : []))
  expect(worked(null)).toEqual([0, 1, 2, 3, 4])
  expect(worked([])).toEqual([])
  expect(worked([5])).toEqual([5])
})

test.each([
  [{ ...shift, name: ' ', work_days: [0] }, 'name'],
  [{ ...shift, end_time: 'abc', work_days: [0] }, 'time'],
  [{ ...shift, work_days: [] }, 'days'],
  [{ ...shift, work_days: [0] }, null],
])('what a new shift lacks: %j', (values, issue) => {
  expect(shiftIssues(values)).toBe(issue)
})

const ramadan: SeasonalHours = { name: 'Ramadan', date_from: '2026-02-18', date_to: '2026-03-19', daily_hours: 6 }
const night = { ...shift, start_time: '22:00', end_time: '06:00' }

test.each<[string, typeof shift, string, Partial<SeasonalHours>[], object]>([
  ['its hours count from the start of the shift', shift, '2026-03-19', [{}], { end_time: '14:00', break_minutes: 0 }],
  ['its break', shift, '2026-02-18', [{ break_minutes: 15 }], { end_time: '14:00', break_minutes: 15 }],
  ['a night', night, '2026-02-18', [{}], { start_time: '22:00', end_time: '04:00' }],
  [
    'fixed times',
    shift,
    '2026-03-01',
    [{ start_time: '10:00', end_time: '15:30' }],
    { start_time: '10:00', end_time: '15:30' },
  ],
  ['the day after', shift, '2026-03-20', [{}], shift],
  ['other shifts', shift, '2026-03-01', [{ shift_ids: ['night'] }], shift],
  ['all shifts', shift, '2026-03-01', [{ shift_ids: [] }], { end_time: '14:00', _ramadan: 'Ramadan' }],
  ['switched off', shift, '2026-03-01', [{ active: false }], shift],
  ['two at once: the later', shift, '2026-03-10', [{ name: 'End', date_from: '2026-03-10' }, {}], { _ramadan: 'End' }],
  [
    'two from one day: the one made first',
    shift,
    '2026-03-01',
    [{ name: 'New' }, { name: 'Old' }],
    { _ramadan: 'Old' },
  ],
])('seasonal hours: %s', (_, worked, date, periods, expected) => {
  expect(
    seasonalShift(
      worked,
      date,
      periods.map(period => ({ ...ramadan, ...period })),
    ),
  ).toMatchObject(expected)
})
