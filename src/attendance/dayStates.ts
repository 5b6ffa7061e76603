import { hrRequestStage } from '../foundation/collaboration/hrRequests.ts'
import { groupBy, perList } from '../foundation/perList.ts'
import type { DayStatus } from './attendanceDay.ts'
import { DAY_MINUTES, HALF_DAY, isWorkDay, minutesToTime, parseTimeToMinutes, type ShiftHours } from './workShift.ts'
import { parseClockText } from './zoneMath.ts'

/** What a day can be, as the attendance sheet shows it; `mark` stands in the small boxes of its month. */
export const DAY_STATES = {
  present: { ar: 'حاضر', en: 'Present', mark: 'ح', colour: 'green' },
  absent: { ar: 'غائب', en: 'Absent', mark: 'غ', colour: 'red' },
  leave: { ar: 'إجازة', en: 'Leave', mark: 'إ', colour: 'sky' },
  leave_auto: { ar: 'إجازة معتمدة', en: 'Approved leave', mark: 'إ', colour: 'pale sky' },
  holiday: { ar: 'عطلة رسمية', en: 'Holiday', mark: 'ع', colour: 'violet' },
  rest: { ar: 'راحة أسبوعية', en: 'Weekly rest', mark: 'ر', colour: 'grey' },
  none: { ar: 'غير مسجل', en: 'Unrecorded', mark: '·', colour: 'amber' },
} as const

export type DayStateKey = keyof typeof DAY_STATES

interface Holiday {
  date_from: string
  /** Empty: one day. */
  date_to?: string | null
}

export const holidayOn = <Row extends Holiday>(holidays: readonly Row[], date: string): Row | null =>
  holidays.find(({ date_from, date_to }) => date_from <= date && date <= (date_to || date_from)) ?? null

/** What is read of a request of the workflow. */
interface WorkflowLeave {
  type_code: string
  status: string
  requester_employee_id?: string | null
  requester_name?: string | null
  payload: Record<string, unknown>
  /** The departmental request that it was made of. */
  legacy_hr_request_id?: string | null
}

/** What is read of a departmental request; phones ask for leave by these. */
interface DepartmentalLeave {
  id: string
  type: string
  status: string
  employee_id?: string | null
  employee_name?: string | null
  date_from?: string | null
  date_to?: string | null
}

export type LeaveRequest = WorkflowLeave | DepartmentalLeave

const isWorkflow = (request: LeaveRequest): request is WorkflowLeave => 'type_code' in request

const isApprovedLeave = (request: LeaveRequest): boolean =>
  isWorkflow(request)
    ? request.type_code === 'leave' && request.status === 'approved'
    : request.type === 'leave' && hrRequestStage(request.status) === 'approved_and_active'

/** The id of who asked; the name only where there is none. */
const askedBy = (request: LeaveRequest): string =>
  (isWorkflow(request)
    ? request.requester_employee_id || request.requester_name
    : request.employee_id || request.employee_name) || ''

const daysOf = (request: LeaveRequest): [from: unknown, to: unknown] =>
  isWorkflow(request) ? [request.payload.date_from, request.payload.date_to] : [request.date_from, request.date_to]

const leaveByPerson = perList<LeaveRequest, Map<string, LeaveRequest[]>>(requests => {
  // What was carried over into the workflow is decided there.
  const elsewhere = new Set(
    requests.filter(isWorkflow).flatMap(request => (isApprovedLeave(request) ? [] : request.legacy_hr_request_id)),
  )
  const approved = requests.filter(
    request => isApprovedLeave(request) && (isWorkflow(request) || !elsewhere.has(request.id)),
  )
  return groupBy(approved, askedBy)
})

/** The approved leave of an employee on a day, whichever way it was asked for: requests of both kinds go in, in one list. */
export const approvedLeaveOn = (
  requests: readonly LeaveRequest[],
  employee: { id: string; name: string },
  date: string,
): LeaveRequest | null =>
  [employee.id, employee.name]
    .flatMap(person => leaveByPerson(requests).get(person) ?? [])
    .find(request => {
      const [from, to] = daysOf(request)
      return typeof from === 'string' && typeof to === 'string' && from <= date && date <= to
    }) ?? null

/** What a day shows: what was recorded, else why nobody is expected, else that it is still to be recorded. */
export function dayState<Row extends { status?: DayStatus | null }>({
  row,
  shift,
  date,
  holidays,
  leaves,
  emp,
}: {
  row?: Row | null
  shift: ShiftHours | null
  date: string
  holidays: readonly Holiday[]
  leaves: readonly LeaveRequest[]
  emp: { id: string; name: string }
}): { kind: DayStateKey; row?: Row } {
  if (row) return { kind: row.status ?? 'present', row }
  if (holidayOn(holidays, date)) return { kind: 'holiday' }
  if (approvedLeaveOn(leaves, emp, date)) return { kind: 'leave_auto' }
  if (shift && !isWorkDay(shift, date)) return { kind: 'rest' }
  return { kind: 'none' }
}

/** Whether a shift is still to come ("YYYY-MM-DD HH:MM" is now): nobody was there for tonight's by noon. */
export const isToCome = (shift: ShiftHours | null, date: string, now: string): boolean =>
  shift !== null && `${date} ${shift.start_time}` > now

/** Days that payroll has paid. A run that kept none took its whole month, of everybody. */
export interface PaidDays {
  month: string
  date_from?: string
  date_to?: string
  employees?: string[]
}

const paidByPerson = perList<PaidDays, Map<string, PaidDays[]>>(runs => {
  const people = runs.flatMap(run => (run.employees ?? ['']).map(id => ({ id, run })))
  return new Map([...groupBy(people, ({ id }) => id)].map(([id, days]) => [id, days.map(({ run }) => run)]))
})

/** Whether a day of somebody was paid, and so keeps its attendance. */
export const isMonthLocked = (paid: readonly PaidDays[], date: string, employeeId = ''): boolean =>
  ['', employeeId].some(id =>
    paidByPerson(paid)
      .get(id)
      ?.some(({ month, date_from, date_to }) =>
        date_from && date_to ? date_from <= date && date <= date_to : month.slice(0, 7) === date.slice(0, 7),
      ),
  )

/** What an untouched day is filled with. */
export const defaultTimes = (shift: ShiftHours | null): { inn: string; out: string } =>
  shift ? { inn: shift.start_time.slice(0, 5), out: shift.end_time.slice(0, 5) } : { inn: '08:00', out: '' }

/**
 * The check-out that was meant: a bare 5 after a check-in at 08:00 is 17:00, unless that would be a night's work, which lasts no
 * longer than `longest`.
 */
export function fixEveningTime(typedIn: string, typedOut: string, longest = HALF_DAY): string {
  const out = parseClockText(typedOut)
  const [arrived, left] = [parseTimeToMinutes(parseClockText(typedIn)), parseTimeToMinutes(out)]
  if (arrived === null || left === null || /\p{L}/u.test(typedOut)) return out
  const evening = left <= arrived && left + DAY_MINUTES - arrived > longest && left < HALF_DAY
  return evening ? minutesToTime(left + HALF_DAY) : out
}
