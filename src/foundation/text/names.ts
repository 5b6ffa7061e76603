import { translate } from './dictionary'
import type { Lang } from './language'
import { textOf } from './numbers'

/** Customers and suppliers are known by name, however it is spaced and cased, as the server knows them. */
export const nameKey = (name: unknown): string => textOf(name).trim().replace(/\s+/g, ' ').toLowerCase()

/** The record of a name: the one with that very name before those that are only spelled alike. */
export function findNamed<Row extends { name: string }>(rows: readonly Row[], name: string): Row | undefined {
  const key = nameKey(name)
  return key ? (rows.find(row => row.name === name) ?? rows.find(row => nameKey(row.name) === key)) : undefined
}

/** A stored name of a person as a page or a paper shows it: the owner is stored by one word, in whichever language. */
export const shownPerson = (name: string, lang: Lang): string =>
  name === translate('ar', 'owner_name_label') ? translate(lang, 'owner_name_label') : name
