import type { Lang } from './language'
import { apart } from './ltr'

/** A text in both languages, the reader's first, as on papers that have to name everything in Arabic too. */
export type Label = readonly [first: string, second: string]

export const labelIn = (lang: Lang, textIn: (lang: Lang) => string): Label => [
  textIn(lang),
  textIn(lang === 'ar' ? 'en' : 'ar'),
]

/** The same in one line of plain text. */
export const inBoth = (lang: Lang, textIn: (lang: Lang) => string): string => {
  const [first, second] = labelIn(lang, textIn)
  return `${first} / ${apart(second)}`
}
