import type { ShownDay } from '../storedDays.ts'
import { isLate, workingDay } from '../workingDay.ts'
import type { ShiftHours } from '../workShift.ts'

const timeOf = (stamp: string | null | undefined): string => stamp?.slice(11, 16) ?? ''

/**
 * The working day that somebody's press at a moment ("YYYY-MM-DDTHH:MM") goes into, and its times by then. The first check-in
 * of a day stays, and the last check-out counts. Null: nobody goes before he came.
 */
export function punchedDay(
  way: 'in' | 'out',
  now: string,
  shiftOn: (date: string) => ShiftHours | null,
  dayOf: (date: string) => ShownDay | undefined,
): { date: string; inn: string; out: string } | null {
  const [today, time] = [now.slice(0, 10), timeOf(now)]
  const date = workingDay(today, time, shiftOn, day => isLate(timeOf(dayOf(day)?.check_in)))
  const stored = dayOf(date)
  const inn = timeOf(stored?.check_in) || (way === 'in' ? time : '')
  return inn ? { date, inn, out: way === 'out' ? time : timeOf(stored?.check_out) } : null
}
