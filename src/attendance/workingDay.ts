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

/** Until then somebody can still be at yesterday's work, whenever his shift ended. */
const DAWN = 300

/**
 * The working day that a punch belongs to, whether a terminal, a computer or a phone took it. Before noon somebody ends the
 * shift that began the day before, if it lasts until midnight or longer, its end is closer than the start of today's, and he
 * worked that day: it was no day of rest, or he came in its evening all the same. Before dawn it can also be a shift that ended
 * before midnight, if he came for it: `cameOn` tells when ("HH:MM"), also of a day that has its end already. Late in the evening
 * somebody can come for a shift that begins at midnight.
 */
export function workingDay(
  date: string,
  time: string,
  shiftOn: (date: string) => ShiftHours | null,
  cameOn: (date: string) => string | undefined,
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
  const hours = shiftWindow(shift)
  if (!hours) return date
  const came = parseTimeToMinutes(cameOn(before))
  const sinceEnd = Math.abs(minutes - (hours.end - DAY_MINUTES))
  const isNight =
    hours.end >= DAY_MINUTES &&
    (isWorkDay(shift, before) || (came ?? 0) >= HALF_DAY) &&
    sinceEnd <= Math.abs(startOn(date) - minutes)
  // Whoever is called in on a day of rest comes about when he usually does.
  const usualStart = shiftWindow(shiftOn(date))?.start ?? Number.POSITIVE_INFINITY
  const stayed = minutes < DAWN && came !== null && sinceEnd < Math.abs(usualStart - minutes)
  return isNight || stayed ? before : date
}
