import { attendanceDay, type CountingRules, type DayStatus } from '../attendanceDay'
import { isMonthLocked, type PaidDays } from '../dayStates'
import { type EmptiedDay, isByHand, isCountedAs, type RecordedDay, type SentDay } from '../storedDays'
import type { ShiftHours } from '../workShift'

/** A day as somebody wants it. */
export interface WantedDay<Employee extends { id: string }> {
  emp: Employee
  date: string
  /** Null: it isn't recorded any more. */
  status: DayStatus | null
  /** "HH:MM", or empty. */
  inn?: string
  out?: string
  /** Whether nobody typed these times: they are those of his shift. */
  filled_in?: boolean
  /** Why it changes, in place of what the user wrote for all. */
  reason?: string
}

/** For whoever reads it later, in either language. */
const RECOUNT = 'احتُسب من جديد حسب الوردية / Counted anew by the shift'

/**
 * How to save a recorded day again whose minutes are others by now, because the shift, its hours of a season or the policy
 * were entered after it. Its times stay as they are.
 */
export function recountOf(
  row: RecordedDay | undefined,
  shift: ShiftHours | null,
  policy: CountingRules,
  isHoliday: boolean,
): (Pick<WantedDay<never>, 'inn' | 'out' | 'filled_in' | 'reason'> & { status: DayStatus }) | null {
  if (row?.status !== 'present' || !row.check_in) return null
  const times = { status: row.status, inn: row.check_in.slice(11, 16), out: row.check_out?.slice(11, 16) ?? '' }
  const day = attendanceDay({ shift, policy, date: row.date, ...times })
  if (!day.ok || isCountedAs(row, day.row, isHoliday ? policy : null)) return null
  // A terminal can still tell when he really went.
  return { ...times, filled_in: row.filled_in, reason: isByHand(row) ? RECOUNT : 'device' }
}

type Reason = 'own' | 'locked' | 'future_day' | 'reason_first' | 'bad_time'

/**
 * The days to send of those that were wanted, and why the others aren't sent: nobody records his own, payroll has paid them,
 * nobody came yet on a day that is still to come, a day that is over changes only for a reason, and nobody comes at a time
 * that is none.
 */
export function daysToSave<Employee extends { id: string }>(
  wanted: readonly WantedDay<Employee>[],
  known: {
    today: string
    reason: string
    /** Who records them; the owner has no days. */
    me?: string
    paid: readonly PaidDays[]
    rulesOf: (employee: Employee, date: string) => CountingRules
    shiftOn: (employee: Employee, date: string) => ShiftHours | null
    dayOf: (employee: Employee, date: string) => RecordedDay | undefined
  },
): { days: (SentDay | EmptiedDay)[]; refused: { emp: Employee; date: string; why: Reason }[] } {
  const days: (SentDay | EmptiedDay)[] = []
  const refused: ReturnType<typeof daysToSave<Employee>>['refused'] = []
  for (const { emp, date, reason = known.reason, status, filled_in, ...times } of wanted) {
    const before = known.dayOf(emp, date)
    const rules = { shift: known.shiftOn(emp, date), policy: known.rulesOf(emp, date) }
    const day = status ? attendanceDay({ ...rules, date, status, ...times }) : { ok: true as const, row: { status } }
    if (emp.id === known.me) refused.push({ emp, date, why: 'own' })
    else if (isMonthLocked(known.paid, date, emp.id)) refused.push({ emp, date, why: 'locked' })
    else if (date > known.today && (status === 'present' || status === 'absent'))
      refused.push({ emp, date, why: 'future_day' })
    else if (before && date < known.today && !reason) refused.push({ emp, date, why: 'reason_first' })
    else if (!day.ok) refused.push({ emp, date, why: 'bad_time' })
    else {
      const edit_reason = before && reason ? reason : undefined
      const change = { employee_id: emp.id, date, version: before?.version ?? null, edit_reason }
      days.push({ ...day.row, ...change, ...(filled_in && { filled_in }) })
    }
  }
  return { days, refused }
}
