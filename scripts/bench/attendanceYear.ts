/*
 * Measures the plain calculation of a year of attendance and pay for one employee, without a
 * database or a browser. The lists of a company of 5,000 are made in memory first. `yearOf` then
 * finds the shift of each date, turns working days into attendance rows, and sums up overtime pay
 * less late deductions over twelve months. The first call is timed apart from the later ones.
 */
import { attendanceDay, attendanceMonthSummary } from '../../src/attendance/attendanceDay'
import { dayState } from '../../src/attendance/dayStates'
import { type Assignment, shiftsInForce } from '../../src/attendance/shiftInForce'
import { lateDeduction, overtimeBuckets, overtimePay, resolveWorkPolicy } from '../../src/attendance/workPolicy'
import { addDays } from '../../src/foundation/text/dates'
import { median, milliseconds, type Report, timesOf } from './report'

const EMPLOYEES = 5_000

/** What profiles and payroll ask of one employee, in a company where everybody has a shift of their own. */
export default async function attendanceYear(report: Report): Promise<void> {
  const shift = { id: 'day', start_time: '08:00', end_time: '17:00', break_minutes: 60, grace_minutes: 10 }
  const shifts = [shift, { ...shift, id: 'night', start_time: '22:00', end_time: '06:00' }]
  const employees = Array.from({ length: EMPLOYEES }, (_, at) => ({
    id: `e${at}`,
    name: `Employee ${at}`,
    department: `d${at % 40}`,
    branch_id: `b${at % 9}`,
    salary: 4800,
  }))
  // Six days in all, two of them off. `rotation_offset` starts each employee at one of the six, so
  // that on a given date some work by day, some by night and some not at all.
  const cycle = [
    { shift_id: 'day', days: 2 },
    { shift_id: 'night', days: 2 },
    { shift_id: null, days: 2 },
  ]
  const assignments: Assignment[] = [
    { scope: 'company', shift_id: 'day', from_date: '2025-01-01' },
    ...employees.map(({ id }, at) => ({
      employee_id: id,
      rotation_id: 'cycle',
      rotation_offset: at % 6,
      from_date: '2026-01-01',
    })),
  ]
  const season = { name: 'Ramadan', date_from: '2026-02-18', date_to: '2026-03-19', daily_hours: 6 }
  // Each leave ends seven days after it starts. Employee 310 starts 310 % 300 = 10 days after the
  // first of January, on the 11th; the latest start, 299 days after, still ends within the year.
  const leaves = employees.map(({ id }, at) => ({
    type_code: 'leave',
    status: 'approved',
    requester_employee_id: id,
    payload: {
      date_from: addDays(at % 300, new Date('2026-01-01')),
      date_to: addDays((at % 300) + 7, new Date('2026-01-01')),
    },
  }))
  const holidays = [{ date_from: '2026-09-23', date_to: '2026-09-23' }]
  const dates = Array.from({ length: 365 }, (_, at) => addDays(at, new Date('2026-01-01')))

  const yearOf = (employee: (typeof employees)[number]): number => {
    const context = { employees, rotations: [{ id: 'cycle', name: 'Cycle', steps: cycle }], members: [], sites: [] }
    const shiftOn = shiftsInForce(assignments, shifts, [season], context)
    const rows = dates.flatMap((date, at) => {
      const worked = shiftOn(employee, date)
      // Only dates without a state of their own get a row, and `attendanceDay` may still refuse
      // one. Both cases give an empty list, which `flatMap` drops.
      if (dayState({ shift: worked, date, holidays, leaves, emp: employee }).kind !== 'none') return []
      // Here `at` counts dates, not employees: day shifts start from 08:10 to 08:29, around the 10
      // minutes of grace. Night shifts leave 70 minutes after their end at 06:00, which makes
      // overtime.
      const [inn, out] = worked?.id === 'night' ? ['22:05', '07:10'] : [`08:${10 + (at % 20)}`, '6 م']
      const day = attendanceDay({ policy: null, shift: worked, date, status: 'present', inn, out })
      return day.ok ? [{ ...day.row, employee_id: employee.id, date }] : []
    })
    const policy = resolveWorkPolicy([], employee, '2026-12-31')
    return Array.from({ length: 12 }, (_, at) => `2026-${String(at + 1).padStart(2, '0')}`).reduce((sum, month) => {
      const overtime = overtimeBuckets(rows, employee.id, month, { shifts, holidays, policy })
      const late = lateDeduction(attendanceMonthSummary(rows, employee.id, month), employee, policy)
      return sum + overtimePay(overtime, employee, policy).pay - late
    }, 0)
  }

  const started = performance.now()
  // Must be the very first call, or the work done once for all would be hidden in another.
  yearOf(employees[0])
  const first = performance.now() - started
  let at = 0
  // `++at` starts with the second employee, so each run calculates somebody new and none repeats
  // the first.
  const years = await timesOf(async () => yearOf(employees[++at]), 100)
  report('A year of attendance of one employee', milliseconds(median(years)), 'under 20 ms')
  report('  the first, which sorts out the lists of all', milliseconds(first))
}
