import { expect, test } from 'vitest'
import type { ShownDay } from '../storedDays'
import type { ShiftHours } from '../workShift'
import { deviceLocalTime, parseDeviceLog, parseDeviceTime } from './deviceLog'
import { numberOf, planPunchDays } from './planPunchDays'

test.each([
  ['2026-10-20 08:01:00', 180, '2026-10-20T05:01:00.000Z'],
  ['20/10/2026 08:01', 180, '2026-10-20T05:01:00.000Z'],
  ['5-3-2026T8:01 AM', 0, '2026-03-05T08:01:00.000Z'],
  ['2026-10-20 01:30:59 extra', 180, '2026-10-19T22:30:59.000Z'],
  ['20/10/2026 05:05:00 PM', 180, '2026-10-20T14:05:00.000Z'],
  ['2026-10-20 12:30 ص', 0, '2026-10-20T00:30:00.000Z'],
  ['2026-10-20 08:01 Present', 0, '2026-10-20T08:01:00.000Z'],
  ['2026/10/5 8:01:07', 0, '2026-10-05T08:01:07.000Z'],
  ['20.10.2026 08:01', 0, '2026-10-20T08:01:00.000Z'],
  ['2026-13-20 08:01', 180, ''],
  ['2026-10-32 08:01', 180, ''],
  ['2026-10-20 24:00', 180, ''],
  ['2026-10-20 08:60', 180, ''],
  ['2026-10-20', 180, ''],
  ['DateTime', 180, ''],
])('a terminal whose clock shows "%s" at %i', (text, offset, instant) => {
  expect(parseDeviceTime(text, offset)).toBe(instant)
})

test('a log is read whether its times stand in one column or in two, and keeps its wrong lines', () => {
  const log = [
    'No.,DateTime,State',
    '7;20/10/2026 08:01;0',
    '',
    '"7"\t"2026-10-20"\t"17:05:10"\tخروج\r',
    ';2026-10-20 08:02',
    '9,yesterday,IN',
  ].join('\n')
  expect(parseDeviceLog(log)).toEqual([
    { line: 2, user: '7', at: '2026-10-20T05:01:00.000Z', dir: 'in', err: '' },
    { line: 3, user: '7', at: '2026-10-20T14:05:10.000Z', dir: 'out', err: '' },
    { line: 4, user: '', at: '2026-10-20T05:02:00.000Z', dir: '', err: 'user' },
    { line: 5, user: '9', at: '', dir: '', err: 'time' },
  ])
  expect(parseDeviceLog('')).toEqual([])
  // Names stand between the number and the time.
  const named = parseDeviceLog("AC-No.,Name,Date,Time,State\n'12,Sara Ali,2026/10/20,17:05:10,out\n", 0)
  expect(named).toMatchObject([{ user: '12', at: '2026-10-20T17:05:10.000Z', dir: 'out' }])
  // Departments, or the numbers of the lines, stand before the user's own.
  for (const log of [
    'Department,Name,No.,Date/Time,Status,Location ID\nHQ,Ali,7,20/10/2026 08:00,C/In,1',
    'No\tTMNo\tEnNo\tName\tMode\tDateTime\n000001\t1\t7\tAli\t0\t2026/10/20 08:00:00',
    'القسم;الاسم;رقم الموظف;الوقت\nالإدارة;علي;7;20/10/2026 08:00',
  ]) {
    expect(parseDeviceLog(log, 0)).toMatchObject([{ user: '7', at: '2026-10-20T08:00:00.000Z', err: '' }])
  }
  // One line tells that the month comes first in all.
  const american = parseDeviceLog('7\t10/5/2026 08:01:00 AM\n7\t10/5/2026 5:01:00 PM\n7\t10/13/2026\t8:01', 0)
  expect(american.map(({ at }) => at.slice(5, 16))).toEqual(['10-05T08:01', '10-05T17:01', '10-13T08:01'])
})

// From presses to days ---------------------------------------------------------------------------------------------------

const sara = { id: 's', name: 'Sara' }
const day: ShiftHours = { id: 'd', start_time: '08:00', end_time: '17:00' }
const evening: ShiftHours = { id: 'e', start_time: '15:00', end_time: '23:00' }
const night: ShiftHours = { id: 'n', start_time: '22:00', end_time: '06:00' }
const maps = new Map([
  ['gate/7', sara],
  ['store/12', sara],
])

