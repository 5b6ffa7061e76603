import { expect, test } from 'vitest'
import type { ShownDay } from '../storedDays'
import { WORK_POLICY_DEFAULTS } from '../workPolicy'
import { daysToSave } from './daysToSave'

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
])('%s', (_, date, before, reason, inn, expected) => {
  const { days, refused } = daysToSave([{ emp, date, status: 'present', inn }], {
    ...{ ...known, reason },
    dayOf: () => before,
  })
  expect(refused[0]?.why ?? days[0].version).toBe(expected)
  expect(days[0]?.edit_reason).toBe(days[0] && before && reason ? reason : undefined)
})

test('nobody records his own days', () => {
  const { refused } = daysToSave([{ emp, date: '2026-10-20', status: 'leave' }], {
    ...{ ...known, me: 's', dayOf: () => undefined },
  })
  expect(refused[0].why).toBe('own')
})
