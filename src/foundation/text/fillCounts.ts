import { fillTemplate } from './fillTemplate'
import { formatInt, parseNumber } from './numbers'

/** A place for a count in a text, with its forms: "{n:# day|# days}". */
export const COUNT_PLACE = /\{(\w+):([^}]+)\}/g

/** For which numbers a text holds forms, in this order. Without one for many, that of all others holds. */
const FORMS = {
  ar: ['one', 'two', 'few', 'many', 'other'],
  en: ['one', 'other'],
}

const rules: { [lang in keyof typeof FORMS]?: Intl.PluralRules } = {}

function formFor(count: number, forms: string[]): string {
  const lang = forms.length === FORMS.en.length ? 'en' : 'ar'
  rules[lang] ??= new Intl.PluralRules(lang)
  const place = FORMS[lang].indexOf(rules[lang].select(count))
  return forms[place] ?? forms[forms.length - 1]
}

/** Fills a text as `fillTemplate` does, and says each count that has forms there in the right one; # is its number. */
export const fillCounts: typeof fillTemplate = (text, values = {}) =>
  fillTemplate(
    text?.replace(COUNT_PLACE, (_, name: string, forms: string) => {
      const count = parseNumber(values[name])
      return formFor(count, forms.split('|')).replace('#', formatInt(count))
    }),
    values,
  )

/** Days, which many texts count: by themselves, and behind a word such as "since" or "in". */
export const DAYS = '{n:يوم واحد|يومان|# أيام|# يومًا|# يوم}'
export const DAYS_AFTER = '{n:يوم واحد|يومين|# أيام|# يومًا|# يوم}'
