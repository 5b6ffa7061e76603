import type {
  DayAnswer,
  EmployeeMonth,
  EmptiedDay,
  FreeNumber,
  LinkedNumber,
  LinkedPunches,
  PeriodOfDays,
  PeriodOfMarks,
  SentDay,
} from './storedDays'
import type { EmployeeMove } from './unitOn'

declare module '../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'employees.moves': EmployeeMove[]
    /** 0 is Sunday. */
    'work_shifts.work_days': number[]
    /** Latitude and longitude of each corner. */
    'work_sites.polygon': [lat: number, lng: number][]
    'work_sites.employee_ids': string[]
    'work_ramadan_periods.shift_ids': string[]
    /** A step without a shift is rest. */
    attendance_period: PeriodOfDays
    attendance_marks: PeriodOfMarks
    attendance_month: EmployeeMonth[]
    'save_attendance_days.p_days': (SentDay | EmptiedDay)[]
    save_attendance_days: DayAnswer[]
    'att_record_days.p_days': (SentDay & { punches: string[] })[]
    att_record_days: DayAnswer[]
    'att_excuse_days.p_days': { employee_id: string; date: string; punches: string[] }[]
    att_period_punches: LinkedPunches[]
    att_unlinked: FreeNumber[]
    att_linked: LinkedNumber[]
    'att_import_punches.p_punches': { user: string; at: string; dir?: 'in' | 'out' }[]
    att_import_punches: { inserted: number; duplicates: number; rejected: number }
    'shift_rotations.steps': { shift_id: string | null; days: number }[]
  }
}
