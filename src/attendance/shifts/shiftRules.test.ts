/*
 * Checks that a typed shift is refused with the right message, that its times are turned into the
 * stored form, and that a list of work days finds its preset. The cases start from one good shift
 * and change only what they are about, so a message can be traced to that change.
 */
import { expect, test } from 'vitest'
import { shiftFault, timesOfShift } from './shiftRules'
import { presetOfWorkDays } from './workDays'

/**
 * Passes as it stands: the tests expect "8 ص" to be read as 08:00 and "5pm" as 17:00.
 */
const day = { name: 'Day', start_time: '8 ص', end_time: '5pm', break_minutes: '60', grace_minutes: 10 }

test.each([
  ['as people type it', {}, undefined],
  ['without a name', { name: ' ' }, 'Enter a shift name'],
  ['with a time that no clock shows', { end_time: '25:00' }, 'Invalid start/end time (e.g. 08:00)'],
  ['with a break that begins and never ends', { break_start: '12:00' }, 'Enter both break start and end like 12:00'],
  [
    'with a break that is no time',
    { break_start: '12:00', break_end: 'noon' },
    'Enter both break start and end like 12:00',
  ],
  ['with a break the wrong way round', { break_start: '13', break_end: '12' }, 'Break end must be after break start'],
  ['with grace below nothing', { grace_minutes: -5 }, 'Minutes are a whole number, 0 or more'],
])('a shift %s', (_, changes, fault) => {
  // For a good shift the null becomes undefined through ?.en, which is what the first case
  // expects.
  expect(shiftFault({ ...day, ...changes }, [0])?.en).toBe(fault)
})

test('the times of a break say how long it is', () => {
  // 12:00 to 12:45 makes 45, which replaces the typed 60.
  expect(timesOfShift({ ...day, break_start: '12', break_end: '1245' })).toEqual({
    ...{ start_time: '08:00', end_time: '17:00', break_start: '12:00', break_end: '12:45', break_minutes: 45 },
  })
  expect(timesOfShift(day)).toMatchObject({ break_start: null, break_minutes: 60 })
})

test.each([
  [[0, 1, 2, 3, 4], 'sun_thu'],
  [[0, 1, 2, 3, 4, 6], 'sat_thu'],
  [[5, 6], undefined],
])('the days %j are the preset %s', (days, preset) => {
  expect(presetOfWorkDays(days)).toBe(preset)
})
