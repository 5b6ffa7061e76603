import { type CountingRules, type DayRow, type DayStatus, paidMinutes } from './attendanceDay.ts'
import type { LeaveRequest, PaidDays } from './dayStates.ts'

// What the server tells of employees' days, and is sent.

/** A stored day with what tells how it was counted. */
export interface RecordedDay {
  employee_id: string
  date: string
  status: DayStatus | null
  check_in: string | null
  check_out: string | null
  worked_minutes: number | null
  late_minutes: number | null
  early_leave_minutes: number | null
  overtime_minutes: number | null
  shift_id: string | null
  source: 'manual' | 'device' | 'mobile' | null
  /** The office took him for present, at the times of his shift. */
  filled_in: boolean
  edited_at: string | null
  edit_reason: string | null
  /** Changes with every change of the day. */
  version: number
}

/** A stored day as the sheets show it. */
export interface ShownDay extends RecordedDay {
  site_name: string | null
  auth_in: 'biometric' | null
  auth_out: 'biometric' | null
  /** Who saw, after pay had deducted the absence, that he had been there. */
  excused_by: string | null
}

/** Whether a recorded day is paid by the same minutes as its times come to now. */
export function isCountedAs(row: RecordedDay, counted: DayRow, holiday: CountingRules | null): boolean {
  const isTyped = !row.filled_in || counted.check_in !== row.check_in || counted.check_out !== row.check_out
  // Whom the office filled in came by his shift, whatever its hours are by now. Overtime he has only of a day of rest.
  if (!isTyped && !row.overtime_minutes) return true
  const [paid, now] = [row, counted].map(day => paidMinutes(day, holiday))
  return paid.late === now.late && paid.early === now.early && paid.overtime === now.overtime
}

/** Whether people had a hand in a day, which no terminal overwrites then. */
export const isByHand = ({ source, edited_at, edit_reason }: RecordedDay): boolean =>
  source !== 'device' || (edited_at !== null && edit_reason !== 'device')

/** Whether somebody came on a day that is over and never went: nothing but his lateness is counted. */
export const isLeftOpen = (
  { date, check_in, check_out }: Pick<ShownDay, 'date' | 'check_in' | 'check_out'>,
  today: string,
) => check_in !== null && check_out === null && date < today

export interface RemoteDay {
  employee_id: string
  date: string
}

export interface PeriodOfDays {
  /** The clock on the wall, "YYYY-MM-DDTHH:MM". */
  now: string
  days: ShownDay[]
  /** Asked for in the period, whatever the answer was. */
  leaves: LeaveRequest[]
  /** Approved days of work elsewhere. */
  remote: RemoteDay[]
  paid: PaidDays[]
}

/** How somebody came on a day: absent, late, remote, present, or on leave. */
export type DayMark = 'a' | 'l' | 'r' | 'p' | 'v'

export interface PeriodOfMarks {
  leaves: LeaveRequest[]
  remote: RemoteDay[]
  /** By employee and date. */
  days: Record<string, Record<string, DayMark>>
}

/** What a month comes to for an employee, in days and minutes: as long as he was in one branch and department. */
export interface EmployeeMonth {
  employee_id: string
  /** One of these days. */
  date: string
  days: number
  absences: number
  late: number
  early: number
  overtime: number
  overtime_days: { date: string; shift_id: string | null; overtime_minutes: number }[]
}

/** A day to save. It is stored only if it still is what was shown. */
export interface SentDay extends DayRow {
  employee_id: string
  date: string
  /** Of the day that was shown; null where there was none. */
  version: number | null
  edit_reason?: string
  source?: 'device' | 'mobile'
  filled_in?: boolean
  device_id?: string
  site_name?: string | null
}

/** A recorded day that is taken back. */
export interface EmptiedDay extends Pick<SentDay, 'employee_id' | 'date' | 'version' | 'edit_reason'> {
  status: null
}

export interface DayAnswer {
  employee_id: string
  date: string
  saved: boolean
  /** As it stands now. */
  day: ShownDay | null
}

/** By what a terminal knows somebody. */
export interface TerminalNumber {
  device_id: string
  device_user_id: string
}

/** One that is nobody's. */
export interface FreeNumber extends TerminalNumber {
  /** Whether somebody who left had it: what he pressed last isn't his successor's. */
  had: boolean
}

export interface LinkedNumber extends TerminalNumber {
  employee_id: string
  /** Since when it is his; null: ever since, or because it is his code. */
  from_date: string | null
}

/** What somebody pressed under a number of a terminal. */
export interface LinkedPunches extends TerminalNumber {
  /** Null while the number is linked to nobody. */
  employee_id: string | null
  /** Fresh ones lie in the period that was asked for, and made no day yet. */
  punches: { id: string; at: string; fresh: boolean }[]
}
