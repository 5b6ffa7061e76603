import type { Employee } from '../../foundation/backend/schema'
import { isIsoDate } from '../../foundation/text/dates'

/** Days of leave a year, by the labour law. */
const ANNUAL_LEAVE_DAYS = 21
const SENIOR_LEAVE_DAYS = 30
/** From then on it is more. */
const SENIOR_MONTHS = 60

const oneDecimal = (days: number) => Math.round(days * 10) / 10

/** The leave that somebody has earned by a day: a part of the year's with each whole month of service. */
export function leaveAccrued(hireDate: string | null | undefined, asOf: string): number {
  const [from, to] = [hireDate?.slice(0, 10), asOf.slice(0, 10)]
  if (!isIsoDate(from) || !isIsoDate(to) || to < from) return 0
  const [[year, month, day], [toYear, toMonth, toDay]] = [from, to].map(date => date.split('-').map(Number))
  const months = (toYear - year) * 12 + toMonth - month - (toDay < day ? 1 : 0)
  const senior = Math.max(months - SENIOR_MONTHS, 0)
  return oneDecimal(((months - senior) * ANNUAL_LEAVE_DAYS + senior * SENIOR_LEAVE_DAYS) / 12)
}

/** The days of leave that somebody had or still asks for. Old requests know him by his name only. */
export interface LeaveTaken {
  employee_id: string | null
  employee_name: string | null
  used: number
  pending: number
}

/** How much leave everybody has left who works there. */
export function leaveBalances(employees: readonly Employee[], taken: readonly LeaveTaken[], asOf: string) {
  const byId = new Map(taken.map(one => [one.employee_id, one]))
  const byName = new Map(taken.filter(one => !one.employee_id).map(one => [one.employee_name, one]))
  return employees
    .filter(({ active }) => active !== false)
    .map(({ id, name, department, hire_date }) => {
      const own = [byId.get(id), byName.get(name)]
      const sumOf = (kind: 'used' | 'pending') => own.reduce((sum, one) => sum + (one?.[kind] ?? 0), 0)
      const [accrued, used] = [leaveAccrued(hire_date, asOf), sumOf('used')]
      return {
        id,
        name,
        department,
        hire_date,
        accrued,
        used,
        pending: sumOf('pending'),
        balance: oneDecimal(accrued - used),
      }
    })
}

export type LeaveBalance = ReturnType<typeof leaveBalances>[number]
