import { daySpan } from '../../foundation/text/daySpan'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import type { Lang } from '../../foundation/text/language'
import type { PaidDays } from '../dayStates'
import { sheetText } from './texts'

/** Says which days of a period payroll has paid: those of the run that paid most people. */
export function lockedText(paid: readonly PaidDays[], from: string, to: string, lang: Lang): string {
  const [run] = paid
    .filter(({ date_from = from, date_to = to }) => date_from <= to && from <= date_to)
    .sort((one, other) => (other.employees?.length ?? 0) - (one.employees?.length ?? 0))
  return run?.date_from && run.date_to
    ? fillTemplate(sheetText(lang, 'days_locked'), { days: daySpan({ from: run.date_from, to: run.date_to }, lang) })
    : sheetText(lang, 'month_locked')
}
