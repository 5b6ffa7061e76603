import { perList } from '../../foundation/perList'
import { addDays } from '../../foundation/text/dates'
import { num } from '../../foundation/text/numbers'
import { type CountingRules, type DayStatus, paidMinutes, type StoredDay } from '../attendanceDay'
import { approvedLeaveOn, holidayOn, type LeaveRequest } from '../dayStates'
import type { PeriodOfMarks, RemoteDay } from '../storedDays'
import { DAY_MINUTES, isWorkDay, parseTimeToMinutes, type ShiftOfDay } from '../workShift'

/** What a phone writes in place of a site for somebody who works elsewhere. */
export const REMOTE_SITE = 'عن بُعد'

export type BoardState = 'present' | 'late' | 'absent' | 'remote' | 'leave' | 'pending' | 'holiday' | 'off' | 'noshift'

interface Worker {
  id: string
  name: string
  active?: boolean | null
}

/** What is read of a stored day. */
export interface BoardDay extends StoredDay {
  status: DayStatus | null
  check_in: string | null
  check_out?: string | null
  site_name?: string | null
}

export interface BoardInput<Employee extends Worker> {
  employees: readonly Employee[]
  attendance: readonly BoardDay[]
  shiftOn: (employee: Employee, date: string) => ShiftOfDay | null
  rulesOf: (employee: Employee, date: string) => CountingRules
  holidays: readonly { name: string; date_from: string; date_to?: string | null }[]
  remote: readonly RemoteDay[]
  leaves: readonly LeaveRequest[]
}

export interface BoardRow<Employee> {
  employee: Employee
  shift: ShiftOfDay | null
  row?: BoardDay
  remote: boolean
  late: number
  overtime: number
  /** In, and not out yet. */
  openOut: boolean
  state: BoardState
  /** The holiday's name. */
  note?: string
}

const dayKey = ({ employee_id, date }: { employee_id: string; date: string }) => `${employee_id} ${date.slice(0, 10)}`
const daysByKey = perList<BoardDay, Map<string, BoardDay>>(rows => new Map(rows.map(row => [dayKey(row), row])))
const remoteKeys = perList<RemoteDay, Set<string>>(rows => new Set(rows.map(dayKey)))

/** Where everybody stands on a day, at a minute of it; by default the day is over. */
export function liveBoardRows<Employee extends Worker>({
  date,
  nowMin = DAY_MINUTES,
  ...input
}: BoardInput<Employee> & { date: string; nowMin?: number }): BoardRow<Employee>[] {
  const days = daysByKey(input.attendance)
  const remoteDays = remoteKeys(input.remote)
  const holiday = holidayOn(input.holidays, date)

  return input.employees.flatMap(employee => {
    if (employee.active === false) return []
    const shift = input.shiftOn(employee, date)
    const key = dayKey({ employee_id: employee.id, date })
    const row = days.get(key)
    const remote = remoteDays.has(key) || row?.site_name === REMOTE_SITE
    const { late, overtime } = paidMinutes(row ?? {}, holiday && input.rulesOf(employee, date))

    const stateOf = (): BoardState => {
      if (row?.status === 'absent') return 'absent'
      if (row?.check_in) return remote ? 'remote' : late > 0 ? 'late' : 'present'
      if (row?.status === 'leave') return 'leave'
      if (holiday) return 'holiday'
      if (approvedLeaveOn(input.leaves, employee, date)) return 'leave'
      if (!shift) return 'noshift'
      if (!isWorkDay(shift, date)) return 'off'
      if (remote) return 'remote'
      return nowMin <= num(parseTimeToMinutes(shift.start_time)) + num(shift.grace_minutes) ? 'pending' : 'absent'
    }
    const state = stateOf()
    return [
      {
        employee,
        shift,
        row,
        remote,
        late,
        state,
        overtime,
        openOut: Boolean(row?.check_in && !row.check_out),
        note: state === 'holiday' ? holiday?.name : undefined,
      },
    ]
  })
}

const CAME = new Set<BoardState>(['present', 'late', 'remote'])

/** Who belongs to each figure of the board. */
const COUNTED = {
  total: () => true,
  present: ({ state }) => CAME.has(state),
  late: ({ state }) => state === 'late',
  absent: ({ state }) => state === 'absent',
  remote: ({ remote, state }) => remote && state !== 'absent',
  pending: ({ state }) => state === 'pending',
  openOut: ({ openOut }) => openOut,
  overtime: ({ overtime }) => overtime > 0,
} satisfies Record<string, (row: BoardRow<unknown>) => boolean>

export type BoardCounts = Record<keyof typeof COUNTED, number>

export const liveBoardCounts = (rows: readonly BoardRow<unknown>[]): BoardCounts =>
  Object.fromEntries(Object.entries(COUNTED).map(([name, counts]) => [name, rows.filter(counts).length])) as BoardCounts

export interface TrendDay {
  date: string
  present: number
  late: number
  absent: number
}

const NOT_EXPECTED = new Set<BoardState>(['holiday', 'off', 'noshift', 'leave'])

/** How many came on each of the days up to one, the oldest first, as if all of them were over. */
export const liveBoardTrend = <Employee extends Worker>({
  end,
  n = 14,
  ...input
}: BoardInput<Employee> & { end: string; n?: number }): TrendDay[] =>
  Array.from({ length: n }, (_, place) => {
    const date = addDays(place - n + 1, new Date(end))
    const expected = liveBoardRows({ ...input, date }).filter(({ state }) => !NOT_EXPECTED.has(state))
    const { present, late, absent } = liveBoardCounts(expected)
    return { date, present, late, absent }
  })

/** The days of a long period, as far as the trend asks for them. */
export const markedDays = (marks: PeriodOfMarks['days']): BoardDay[] =>
  Object.entries(marks).flatMap(([employee_id, days]) =>
    Object.entries(days).map(
      ([date, mark]): BoardDay => ({
        employee_id,
        date,
        status: mark === 'a' ? 'absent' : mark === 'v' ? 'leave' : 'present',
        check_in: mark === 'a' || mark === 'v' ? null : date,
        late_minutes: mark === 'l' ? 1 : 0,
        site_name: mark === 'r' ? REMOTE_SITE : null,
      }),
    ),
  )
