import { num } from '../../foundation/text/numbers.ts'
import type { ShownDay } from '../storedDays.ts'
import { workingDay } from '../workingDay.ts'
import { DAY_MINUTES, EARLIEST, minutesToTime, parseTimeToMinutes, type ShiftHours, shiftWindow } from '../workShift.ts'

const DAY_MS = 86_400_000
const timeOf = (stamp: string | null | undefined): string => stamp?.slice(11, 16) ?? ''

export const instantOf = (date: string, time: string): number => Date.parse(`${date}T${time}:00+03:00`)

/** When somebody came: late for a night, on its second day, and early for a shift that begins at midnight, the day before. */
export function cameAt(date: string, time: string, shift: ShiftHours | null): number {
  const [minutes, hours] = [num(parseTimeToMinutes(time)), shiftWindow(shift)]
  const after = hours && hours.end - DAY_MINUTES > minutes
  const before = hours && minutes >= hours.end && hours.start + DAY_MINUTES - minutes <= EARLIEST
  return instantOf(date, time) + (after ? DAY_MS : before ? -DAY_MS : 0)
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
