import { translate } from './dictionary'
import type { Lang } from './language'
import { textOf } from './numbers'
import { plain } from './textSearch'

/** A name as it is compared, by the rule of the server (app.name_key): however it is spelled, it means the same one. */
export const nameKey = (name: unknown): string => plain(textOf(name)).replace(/\s+/g, ' ').trim()

/** The rows of each name, worked out once for a list: a document seeks its customer again for each of its lines. */
const known = new WeakMap<readonly object[], Map<string, { name: string }[]>>()

function rowsByName(rows: readonly { name: string }[]): Map<string, { name: string }[]> {
  const before = known.get(rows)
  if (before) return before
  const byName = new Map<string, { name: string }[]>()
  for (const row of rows) {
    const key = nameKey(row.name)
    const others = byName.get(key)
    if (others) others.push(row)
    else byName.set(key, [row])
  }
  known.set(rows, byName)
  return byName
}

/** The record of a name: the one with that very name before those that are only spelled alike. */
export function findNamed<Row extends { name: string }>(rows: readonly Row[], name: string): Row | undefined {
  const key = nameKey(name)
  const named = key ? (rowsByName(rows).get(key) as Row[] | undefined) : undefined
  return named?.find(row => row.name === name) ?? named?.[0]
}

/** A stored name of a person as a page or a paper shows it: the owner is stored by one word, in whichever language. */
export const shownPerson = (name: string, lang: Lang): string =>
  name === translate('ar', 'owner_name_label') ? translate(lang, 'owner_name_label') : name
