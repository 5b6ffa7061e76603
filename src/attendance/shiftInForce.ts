import { groupBy, perList } from '../foundation/perList.ts'
import { diffDays } from '../foundation/text/dates.ts'
import { num } from '../foundation/text/numbers.ts'
import { newestFirst } from '../foundation/text/order.ts'
import { type InUnits, unitOn } from './unitOn.ts'
import { type SeasonalHours, type ShiftHours, type ShiftOfDay, seasonalShift, weekdayOfIso } from './workShift.ts'

export type ShiftScope = 'company' | 'branch' | 'department' | 'project' | 'site' | 'employee'

/** The closer to the employee, the sooner it holds. */
export const SCOPE_RANK: Record<ShiftScope, number> = {
  employee: 1,
  project: 2,
  site: 3,
  department: 4,
  branch: 5,
  company: 6,
}

export interface Assignment {
  created_at?: string
  /** None: an employee. */
  scope?: ShiftScope | null
  scope_id?: string | null
  employee_id?: string | null
  shift_id?: string | null
  rotation_id?: string | null
  rotation_offset?: number | null
  from_date: string
  to_date?: string | null
}

export interface Rotation {
  id: string
  name: string
  active?: boolean
  /** A step without a shift is rest. */
  steps: { shift_id: string | null; days: number }[]
}

interface Worker extends InUnits {
  id: string
  active?: boolean | null
}

interface Membership {
  project_id: string
  employee_id: string
  from_date: string
  to_date?: string | null
}

/** What assignments to a project, a site, a department or a branch need to know. */
export interface ShiftContext {
  employees: readonly Worker[]
  rotations: readonly Rotation[]
  members: readonly Membership[]
  sites: readonly { id: string; active?: boolean; employee_ids?: string[] | null }[]
}

const scopeOf = ({ scope }: Assignment): ShiftScope => scope ?? 'employee'
const employeesById = perList<Worker, Map<string, Worker>>(rows => new Map(rows.map(row => [row.id, row])))
const membershipsOf = perList<Membership, Map<string, Membership[]>>(rows => groupBy(rows, row => row.employee_id))
/** Those for more than one employee stand under ''. */
const assignmentsOf = perList<Assignment, Map<string, Assignment[]>>(rows =>
  groupBy(rows, row => (scopeOf(row) === 'employee' && row.employee_id) || ''),
)

const covers = (period: { from_date: string; to_date?: string | null }, date: string): boolean =>
  period.from_date <= date && (!period.to_date || date <= period.to_date)

/** Whether an assignment is for an employee on a day. A closer one can still take its place. */
export function assignmentApplies(
  assignment: Assignment,
  employeeId: string,
  date: string,
  { employees, members, sites }: ShiftContext,
): boolean {
  if (!covers(assignment, date)) return false
  const target = assignment.scope_id
  const isIn = (unit: 'branch_id' | 'department') => {
    const employee = employeesById(employees).get(employeeId)
    return Boolean(target && employee && unitOn(employee, unit, date) === target)
  }
  switch (scopeOf(assignment)) {
    case 'employee':
      return assignment.employee_id === employeeId
    case 'company':
      return true
    case 'department':
      return isIn('department')
    case 'branch':
      return isIn('branch_id')
    case 'project':
      return (membershipsOf(members).get(employeeId) ?? []).some(
        member => member.project_id === target && covers(member, date),
      )
    case 'site':
      return sites.some(
        ({ id, active, employee_ids }) =>
          id === target && active !== false && Boolean(employee_ids?.includes(employeeId)),
      )
    default:
      return false
  }
}

/** The shift that a rotation gives on a day. A day of rest bears the hours of the first shift, and is no work day. */
export function rotationShiftOn<Shift extends ShiftHours>(
  assignment: Assignment,
  rotations: readonly Rotation[],
  shifts: readonly Shift[],
  date: string,
): ShiftOfDay<Shift> | null {
  const rotation = rotations.find(({ id, active }) => id === assignment.rotation_id && active !== false)
  const steps = (rotation?.steps ?? []).map(step => ({ ...step, days: Math.max(0, Math.trunc(num(step.days))) }))
  const length = steps.reduce((sum, { days }) => sum + days, 0)
  const weekday = weekdayOfIso(date)
  if (!rotation || length === 0 || weekday === null) return null

  const since = diffDays(assignment.from_date, date) + num(assignment.rotation_offset)
  let day = ((since % length) + length) % length
  const step = steps.find(({ days }) => {
    day -= days
    return day < 0
  })
  const shiftId = step?.shift_id || steps.find(({ shift_id }) => shift_id)?.shift_id
  const shift = shifts.find(({ id }) => id === shiftId)
  if (!shift) return null
  return step?.shift_id
    ? { ...shift, work_days: [weekday], _rotation: rotation.name }
    : { ...shift, work_days: [(weekday + 1) % 7], _rest: true }
}

/** The closest assignment first, of equal ones the latest. */
const byPrecedence = (one: Assignment, other: Assignment): number =>
  SCOPE_RANK[scopeOf(one)] - SCOPE_RANK[scopeOf(other)] ||
  newestFirst(one.from_date, other.from_date) ||
  newestFirst(one.created_at, other.created_at)

/** The shift of an employee on a day. Where the assignment that holds leads to none, no other takes its place. */
export function resolveShift<Shift extends ShiftHours>(
  assignments: readonly Assignment[],
  shifts: readonly Shift[],
  employeeId: string,
  date: string,
  context: ShiftContext,
): ShiftOfDay<Shift> | null {
  const [assignment] = [employeeId, '']
    .flatMap(key => assignmentsOf(assignments).get(key) ?? [])
    .filter(row => assignmentApplies(row, employeeId, date, context))
    .sort(byPrecedence)
  if (!assignment) return null
  if (assignment.rotation_id) return rotationShiftOn(assignment, context.rotations, shifts, date)
  return shifts.find(({ id }) => id === assignment.shift_id) ?? null
}

/** The employees who work and whom no shift is for. */
export const employeesWithoutShift = <Employee extends Worker>(
  employees: readonly Employee[],
  assignments: readonly Assignment[],
  shifts: readonly ShiftHours[],
  date: string,
  context: Omit<ShiftContext, 'employees'> & Partial<ShiftContext>,
): Employee[] =>
  employees.filter(
    ({ id, active }) => active !== false && !resolveShift(assignments, shifts, id, date, { employees, ...context }),
  )

/** Gives the `shiftOn` of a screen: the shift of an employee on a day, with the hours of its season. */
export const shiftsInForce =
  <Shift extends ShiftHours>(
    assignments: readonly Assignment[],
    shifts: readonly Shift[],
    periods: readonly SeasonalHours[],
    context: ShiftContext,
  ) =>
  ({ id }: { id: string }, date: string): ShiftOfDay<Shift> | null =>
    seasonalShift(resolveShift(assignments, shifts, id, date, context), date, periods)
