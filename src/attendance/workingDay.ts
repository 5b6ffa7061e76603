import { addDays } from '../foundation/text/dates.ts'
import {
  DAY_MINUTES,
  EARLIEST,
  HALF_DAY,
  isWorkDay,
  parseTimeToMinutes,
  type ShiftHours,
  shiftWindow,
} from './workShift.ts'

/**
 * The working day that a punch belongs to, whether a terminal, a computer or a phone took it. Before noon somebody ends the
 * shift that began the day before, if it lasts until midnight or longer, its end is closer than the start of today's, and he
 * worked that day: it was no day of rest, or he came in its evening all the same (`cameLate`). Late in the evening somebody
 * can come for a shift that begins at midnight.
 */
export function workingDay(
  date: string,
  time: string,
  shiftOn: (date: string) => ShiftHours | null,
  cameLate: (date: string) => boolean,
): string {
  const minutes = parseTimeToMinutes(time)
  if (minutes === null) return date
  const startOn = (day: string) => {
    const shift = shiftOn(day)
    return (isWorkDay(shift, day) ? shiftWindow(shift)?.start : null) ?? Number.POSITIVE_INFINITY
  }
  if (minutes >= HALF_DAY) {
    const after = addDays(1, new Date(date))
    return startOn(after) + DAY_MINUTES - minutes <= EARLIEST ? after : date
  }
  const before = addDays(-1, new Date(date))
  const shift = shiftOn(before)
  const end = (shiftWindow(shift)?.end ?? 0) - DAY_MINUTES
  const isOfYesterday =
    end >= 0 &&
    (isWorkDay(shift, before) || cameLate(before)) &&
    Math.abs(minutes - end) <= Math.abs(startOn(date) - minutes)
  return isOfYesterday ? before : date
}

/** Whether a time on the wall lies in the second half of its day. */
export const isLate = (time: string): boolean => (parseTimeToMinutes(time) ?? 0) >= HALF_DAY
