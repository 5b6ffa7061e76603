import { daySpan } from '../../foundation/text/daySpan'
import type { Lang } from '../../foundation/text/language'
import { type PayrollLine, periodOf } from './payrollLines'
import { payrollText } from './texts'

/** Says beside the sums of a run which days it counts: seldom those of its month, where wages are paid before it ends. */
export function periodFigure(lines: readonly PayrollLine[], lang: Lang) {
  const period = periodOf(lines)
  return period ? [{ id: 'payroll-period', label: payrollText(lang, 'period'), value: daySpan(period, lang) }] : []
}
