/*
 * Checks which remembered working days survive a start without a network, seen from one fixed
 * morning.
 */
import { expect, test } from 'vitest'
import { type EmployeeHome, rememberedHome } from './employeeHome'

/**
 * The night begun at 22:00 is 9 hours 50 minutes old here, well within the 24 hours allowed
 * without a check-out.
 */
const MORNING = Date.parse('2026-03-02T07:50:00+03:00')

test.each([
  ['a day that ended yesterday', '2026-03-01T08:00+03:00', '2026-03-01T17:00+03:00', null],
  ['a check-out forgotten long ago', '2026-02-28T08:00+03:00', null, null],
  ['a night that still goes on', '2026-03-01T22:00+03:00', null, '2026-03-01T22:00+03:00'],
  ['a night that ended this morning', '2026-03-01T22:00+03:00', '2026-03-02T06:00+03:00', '2026-03-01T22:00+03:00'],
  ['24 hours that ended some morning', null, null, null],
])('a start without a network, after %s', (_, check_in, check_out, shown) => {
  const home = { name: 'Huda', check_in, check_out, late_minutes: 5 } as EmployeeHome
  // The row without a check-in stands for a guard whose just_left must be cleared.
  if (!check_in) home.just_left = '2026-02-27T08:00:00'
  expect(rememberedHome(home, MORNING)).toMatchObject({ name: 'Huda', check_in: shown })
  expect(rememberedHome(home, MORNING)?.just_left ?? null).toBeNull()
})
