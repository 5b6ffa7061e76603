import type { Employee } from '../../foundation/backend/schema'
import { leaveAccrued, leaveLeft } from './leaveAccrued'

/** The days of leave that somebody had or still asks for. Old requests know him by his name only. */
export interface LeaveTaken {
  employee_id: string | null
  employee_name: string | null
  used: number
  pending: number
  /** Given by overtime that is compensated by leave. */
  earned?: number
}

/** How much leave everybody has left who works there. */
export function leaveBalances(employees: readonly Employee[], taken: readonly LeaveTaken[], asOf: string) {
  const byId = new Map(taken.map(one => [one.employee_id, one]))
  const byName = new Map(taken.filter(one => !one.employee_id).map(one => [one.employee_name, one]))
  return employees
    .filter(({ active }) => active !== false)
    .map(({ id, name, department, hire_date }) => {
      const own = [byId.get(id), byName.get(name)]
      const sumOf = (kind: 'used' | 'pending' | 'earned') => own.reduce((sum, one) => sum + (one?.[kind] ?? 0), 0)
      const [accrued, used] = [leaveAccrued(hire_date, asOf, sumOf('earned')), sumOf('used')]
      return {
        id,
        name,
        department,
        hire_date,
        accrued,
        used,
        pending: sumOf('pending'),
        balance: leaveLeft(accrued, used),
      }
    })
}

export type LeaveBalance = ReturnType<typeof leaveBalances>[number]
