import type { Lang } from './language'
import { withPercents } from './ltr'

/** Texts by key, the two languages side by side: Arabic, English. */
export type Texts = Record<string, readonly [ar: string, en: string]>

/** A map from key to text for each language. */
export type Dictionary = Record<Lang, Record<string, string>>

export function dictionaryOf(texts: Texts): Dictionary {
  const keys = Object.keys(texts)
  const inLanguage = (index: 0 | 1) => Object.fromEntries(keys.map(key => [key, withPercents(texts[key][index])]))
  return { ar: inLanguage(0), en: inLanguage(1) }
}

/** The text of a key, or the key itself; never the other language. */
export const textIn = (texts: Record<string, string>, key: string): string =>
  Object.hasOwn(texts, key) ? texts[key] : key
