import { num } from '../../foundation/text/numbers.ts'
import type { ShownDay } from '../storedDays.ts'
import { workingDay } from '../workingDay.ts'
import { arrivalFor, minutesToTime, parseTimeToMinutes, type ShiftHours, shiftWindow } from '../workShift.ts'

const MINUTE_MS = 60_000
const timeOf = (stamp: string | null | undefined): string => stamp?.slice(11, 16) ?? ''

export const instantOf = (date: string, time: string): number => Date.parse(`${date}T${time}:00+03:00`)

/** When somebody came, who can have done so past the midnight on either side of his shift's day. */
export function cameAt(date: string, time: string, shift: ShiftHours | null): number {
  const [minutes, hours] = [num(parseTimeToMinutes(time)), shiftWindow(shift)]
  return instantOf(date, '00:00') + (hours ? arrivalFor(hours, minutes) : minutes) * MINUTE_MS
}

export interface PunchedDay {
  date: string
  inn: string
  out: string
}

/**
 * The working day that somebody's press at a moment ("YYYY-MM-DDTHH:MM") goes into, and its times by then. The first check-in
 * of a day stays, and the last check-out counts. Null: nobody goes before he came.
 */
export function punchedDay(
  way: 'in' | 'out',
  now: string,
  shiftOn: (date: string) => ShiftHours | null,
  dayOf: (date: string) => ShownDay | undefined,
): PunchedDay | null {
  const [today, time] = [now.slice(0, 10), timeOf(now)]
  const date = workingDay(today, time, shiftOn, day => timeOf(dayOf(day)?.check_in))
  const stored = dayOf(date)
  const inn = timeOf(stored?.check_in) || (way === 'in' ? time : '')
  if (!inn) return null
  if (way === 'in') return { date, inn, out: timeOf(stored?.check_out) }
  // Nobody leaves before he came, and a day of no minute would read as one of 24 hours.
  const tooSoon = instantOf(today, time) <= cameAt(date, inn, shiftOn(date))
  return { date, inn, out: tooSoon ? minutesToTime(num(parseTimeToMinutes(inn)) + 1) : time }
}
