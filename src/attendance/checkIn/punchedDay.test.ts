import { expect, test } from 'vitest'
import type { ShownDay } from '../storedDays'
import { punchedDay } from './punchedDay'

const day = { id: 'd', start_time: '08:00', end_time: '17:00' }
const midnight = { id: 'm', start_time: '00:00', end_time: '08:00' }
const evening = { id: 'e', start_time: '15:00', end_time: '23:00' }
const night = { id: 'n', start_time: '22:00', end_time: '06:00' }
const stored = (date: string, inn: string, out = '') =>
  [date, { check_in: `${date}T${inn}:00`, check_out: out && `${date}T${out}:00` } as ShownDay] as const
const [MONDAY, TUESDAY, SATURDAY, SUNDAY] = ['2026-10-19', '2026-10-20', '2026-10-24', '2026-10-25']

test.each([
  ['the first press', 'in', `${TUESDAY}T08:03`, day, [], `${TUESDAY} 08:03-`],
  ['a second check-in keeps the first', 'in', `${TUESDAY}T09:00`, day, [stored(TUESDAY, '08:03')], `${TUESDAY} 08:03-`],
  ['out before in', 'out', `${TUESDAY}T17:00`, day, [], null],
  ['the last out', 'out', `${TUESDAY}T17:30`, day, [stored(TUESDAY, '08:03', '17:00')], `${TUESDAY} 08:03-17:30`],
  ['a night ends on its own day', 'out', `${TUESDAY}T06:00`, night, [stored(MONDAY, '21:58')], `${MONDAY} 21:58-06:00`],
  [
    'past midnight after an evening that was closed',
    'out',
    `${TUESDAY}T00:20`,
    evening,
    [stored(MONDAY, '15:00', '23:00')],
    `${MONDAY} 15:00-00:20`,
  ],
  ['in and out within a minute', 'out', `${TUESDAY}T08:03`, day, [stored(TUESDAY, '08:03')], `${TUESDAY} 08:03-08:04`],
  ['early for midnight', 'out', `${TUESDAY}T08:01`, midnight, [stored(TUESDAY, '23:50')], `${TUESDAY} 23:50-08:01`],
  ['an early shift after a rest', 'in', `${SATURDAY}T06:55`, night, [], `${SATURDAY} 06:55-`],
  [
    'a morning for which somebody who works at night was called in',
    'out',
    `${SATURDAY}T13:00`,
    night,
    [stored(SATURDAY, '09:00')],
    `${SATURDAY} 09:00-13:00`,
  ],
  [
    'the same, and his night after it',
    'out',
    '2026-10-26T06:00',
    night,
    [stored(SUNDAY, '09:00', '12:00')],
    `${SUNDAY} 09:00-06:00`,
  ],
] as const)('%s', (_, way, now, shift, days, expected) => {
  const known = new Map<string, ShownDay>(days)
  const punched = punchedDay(
    way,
    now,
    () => shift,
    date => known.get(date),
  )
  expect(punched && `${punched.date} ${punched.inn}-${punched.out}`).toBe(expected)
})
