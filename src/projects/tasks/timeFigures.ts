import type { ProjectTask, ProjectTimeEntry } from '../../foundation/backend/schema'
import type { Bilingual } from '../../foundation/text/language'
import { num, oneDecimal } from '../../foundation/text/numbers'

type Logged = Pick<ProjectTimeEntry, 'employee_name' | 'task_id' | 'hours'>
type Estimated = Pick<ProjectTask, 'id' | 'title' | 'estimated_hours'>

/** What was worked on a project, by whom, and on which tasks it was more than was thought. */
export function timeFigures(entries: readonly Logged[], tasks: readonly Estimated[]) {
  const byPerson = new Map<string, number>()
  const byTask = new Map<string | null, number>()
  let total = 0
  for (const { employee_name, task_id, hours } of entries) {
    total += hours
    byPerson.set(employee_name, (byPerson.get(employee_name) ?? 0) + hours)
    byTask.set(task_id, (byTask.get(task_id) ?? 0) + hours)
  }
  return {
    total: oneDecimal(total),
    estimated: oneDecimal(tasks.reduce((sum, { estimated_hours }) => sum + num(estimated_hours), 0)),
    people: [...byPerson]
      .map(([name, hours]) => ({ name, hours: oneDecimal(hours) }))
      .sort((a, b) => b.hours - a.hours),
    overrun: tasks.flatMap(({ id, title, estimated_hours }) => {
      const [estimate, logged] = [num(estimated_hours), byTask.get(id) ?? 0]
      return estimate > 0 && logged > estimate ? [{ id, title, estimate, logged: oneDecimal(logged) }] : []
    }),
  }
}

export const TIME_ISSUES = {
  employee: { ar: 'أدخل اسم الموظف', en: 'Enter the employee' },
  date: { ar: 'حدّد التاريخ', en: 'Set the date' },
  hours: { ar: 'الساعات بين 0 و24', en: 'Hours must be between 0 and 24' },
} satisfies Record<string, Bilingual>

/** What keeps hours from being logged. */
export function timeEntryIssue(entry: { employee_name: string; work_date: string; hours: unknown }) {
  const hours = num(entry.hours)
  if (!entry.employee_name.trim()) return 'employee'
  if (!entry.work_date) return 'date'
  return hours > 0 && hours <= 24 ? null : 'hours'
}
