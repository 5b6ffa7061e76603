import { expect, test } from 'vitest'
import type { EmployeeHome } from '../employeeHome'
import type { Spot } from './positions'
import { countdownText, dayState, shiftPhase } from './shiftPhase'

const at = (time: string) => Date.parse(`2026-03-01T${time}:00+03:00`)
const MINUTE = 60_000
const shift = { name: 'Day', start: '08:00', end: '17:00', end_at: new Date(at('17:00')).toISOString() }
const inside: Spot = { kind: 'inside', dist: 0, gap: 0, site: 'Gate', radius: 150 }
const working = { state: 'in' as const, spot: inside, shift, ot: null, leftAt: null }
const overtime = { status: 'approved' as const, minutes: 60 }

test.each([
  ['counts down to the end', {}, '16:00', { phase: 'working', ms: 60 * MINUTE }],
  ['nears the end', {}, '16:55', { phase: 'ending', ms: 5 * MINUTE, progress: 0.5 }],
  ['has ended', {}, '17:00', { phase: 'end', ms: 0, manual: false }],
  ['goes on into approved overtime', { ot: overtime }, '16:55', { phase: 'working', ms: 65 * MINUTE }],
  ['is in overtime', { ot: overtime }, '17:55', { phase: 'manual', ms: 5 * MINUTE }],
  ['ends after overtime, and waits for him', { ot: overtime }, '18:00', { phase: 'end', ms: 0, manual: true }],
  ['counts no overtime that waits', { ot: { ...overtime, status: 'pending' as const } }, '17:00', { phase: 'end' }],
  ['has no end without a shift', { shift: null }, '23:00', { phase: 'working' }],
])('the day %s', (_, changes, time, expected) => {
  expect(shiftPhase({ ...working, ...changes, now: at(time) })).toMatchObject(expected)
})

const outside: Spot = { kind: 'outside', dist: 900, gap: 750, site: 'Gate', radius: 150 }
test.each([
  [{ check_in: null, check_out: null }, inside, 'absent'],
  [{ check_in: 'x', check_out: null }, outside, 'in'],
  [{ check_in: 'x', check_out: 'x' }, inside, 'done'],
  // He checks in again at the site to which he drove, and is bothered nowhere else.
  [{ check_in: 'x', check_out: 'x', underway: true }, inside, 'absent'],
  [{ check_in: 'x', check_out: 'x', underway: true }, outside, 'done'],
])('the day of %j for somebody at %j is %s', (day, spot, state) => {
  expect(dayState(day as EmployeeHome, spot)).toBe(state)
})

test('somebody outside has five minutes to come back', () => {
  const outside = { ...working, spot: { ...inside, kind: 'outside' as const }, leftAt: at('12:00') }
  expect(shiftPhase({ ...outside, now: at('12:04') })).toEqual({ phase: 'left', leftMs: MINUTE })
  expect(shiftPhase({ ...outside, now: at('12:30') })).toEqual({ phase: 'left', leftMs: 0 })
  // The page's clock ticks once a second, and can lag behind.
  expect(shiftPhase({ ...outside, now: at('12:00') - 900 })).toEqual({ phase: 'left', leftMs: 5 * MINUTE })
})

test.each([
  [59_001, '1:00'],
  [3_600_000, '1:00'],
  [3_599_000, '59:59'],
  [65 * MINUTE, '1:05'],
  [-5, '0:00'],
])('%i ms read as %s', (ms, text) => {
  expect(countdownText(ms)).toBe(text)
})
