import type { Employee } from '../backend/schema'
import { groupBy, perList } from '../perList'
import { nameKey } from '../text/names'

interface Marked {
  id: string
  name: string
  /** What tells it from another one of its name. */
  mark?: string | null
}

/** The marks of those that share their name with another one, by their ids. */
function marksOfNamesakes(records: readonly Marked[]): Map<string, string> {
  const shared = [...groupBy(records, ({ name }) => nameKey(name)).values()].filter(({ length }) => length > 1)
  return new Map(shared.flat().flatMap(({ id, mark }) => (mark ? [[id, mark]] : [])))
}

/** What records are called among each other, by their ids. A season's campaign has the same name each year. */
export function namesApart(records: readonly Marked[]): Map<string, string> {
  const marks = marksOfNamesakes(records)
  return new Map(records.map(({ id, name }) => [id, marks.has(id) ? `${name} · ${marks.get(id)}` : name]))
}

type Colleague = Pick<Employee, 'id' | 'name'> & Partial<Pick<Employee, 'employee_code' | 'code'>>

/** The codes of employees who share their name with a colleague, by their ids: nothing else may tell them apart. */
export const codesOfNamesakes = perList<Colleague, Map<string, string>>(people =>
  marksOfNamesakes(people.map(({ id, name, employee_code, code }) => ({ id, name, mark: employee_code || code }))),
)

/** What an employee is called among others: whoever shares his name with one of them, by his code too. */
export function calledAmong(people: readonly Colleague[], { id, name }: Colleague): string {
  const code = codesOfNamesakes(people).get(id)
  return code ? `${name} (${code})` : name
}
