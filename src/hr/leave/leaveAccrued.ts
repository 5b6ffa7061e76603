import { isIsoDate } from '../../foundation/text/dates.ts'
import { oneDecimal } from '../../foundation/text/numbers.ts'

/** Days of leave a year, by the labour law. */
const ANNUAL_LEAVE_DAYS = 21
const SENIOR_LEAVE_DAYS = 30
/** From then on it is more. */
const SENIOR_MONTHS = 60

/**
 * The leave that somebody has earned by a day: a part of the year's with each whole month of service, and what overtime
 * brought in place of pay.
 */
export function leaveAccrued(hireDate: string | null | undefined, asOf: string, byOvertime = 0): number {
  const [from, to] = [hireDate?.slice(0, 10), asOf.slice(0, 10)]
  if (!isIsoDate(from) || !isIsoDate(to) || to < from) return oneDecimal(byOvertime)
  const [[year, month, day], [toYear, toMonth, toDay]] = [from, to].map(date => date.split('-').map(Number))
  const months = (toYear - year) * 12 + toMonth - month - (toDay < day ? 1 : 0)
  const senior = Math.max(months - SENIOR_MONTHS, 0)
  return oneDecimal(((months - senior) * ANNUAL_LEAVE_DAYS + senior * SENIOR_LEAVE_DAYS) / 12 + byOvertime)
}

/** What is left of it. */
export const leaveLeft = (accrued: number, used: number): number => oneDecimal(accrued - used)
