import type { Lang } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { type PayrollLine, periodOf } from './payrollLines'
import { payrollText } from './texts'

/** Says beside the sums of a run which days it counts: seldom those of its month, where wages are paid before it ends. */
export function periodFigure(lines: readonly PayrollLine[], lang: Lang) {
  const period = periodOf(lines)
  return period
    ? [{ id: 'payroll-period', label: payrollText(lang, 'period'), value: ltr(`${period.from} – ${period.to}`) }]
    : []
}
