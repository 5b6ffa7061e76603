import { expect, test } from 'vitest'
import type { EmployeeHome } from '../employeeHome'
import { buttonWords } from './checkButton'
import type { Spot } from './positions'
import { dayState, shiftPhase } from './shiftPhase'

const at = (time: string) => Date.parse(`2026-03-01T${time}:00+03:00`)
const shift = { name: 'Day', start: '08:00', end: '17:00', end_at: new Date(at('17:00')).toISOString() }
const [inside, outside] = (['inside', 'outside'] as const).map((kind): Spot => {
  return { kind, dist: 0, gap: 0, site: 'Gate', radius: 150 }
})
const gone = { check_in: new Date(at('08:00')).toISOString(), check_out: new Date(at('09:00')).toISOString() }

test.each<[string, Partial<EmployeeHome>, Spot, string, string | undefined]>([
  ['on his way to another site', { ...gone, underway: true }, outside, '10:00', 'ويستمر يومك'],
  ['back after hours', gone, inside, '12:30', 'إن عدت إلى العمل فأبلغ الموارد البشرية'],
  ['gone for the day', gone, outside, '12:30', undefined],
  ['still at the gate after the end', gone, inside, '17:01', undefined],
  ['about to begin', {}, inside, '08:00', 'يمكنك التسجيل'],
  ['relieved after 24 hours', { just_left: '2026-02-28T08:00:00' }, inside, '08:03', 'سُجّل انصرافك الساعة 8:00 ص'],
  ['there all day without a press', {}, inside, '17:01', 'ونسيت التسجيل'],
])('whoever is %s reads how his day goes on', (_, day, spot, time, note) => {
  const home = { check_in: null, check_out: null, shift, ot: null, ...day } as EmployeeHome
  const now = at(time)
  const phase = shiftPhase({ state: dayState(home, spot), spot, shift, ot: null, now, leftAt: null })
  const words = buttonWords(home, phase, spot, now)
  expect(words.note ?? 'nothing').toContain(note ?? 'nothing')
})
