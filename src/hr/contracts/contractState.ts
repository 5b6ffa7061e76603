import type { Employee, EmploymentContract } from '../../foundation/backend/schema'
import type { StatusTable } from '../../foundation/records/statuses'
import { daysUntil } from '../../foundation/records/validity'

/** From how many days before its end a contract asks to be renewed. */
const CONTRACT_EXPIRY_DAYS = 60
/** From how many days before its end a probation asks for a decision. */
const PROBATION_ALERT_DAYS = 14

export const CONTRACT_TYPES = {
  fixed: { ar: 'محدد المدة', en: 'Fixed term' },
  open: { ar: 'غير محدد المدة', en: 'Open-ended' },
  part_time: { ar: 'دوام جزئي', en: 'Part time' },
  trial: { ar: 'تجربة', en: 'Trial' },
  seasonal: { ar: 'موسمي', en: 'Seasonal' },
}

/** What becomes of a contract by what is done with it. */
export const CONTRACT_STATUSES: StatusTable<EmploymentContract['status']> = {
  active: { ar: 'ساري', en: 'Active', tone: 'good', next: ['renewed', 'terminated'] },
  renewed: { ar: 'مجدَّد', en: 'Renewed', tone: 'none', next: [] },
  terminated: { ar: 'مُنهى', en: 'Terminated', tone: 'none', next: [] },
}

/** The same with what follows from the calendar. */
export const CONTRACT_STATES: StatusTable<EmploymentContract['status'] | 'expiring' | 'expired' | 'probation'> = {
  ...CONTRACT_STATUSES,
  expiring: { ar: 'ينتهي قريبًا', en: 'Expiring', tone: 'warn' },
  expired: { ar: 'منتهٍ', en: 'Expired', tone: 'risk' },
  probation: { ar: 'تجربة تنتهي', en: 'Probation ending', tone: 'warn' },
}
export type ContractState = keyof typeof CONTRACT_STATES

type Term = Pick<EmploymentContract, 'status' | 'end_date' | 'probation_end'>

/** How a contract stands today, with the days that are left of it and of the probation. */
export function contractState({ status, end_date, probation_end }: Term, today: string) {
  const daysLeft = daysUntil(end_date, today)
  const probLeft = daysUntil(probation_end, today)
  const stateToday = (): ContractState => {
    if (status !== 'active') return status
    if (daysLeft !== null && daysLeft < 0) return 'expired'
    if (daysLeft !== null && daysLeft <= CONTRACT_EXPIRY_DAYS) return 'expiring'
    return probLeft !== null && probLeft >= 0 && probLeft <= PROBATION_ALERT_DAYS ? 'probation' : 'active'
  }
  return { state: stateToday(), daysLeft, probLeft }
}

/** The contracts in force, those that need somebody, and who works without one. */
export function employeeContractSummary(
  contracts: readonly (Term & Pick<EmploymentContract, 'employee_id'>)[],
  employees: readonly Employee[],
  today: string,
) {
  const current = contracts.filter(({ status }) => status === 'active')
  const states = current.map(contract => contractState(contract, today).state)
  const covered = new Set(current.map(({ employee_id }) => employee_id))
  return {
    total: current.length,
    expiring: states.filter(state => state === 'expiring').length,
    expired: states.filter(state => state === 'expired').length,
    withoutContract: employees.filter(({ id, active }) => active !== false && !covered.has(id)),
  }
}
