import type { AuditEntry } from '../../foundation/backend/schema'
import type { Lang } from '../../foundation/text/language'
import { valueInWords } from './auditWords'
import { changedRights } from './changedRights'

const LONGEST = 40
const ARABIC = /[\u0590-\u08ff]/
// The marks that spreadsheet programs know as well.
const LEFT_TO_RIGHT = '\u200e'
const RIGHT_TO_LEFT = '\u200f'

function valueText(value: unknown, lang: Lang, column: string): string {
  const text = valueInWords(value, lang, column)
  return text.length > LONGEST ? `${text.slice(0, LONGEST)}…` : text
}

/**
 * The values stand in their own direction, whatever that of the text around, and the arrow leads to the new one. Where one
 * is Arabic and the other isn't, both follow the name.
 */
function changeText(name: string, before: string, after: string): string {
  const arabic = [name, before, after].filter(text => ARABIC.test(text))
  if (arabic.length > 1) {
    return `${name}: ${RIGHT_TO_LEFT}${before}${RIGHT_TO_LEFT} ← ${RIGHT_TO_LEFT}${after}${RIGHT_TO_LEFT}`
  }
  const closed = (text: string) => (ARABIC.test(text) ? text + LEFT_TO_RIGHT : text)
  const mark = ARABIC.test(name) ? LEFT_TO_RIGHT : ''
  return `${name}: ${mark}${closed(before)} → ${closed(after)}${mark}`
}

/** What an edit changed: "price: 10 → 12". An addition and a deletion speak for themselves. */
export function auditChangesText(
  entry: Pick<AuditEntry, 'action' | 'changed_fields' | 'old_values' | 'new_values'>,
  nameOf = (column: string) => column,
  lang: Lang = 'en',
): string {
  if (entry.action !== 'UPDATE') return ''
  return (entry.changed_fields ?? [])
    .map(field => {
      const rights =
        field === 'permissions' && changedRights(entry.old_values?.[field], entry.new_values?.[field], lang)
      if (rights) return `${nameOf(field)}: ${rights}`
      const [before, after] = [entry.old_values, entry.new_values].map(values =>
        valueText(values?.[field], lang, field),
      )
      return changeText(nameOf(field), before, after)
    })
    .join(' | ')
}