/** "gate 20 08:01:00": on the 20th by the terminal's clock, three hours ahead of UTC. */
const press = (text: string) => {
  const [device_id, date, time] = text.split(' ')
  const number = { gate: '7', store: '12' }[device_id] ?? '99'
  return {
    ...{ id: text, device_id, device_user_id: number, fresh: true },
    punched_at: parseDeviceTime(`2026-10-${date} ${time}`),
  }
}
const planned = (presses: string[], shift: ShiftHours | null = day, tz = {}) =>
  planPunchDays({ punches: presses.map(press), maps, tz, shiftOn: () => shift }).plans.map(
    ({ date, inn, out, ids }) => `${date.slice(8)} ${inn}-${out} of ${ids.length}`,
  )

test.each([
  ['a double press', ['gate 20 08:01:00', 'gate 20 08:01:40', 'gate 20 17:05'], day, ['20 08:01-17:05 of 3']],
  ['too soon to leave', ['gate 20 08:01', 'gate 20 08:04'], day, ['20 08:01- of 2']],
  [
    'merged presses keep no window open',
    ['gate 20 08:00:00', 'gate 20 08:01:30', 'gate 20 08:03:00', 'gate 20 08:05:00'],
    day,
    ['20 08:00-08:05 of 4'],
  ],
  ['in at one terminal, out at another', ['store 20 17:05', 'gate 20 08:01'], day, ['20 08:01-17:05 of 2']],
  ['a night', ['gate 20 21:58', 'gate 21 06:03'], night, ['20 21:58-06:03 of 2']],
  [
    'past midnight after an evening, and the evening after',
    ['gate 20 15:00', 'gate 21 00:20', 'gate 21 14:58'],
    evening,
    ['20 15:00-00:20 of 2', '21 14:58- of 1'],
  ],
  [
    'an evening whose check-in was forgotten, and the evening after',
    ['gate 21 00:20', 'gate 21 17:00', 'gate 21 23:00'],
    evening,
    ['20 00:20- of 1', '21 17:00-23:00 of 2'],
  ],
  ['a morning after a day shift', ['gate 20 08:00', 'gate 21 09:00'], day, ['20 08:00- of 1', '21 09:00- of 1']],
  [
    '24 hours, and again after a day at home',
    ['gate 19 07:50', 'gate 20 08:05', 'gate 21 08:10', 'gate 22 08:02'],
    { ...day, end_time: day.start_time },
    ['19 07:50-08:05 of 2', '21 08:10-08:02 of 2'],
  ],
  [
    '24 hours from the evening',
    ['gate 19 19:50', 'gate 20 20:05', 'gate 21 19:55'],
    { ...day, start_time: '20:00', end_time: '20:00' },
    ['19 19:50-20:05 of 2', '21 19:55- of 1'],
  ],
  // Friday and Saturday are free.
  ['a night on a day of rest', ['gate 23 21:58', 'gate 24 06:03'], night, ['23 21:58-06:03 of 2']],
  ['the first early shift after a rest', ['gate 24 06:55', 'gate 24 15:00'], night, ['24 06:55-15:00 of 2']],
])('%s', (_, presses, shift, days) => {
  expect(planned(presses, shift)).toEqual(days)
})

test('a day that began with the check-out of the day before is made anew once a late log tells of that day', () => {
  const made = { date: '2026-10-21', check_in: '2026-10-21T00:20:00', source: 'device', edited_at: null } as ShownDay
  const known = ['gate 21 00:20', 'gate 21 07:58', 'gate 21 17:02'].map(text => ({ ...press(text), fresh: false }))
  const fresh = (late: string[], stored = made) =>
    planPunchDays({
      ...{ punches: [...known, ...late.map(press)], maps, tz: {}, shiftOn: () => day },
      dayOf: (_, date) => (date === stored.date ? stored : undefined),
    }).plans.flatMap(({ fresh, date, inn, out }) => (fresh ? `${date.slice(8)} ${inn}-${out}` : []))
  expect(fresh([])).toEqual([])
  expect(fresh(['store 20 08:00'])).toEqual(['20 08:00-00:20', '21 07:58-17:02'])
  // What people typed is theirs.
  expect(fresh(['store 20 08:00'], { ...made, source: 'manual' })).toEqual(['20 08:00-00:20'])
})

test('each terminal has its own clock, and whoever is unknown makes no day', () => {
  expect(planned(['gate 20 08:00'], day, { gate: 0 })).toEqual(['20 05:00- of 1'])
  expect(deviceLocalTime('2026-10-20T22:30:00Z', 180)).toEqual({ date: '2026-10-21', time: '01:30' })
  const stranger = press('roof 20 08:00')
  const { plans, unmappedUsers } = planPunchDays({
    ...{ punches: [stranger, { ...stranger, id: 'again' }], maps, tz: {} },
    shiftOn: () => day,
  })
  expect([plans, unmappedUsers]).toEqual([[], [numberOf(stranger)]])
})
