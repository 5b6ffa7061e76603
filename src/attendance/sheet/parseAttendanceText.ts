import { isIsoDate } from '../../foundation/text/dates'
import type { DayStatus } from '../attendanceDay'
import { parseClockText } from '../zoneMath'

interface Person {
  id: string
  name: string
  employee_code?: string | null
  code?: string | null
  full_name?: string | null
}

export interface PastedDay<Employee> {
  /** Among the lines that aren't empty. */
  line: number
  emp?: Employee
  date: string
  inn: string
  out: string
  status: DayStatus
  err: 'employee' | 'date' | 'in' | 'out' | ''
}

const STATUSES: Record<string, DayStatus | undefined> = {
  ...{ غ: 'absent', غائب: 'absent', absent: 'absent', a: 'absent' },
  ...{ إ: 'leave', ا: 'leave', إجازة: 'leave', اجازة: 'leave', leave: 'leave', l: 'leave' },
}

/** As it stands, or with the day first. */
function readDate(text: string): string {
  const [, day, month, year] = /^(\d\d?)[/-](\d\d?)[/-](\d{4})$/.exec(text) ?? []
  const date = year ? `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}` : text
  return isIsoDate(date) ? date : ''
}

/** The days that were copied from a spreadsheet: employee, date, in, out and status. */
export function parseAttendanceText<Employee extends Person>(
  text: string,
  employees: readonly Employee[],
): PastedDay<Employee>[] {
  const known = new Map<string, Employee>()
  for (const employee of employees) {
    const { employee_code, code, id, name, full_name } = employee
    for (const called of [employee_code, code, id, name, full_name]) {
      const key = called?.toLowerCase()
      if (key && !known.has(key)) known.set(key, employee)
    }
  }

  const lines = text
    .split('\n')
    .map(line => line.trim())
    .filter(line => line !== '')
    .map((line, place) => ({ line: place + 1, cells: line.split(/[\t;,]/).map(cell => cell.trim()) }))
  const title = lines[0]?.cells[1] ?? ''
  const headed = /\p{L}/u.test(title) && !/\d/.test(title)
  return (headed ? lines.slice(1) : lines).map(({ line, cells }) => {
    const [called = '', day = '', typedIn = '', typedOut = '', word = ''] = cells
    const emp = known.get(called.toLowerCase())
    const date = readDate(day)
    const status = STATUSES[word.toLowerCase()] ?? 'present'
    const [inn, out] = [parseClockText(typedIn), parseClockText(typedOut)]
    const err = !emp ? 'employee' : !date ? 'date' : status === 'present' && !inn ? 'in' : typedOut && !out ? 'out' : ''
    return { line, emp, date, inn, out, status, err }
  })
}

/** What the template file holds: two days to write over. */
export const attendanceTemplate = (today: string): string =>
  `\ufeffemployee,date,in,out,status\nE001,${today},0800,1700,present\nE002,${today},,,absent\n`
