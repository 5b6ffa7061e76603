/*
 * Checks which fault keeps a season from being saved, and when a season for all shifts would give
 * differing shifts the same hours.
 */
import { expect, test } from 'vitest'
import { seasonalPeriodIssues, shiftsThrownTogether } from './seasonalPeriod'

/**
 * Valid as it stands, so each row below changes just what it is about. Its dates lie 40 days
 * apart, which makes 41 days with both ends counted.
 */
const ramadan = { name: 'Ramadan', date_from: '2026-02-08', date_to: '2026-03-20', daily_hours: 6 }

// The row without a name lacks its end date too, and so fixes that the name is told first.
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

/**
 * The two differ in their start, which is all that the comparison looks at.
 */
const day = { name: 'Day', start_time: '08:00', active: true }
const night = { name: 'Night', start_time: '22:00', active: true }
test.each<[string, object, (typeof day)[], string[]]>([
  ['one start for a day and a night', { start_time: '10:00' }, [day, night], ['Day', 'Night']],
  ['one end for both', { end_time: '15:00' }, [day, night], ['Day', 'Night']],
  ['a number of hours, from each one’s own start', { start_time: '', end_time: '' }, [day, night], []],
  ['one shift that was chosen', { start_time: '10:00', shifts: 'day' }, [day, night], []],
  ['shifts that begin at the same time', { start_time: '10:00' }, [day, { ...day, name: 'Short' }], []],
  ['a shift that nobody works any more', { start_time: '10:00' }, [day, { ...night, active: false }], []],
])('a season throws together %s', (_, season, shifts, together) => {
  expect(shiftsThrownTogether(season, shifts).map(({ name }) => name)).toEqual(together)
})
