import { useMemo } from 'react'
import { useSharedTable } from '../foundation/backend/sharedTables'
import { useTableExists } from '../foundation/backend/useOptionalTenantTable'
import { listState, unreadOf } from '../foundation/backend/useTenantTable'
import { employeesWithoutShift, shiftsInForce } from './shiftInForce'
import { useShiftTable } from './shiftTables'
import { staffOfDays } from './staffOfDays'
import { unitOn } from './unitOn'
import { resolveWorkPolicy, WORK_POLICY_DEFAULTS, type WorkRules } from './workPolicy'

/** Who works which shift on which day, and all that it follows from. The tables are kept from one visit to the next. */
export function useShiftsInForce() {
  const exists = useTableExists('work_shifts')
  const people = useSharedTable('employees')
  const employees = people.rows
  const shifts = useShiftTable('work_shifts')
  const assignments = useShiftTable('shift_assignments')
  const rotations = useShiftTable('shift_rotations')
  const periods = useShiftTable('work_ramadan_periods')
  const holidays = useShiftTable('mobile_holidays')
  const members = useShiftTable('project_members')
  const sites = useShiftTable('work_sites')
  const policies = useShiftTable('work_policies')
  const leavers = useShiftTable('employee_offboardings')
  const unread = unreadOf(people, shifts, assignments, rotations, periods, holidays, members, sites, policies, leavers)

  const known = useMemo(() => {
    const context = { employees, rotations: rotations.rows, members: members.rows, sites: sites.rows }
    return {
      employees,
      active: employees.filter(({ active }) => active !== false),
      shifts: shifts.rows,
      holidays: holidays.rows,
      sites: sites.rows,
      shiftOn: shiftsInForce(assignments.rows, shifts.rows, periods.rows, context),
      withoutShift: (date: string) => employeesWithoutShift(employees, assignments.rows, shifts.rows, date, context),
    }
  }, [employees, shifts.rows, assignments.rows, rotations.rows, periods.rows, holidays.rows, members.rows, sites.rows])
  const staff = useMemo(() => staffOfDays(employees, leavers.rows), [employees, leavers.rows])
  const rulesOf = useMemo(() => {
    const people = new Map(employees.map(employee => [employee.id, employee]))
    const known = new Map<string, WorkRules>()
    return ({ id }: { id: string }, date: string): WorkRules => {
      const employee = people.get(id)
      if (!employee) return WORK_POLICY_DEFAULTS
      const key = [id, unitOn(employee, 'branch_id', date), unitOn(employee, 'department', date)].join('\n')
      const rules = known.get(key) ?? resolveWorkPolicy(policies.rows, employee, date)
      known.set(key, rules)
      return rules
    }
  }, [employees, policies.rows])
  return {
    ...known,
    ...staff,
    /** How the minutes of somebody count on a day. */
    rulesOf,
    /** False where the database lacks shifts, null until that is known. */
    exists,
    /** Until then nobody's shift is sure. */
    loading: Boolean(unread),
    /** Given when some of it couldn't be read: a day would be stored as one without a shift. */
    onRetry: unread && listState(unread).onRetry,
  }
}

export type ShiftsInForce = ReturnType<typeof useShiftsInForce>
export type ShiftOn = ShiftsInForce['shiftOn']
