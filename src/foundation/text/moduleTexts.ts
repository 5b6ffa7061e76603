import type { Lang } from './language'
import { type Texts, textIn } from './lookup'

export interface ModuleTexts<Key extends string> {
  (lang: Lang, key: Key): string
  /** For `npm run check`, which reads every table of texts. */
  table: Texts
}

/** What only one module says, Arabic and English side by side. It is loaded with the module, and keys are its own. */
export function moduleTexts<Key extends string>(table: Record<Key, Texts[string]>): ModuleTexts<Key> {
  return Object.assign((lang: Lang, key: Key) => textIn(table, lang, key), { table })
}
