import type { Lang } from './language'
import { withPercents } from './ltr'

/** Texts by key, the two languages side by side: Arabic, English. */
export type Texts = Record<string, readonly [ar: string, en: string]>

/** The text of a key, or the key itself; never the other language. */
export const textIn = (texts: Texts, lang: Lang, key: string): string =>
  Object.hasOwn(texts, key) ? withPercents(texts[key][lang === 'en' ? 1 : 0]) : key
