import { requestKind, requestKindKeys } from '../../foundation/collaboration/requestKinds'
import { riyadhTimestamp } from '../../foundation/text/dates'
import type { Lang } from '../../foundation/text/language'
import { textOf } from '../../foundation/text/numbers'
import { AUDIT_FIELD_LABELS } from './auditLabels'
import { ARABIC_FIELDS, ARABIC_VALUES } from './auditWordsAr'

/** "late_minutes" as it is read. */
const inWords = (code: string): string => code.replace(/_ids?$/, '').replaceAll('_', ' ')

const known = (words: Record<string, string>, code: string): string | undefined =>
  Object.hasOwn(words, code) ? words[code] : undefined

/** What people call a column; `tryText` gives what the dictionaries know, or the column itself. */
export function fieldName(column: string, lang: Lang, tryText: (text: string) => string): string {
  const label = AUDIT_FIELD_LABELS[column]?.[lang] ?? tryText(column)
  if (label !== column) return label
  const words = (lang === 'ar' && known(ARABIC_FIELDS, column)) || inWords(column)
  return words.charAt(0).toUpperCase() + words.slice(1)
}

/** What is chosen in a column. Kinds of requests are called what they are on phones. */
const CHOICES: Record<string, string> = {
  ...Object.fromEntries(requestKindKeys.map(key => [key, requestKind(key).name])),
  ...ARABIC_VALUES,
}

const CODE = /^[a-z][a-z0-9_]*$/
const MOMENT = /^\d{4}-\d\d-\d\dT\d\d:\d\d.*(Z|[+-]\d\d(:\d\d)?)$/
/** Of a check-in, by the clock on the wall. */
const WALL_TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d(:\d\d)?$/

/** A stored value: codes, choices and moments as the screens say them. */
export function valueInWords(value: unknown, lang: Lang, column = ''): string {
  if (value instanceof Object) return JSON.stringify(value)
  const text = typeof value === 'boolean' ? (value ? 'yes' : 'no') : textOf(value)
  if (MOMENT.test(text)) return riyadhTimestamp(text).slice(0, 16)
  if (WALL_TIME.test(text)) return text.slice(0, 16).replace('T', ' ')
  if (!CODE.test(text)) return text
  const words = lang === 'ar' && (known(CHOICES, `${column}: ${text}`) ?? known(CHOICES, text))
  return words || text.replaceAll('_', ' ')
}
