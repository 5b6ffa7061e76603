import { expect, test } from 'vitest'
import { isCountedAs, type ShownDay } from '../storedDays'
import { WORK_POLICY_DEFAULTS } from '../workPolicy'
import { daysToSave, recountOf } from './daysToSave'

const emp = { id: 's' }
const stored = { version: 5 } as ShownDay
const known = {
  ...{ today: '2026-10-20', reason: '', paid: [{ month: '2026-09' }], shiftOn: () => null },
  rulesOf: () => WORK_POLICY_DEFAULTS,
}

test.each([
  ['today needs no reason', '2026-10-20', stored, '', '08:00', 5],
  ['a day that is recorded late needs none either', '2026-10-19', undefined, '', '08:00', null],
  ['a recorded day that is over does', '2026-10-19', stored, '', '08:00', 'reason_first'],
  ['and changes with one', '2026-10-19', stored, 'Forgot', '08:00', 5],
  ['a paid month stays, whatever the reason', '2026-09-30', undefined, 'Forgot', '08:00', 'locked'],
  ['no time', '2026-10-20', undefined, '', '', 'bad_time'],
  ['nobody came tomorrow', '2026-10-21', undefined, '', '08:00', 'future_day'],
])('%s', (_, date, before, reason, inn, expected) => {
  const { days, refused } = daysToSave([{ emp, date, status: 'present', inn }], {
    ...{ ...known, reason },
    dayOf: () => before,
  })
  expect(refused[0]?.why ?? days[0].version).toBe(expected)
  expect(days[0]?.edit_reason).toBe(days[0] && before && reason ? reason : undefined)
})

test('a recorded day is taken back under the rules of any change', () => {
  const empty = (date: string, reason = '') =>
    daysToSave([{ emp, date, status: null }], { ...known, reason, dayOf: () => stored })
  expect(empty('2026-10-19').refused[0].why).toBe('reason_first')
  expect(empty('2026-09-30', 'Wrong').refused[0].why).toBe('locked')
  expect(empty('2026-10-19', 'Wrong').days).toEqual([
    { status: null, employee_id: 's', date: '2026-10-19', version: 5, edit_reason: 'Wrong' },
  ])
})

test('nobody records his own days', () => {
  const { refused } = daysToSave([{ emp, date: '2026-10-20', status: 'leave' }], {
    ...{ ...known, me: 's', dayOf: () => undefined },
  })
  expect(refused[0].why).toBe('own')
})

const SHIFT = { id: 'day', name: 'Day', start_time: '08:00', end_time: '17:00', work_days: [0, 1, 2, 3, 4] }
const RAMADAN = { ...SHIFT, start_time: '10:00', end_time: '16:00' }
// A Sunday: 9:30 is late for 8:00, and 16:00 is an hour too early for 17:00.
const day = { date: '2026-02-22', status: 'present', source: 'manual', ...{ worked_minutes: 390, late_minutes: 90 } }
const times = { check_in: '2026-02-22T09:30:00', check_out: '2026-02-22T16:00:00', early_leave_minutes: 60 }

test('on a holiday, lateness is nothing to count anew, nor is the work of somebody who was filled in', () => {
  const row = { ...day, ...times, shift_id: 'day' } as ShownDay
  const again = (changes: Partial<ShownDay>, shift: typeof SHIFT, isHoliday: boolean) =>
    recountOf({ ...row, ...changes }, shift, WORK_POLICY_DEFAULTS, isHoliday) !== null
  expect([again({}, RAMADAN, false), again({}, RAMADAN, true)]).toEqual([true, false])
  const filled = { filled_in: true, shift_id: null, worked_minutes: 0 }
  expect([again(filled, RAMADAN, true), again({ ...filled, filled_in: false }, RAMADAN, true)]).toEqual([false, true])
})

test('whom the office filled in has no overtime by hours that came later, and on a holiday once somebody types it', () => {
  const row = { ...day, ...times, shift_id: 'day', filled_in: true } as ShownDay
  expect(recountOf(row, RAMADAN, WORK_POLICY_DEFAULTS, false)).toBeNull()
  const onRest = { ...row, overtime_minutes: 390 }
  expect(recountOf(onRest, RAMADAN, WORK_POLICY_DEFAULTS, false)).toMatchObject({ filled_in: true })
  const minutes = { worked_minutes: 390, late_minutes: 0, early_leave_minutes: 0, overtime_minutes: 0 }
  const counted = { ...minutes, status: 'present' as const, check_in: times.check_in, hours: 6.5, shift_id: 'day' }
  const isSame = (check_out: string) => isCountedAs(row, { ...counted, check_out }, {})
  expect([isSame(times.check_out), isSame('2026-02-22T15:00:00')]).toEqual([true, false])
})

test.each<[string, Partial<ShownDay>, typeof SHIFT | null, object | null]>([
  ['a day that was counted by its shift stays', {}, SHIFT, null],
  [
    'one of Ramadan, whose hours came later, is counted anew with its times',
    {},
    RAMADAN,
    { inn: '09:30', out: '16:00' },
  ],
  ['a terminal goes on with its own days', { source: 'device' }, RAMADAN, { reason: 'device' }],
  ['until somebody changed one by hand', { source: 'device', edited_at: 'x', edit_reason: 'Ill' }, RAMADAN, {}],
  ['an absence has no times', { status: 'absent', check_in: null }, RAMADAN, null],
])('%s', (_, changes, shift, expected) => {
  const row = { ...day, ...times, edited_at: null, edit_reason: null, ...changes } as ShownDay
  const again = recountOf(row, shift, WORK_POLICY_DEFAULTS, false)
  if (!expected) expect(again).toBeNull()
  else expect(again).toMatchObject({ status: 'present', ...expected })
  if (expected && !('reason' in expected)) expect(again?.reason).toContain('Counted anew')
})
