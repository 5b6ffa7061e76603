import { FINANCE_TEXTS } from '../text/dictionaries/finance'
import { type TextKey, translate } from '../text/dictionary'
import type { Lang } from '../text/language'
import { textOf } from '../text/numbers'

const spelled = (category: unknown): string => textOf(category).trim().toLowerCase().replace(/\s+/g, ' ')

/** Each bill of a branch is booked by the name of its service, and belongs to one of the usual categories all the same. */
const SERVICES: { [Key in TextKey]?: string[] } = {
  cat_utilities: ['كهرباء', 'مياه'],
  cat_communications: ['إنترنت', 'هاتف'],
}

/** Whatever a category is called where expenses are saved: they hold it in the language of whoever did. */
export const categoryTexts = (key: TextKey): string[] => [
  ...[translate('ar', key), translate('en', key)],
  ...(SERVICES[key] ?? []),
]

const keys = new Map<string, TextKey>()
for (const key of Object.keys(FINANCE_TEXTS) as (keyof typeof FINANCE_TEXTS)[]) {
  if (!key.startsWith('cat_')) continue
  for (const text of categoryTexts(key)) keys.set(spelled(text), key)
}

/** By what categories are compared: each is one, in whichever language it was chosen. */
export const categoryKey = (category: unknown): string => keys.get(spelled(category)) ?? spelled(category)

/** What a category is called in a language; what somebody typed stays as it is. */
export function categoryName(category: string, lang: Lang): string {
  const key = keys.get(spelled(category))
  return key ? translate(lang, key) : category
}
