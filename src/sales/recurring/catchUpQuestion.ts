import type { RecurringTemplate } from '../../foundation/backend/schema'
import { fillCounts } from '../../foundation/text/fillCounts'
import type { Lang } from '../../foundation/text/language'
import { CYCLES_AT_ONCE } from './schedule'
import { recurringText } from './texts'
import { upcomingRuns } from './upcomingRuns'

/**
 * What to know before templates issue what is due, where one of them has several invoices to catch up with: a contract that
 * ran before it was entered here was billed elsewhere. Undefined where none has.
 */
export function catchUpQuestion(templates: readonly RecurringTemplate[], today: string, lang: Lang) {
  const due = templates.map(template => upcomingRuns([template], today, 0, CYCLES_AT_ONCE).map(({ date }) => date))
  if (!due.some(days => days.length > 1)) return undefined
  const [first, ...others] = due.flat().sort()
  return fillCounts(recurringText(lang, 'catch_up'), { n: others.length + 1, date: first })
}
