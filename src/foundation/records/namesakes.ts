import type { Employee } from '../backend/schema'
import { groupBy, perList } from '../perList'
import { nameKey } from '../text/names'

type Named = Pick<Employee, 'id' | 'name'> & Partial<Pick<Employee, 'employee_code' | 'code'>>

/** The codes of those who share their name with a colleague, by their ids: nothing else may tell them apart. */
export const codesOfNamesakes = perList<Named, Map<string, string>>(people => {
  const shared = [...groupBy(people, ({ name }) => nameKey(name)).values()].filter(({ length }) => length > 1)
  return new Map(shared.flat().map(({ id, employee_code, code }) => [id, employee_code || code || '']))
})

/** What somebody is called among others: whoever shares his name with one of them, by his code too. */
export function calledAmong(people: readonly Named[], { id, name }: Named): string {
  const code = codesOfNamesakes(people).get(id)
  return code ? `${name} (${code})` : name
}
