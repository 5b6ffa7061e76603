import { addDays } from '../../foundation/text/dates.ts'
import { num } from '../../foundation/text/numbers.ts'
import type { ShownDay } from '../storedDays.ts'
import { workingDay } from '../workingDay.ts'
import {
  arrivalFor,
  isWholeDay,
  isWorkDay,
  minutesToTime,
  parseTimeToMinutes,
  type ShiftHours,
  shiftWindow,
} from '../workShift.ts'

const MINUTE_MS = 60_000
/** Phones tell by their own clocks when somebody left. */
const CLOCK_ERROR_MS = 60 * MINUTE_MS
const timeOf = (stamp: string | null | undefined): string => stamp?.slice(11, 16) ?? ''

export const instantOf = (date: string, time: string): number => Date.parse(`${date}T${time}:00+03:00`)

/**
 * When somebody came, who can have done so past the midnight on either side of his shift's day. By now he is there: whoever
 * works at night can have been called in for a morning.
 */
export function cameAt(date: string, time: string, shift: ShiftHours | null, now: number): number {
  const [minutes, hours] = [num(parseTimeToMinutes(time)), shiftWindow(shift)]
  const came = instantOf(date, '00:00') + (hours ? arrivalFor(hours, minutes) : minutes) * MINUTE_MS
  return came - now > CLOCK_ERROR_MS ? instantOf(date, time) : came
}

export interface PunchedDay {
  date: string
  inn: string
  out: string
}

/**
 * When somebody came on a day, for whoever asks which one a check-in begins: 24 hours that have their end are over, where he
 * works on the next day too.
 */
export const cameBefore =
  (shiftOn: (date: string) => ShiftHours | null, dayOf: (date: string) => ShownDay | undefined) => (date: string) => {
    const [stored, hours, after] = [dayOf(date), shiftWindow(shiftOn(date)), addDays(1, new Date(date))]
    const isOver = stored?.check_out && hours && isWholeDay(hours) && isWorkDay(shiftOn(after), after)
    return isOver ? undefined : timeOf(stored?.check_in)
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
  const cameOn = way === 'in' ? cameBefore(shiftOn, dayOf) : (day: string) => timeOf(dayOf(day)?.check_in)
  const date = workingDay(today, time, shiftOn, cameOn)
  const stored = dayOf(date)
  const inn = timeOf(stored?.check_in) || (way === 'in' ? time : '')
  if (!inn) return null
  if (way === 'in') return { date, inn, out: timeOf(stored?.check_out) }
  // Nobody leaves before he came, and a day of no minute would read as one of 24 hours.
  const pressed = instantOf(today, time)
  const tooSoon = pressed <= cameAt(date, inn, shiftOn(date), pressed)
  return { date, inn, out: tooSoon ? minutesToTime(num(parseTimeToMinutes(inn)) + 1) : time }
}
