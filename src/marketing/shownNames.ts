import { groupBy } from '../foundation/perList'
import { nameKey } from '../foundation/text/names'

interface Named {
  id: string
  name: string
  /** What tells it from another of its name. */
  mark: string | null
}

/** What records are called among each other, by their ids. A season's campaign has the same name each year. */
export function namesApart(records: readonly Named[]): Map<string, string> {
  const bearers = groupBy(records, ({ name }) => nameKey(name))
  return new Map(
    records.map(({ id, name, mark }) => {
      const isShared = (bearers.get(nameKey(name))?.length ?? 0) > 1
      return [id, isShared && mark ? `${name} · ${mark}` : name]
    }),
  )
}
