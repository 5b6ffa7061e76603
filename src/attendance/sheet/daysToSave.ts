import { attendanceDay, type CountingRules, type DayStatus } from '../attendanceDay'
import { isMonthLocked, type PaidDays } from '../dayStates'
import type { SentDay, ShownDay } from '../storedDays'
import type { ShiftHours } from '../workShift'

/** A day as somebody wants it. */
export interface WantedDay<Employee extends { id: string }> {
  emp: Employee
  date: string
  status: DayStatus
  /** "HH:MM", or empty. */
  inn?: string
  out?: string
}

type Reason = 'own' | 'locked' | 'reason_first' | 'bad_time'

/**
 * The days to send of those that were wanted, and why the others aren't sent: nobody records his own, payroll has paid them,
 * a day that is over changes only for a reason, and nobody comes at a time that is none.
 */
export function daysToSave<Employee extends { id: string }>(
  wanted: readonly WantedDay<Employee>[],
  known: {
    today: string
    reason: string
    /** Who records them; the owner has no days. */
    me?: string
    paid: readonly PaidDays[]
    rulesOf: (employee: Employee) => CountingRules
    shiftOn: (employee: Employee, date: string) => ShiftHours | null
    dayOf: (employee: Employee, date: string) => ShownDay | undefined
  },
): { days: SentDay[]; refused: { emp: Employee; date: string; why: Reason }[] } {
  const days: SentDay[] = []
  const refused: ReturnType<typeof daysToSave<Employee>>['refused'] = []
  for (const { emp, date, ...rest } of wanted) {
    const before = known.dayOf(emp, date)
    const day = attendanceDay({ shift: known.shiftOn(emp, date), policy: known.rulesOf(emp), date, ...rest })
    if (emp.id === known.me) refused.push({ emp, date, why: 'own' })
    else if (isMonthLocked(known.paid, date, emp.id)) refused.push({ emp, date, why: 'locked' })
    else if (before && date < known.today && !known.reason) refused.push({ emp, date, why: 'reason_first' })
    else if (!day.ok) refused.push({ emp, date, why: 'bad_time' })
    else {
      const edit_reason = before && known.reason ? known.reason : undefined
      days.push({ ...day.row, employee_id: emp.id, date, version: before?.version ?? null, edit_reason })
    }
  }
  return { days, refused }
}
