import { addDays } from '../foundation/text/dates.ts'
import { DAY_MINUTES, HALF_DAY, isWorkDay, parseTimeToMinutes, type ShiftHours, shiftWindow } from './workShift.ts'

/**
 * The working day that a punch belongs to, whether a terminal, a computer or a phone took it. Before noon somebody ends the
 * night that began the day before, if that day's shift runs past midnight and he worked it: it was no day of rest, or he came
 * in its evening all the same (`cameLate`). So the first early shift after days of rest stays on its own day.
 */
export function workingDay(
  date: string,
  time: string,
  shiftOn: (date: string) => ShiftHours | null,
  cameLate: (date: string) => boolean,
): string {
  const minutes = parseTimeToMinutes(time)
  if (minutes === null || minutes >= HALF_DAY) return date
  const before = addDays(-1, new Date(date))
  const shift = shiftOn(before)
  const endsToday = (shiftWindow(shift)?.end ?? 0) > DAY_MINUTES
  return endsToday && (isWorkDay(shift, before) || cameLate(before)) ? before : date
}

/** Whether a time on the wall lies in the second half of its day. */
export const isLate = (time: string): boolean => (parseTimeToMinutes(time) ?? 0) >= HALF_DAY
