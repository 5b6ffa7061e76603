import { expect, test } from 'vitest'
import { workingDay } from './workingDay'
import type { ShiftHours } from './workShift'

const night: ShiftHours = { id: 'n', start_time: '22:00', end_time: '06:00' }
const day: ShiftHours = { id: 'd', start_time: '08:00', end_time: '17:00' }
const untilMidnight: ShiftHours = { id: 'm', start_time: '16:00', end_time: '00:00' }

// The 19th is a Monday, and Friday the 23rd a day of rest.
test.each([
  ['the end of a night', '2026-10-20', '06:03', night, false, '2026-10-19'],
  ['its beginning', '2026-10-20', '21:58', night, false, '2026-10-20'],
  ['a morning after a day shift', '2026-10-20', '09:00', day, false, '2026-10-20'],
  ['a shift that ends at midnight leaves the morning alone', '2026-10-20', '00:05', untilMidnight, false, '2026-10-20'],
  ['the first early shift after a rest', '2026-10-24', '06:55', night, false, '2026-10-24'],
  ['the end of a night on a day of rest', '2026-10-24', '06:03', night, true, '2026-10-23'],
  ['nobody knows the shift', '2026-10-20', '06:03', null, true, '2026-10-20'],
])('%s', (_, date, time, shift, cameLate, expected) => {
  const asked: string[] = []
  const answer = workingDay(
    date,
    time,
    before => {
      asked.push(before)
      return shift
    },
    () => cameLate,
  )
  expect(answer).toBe(expected)
  expect(asked.every(one => one < date)).toBe(true)
})
