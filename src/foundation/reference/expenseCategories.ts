import { FINANCE_TEXTS } from '../text/dictionaries/finance'
import { type TextKey, translate } from '../text/dictionary'
import type { Lang } from '../text/language'
import { textOf } from '../text/numbers'

const spelled = (category: unknown): string => textOf(category).trim().toLowerCase().replace(/\s+/g, ' ')

/** The usual categories by their texts: expenses hold them in the language of whoever saved. */
const keys = new Map<string, TextKey>()
for (const key of Object.keys(FINANCE_TEXTS) as (keyof typeof FINANCE_TEXTS)[]) {
  if (!key.startsWith('cat_')) continue
  for (const lang of ['ar', 'en'] as const) keys.set(spelled(translate(lang, key)), key)
}

/** By what categories are compared: each is one, in whichever language it was chosen. */
export const categoryKey = (category: unknown): string => keys.get(spelled(category)) ?? spelled(category)

/** What a category is called in a language; what somebody typed stays as it is. */
export function categoryName(category: string, lang: Lang): string {
  const key = keys.get(spelled(category))
  return key ? translate(lang, key) : category
}
