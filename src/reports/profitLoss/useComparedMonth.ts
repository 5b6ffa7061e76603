import { useMemo, useState } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { defaultDiagnosisMonth, previousMonth } from '../../foundation/charts/monthChanges'
import { periodRange } from '../../foundation/lists/filters/periods'
import { todayISO } from '../../foundation/text/dates'
import { classifyExpense } from './classifyExpense'
import { monthComparison } from './monthComparison'
import { useKept } from './useKept'

/** The days of a month and of the one before. */
const comparedDays = (month: string) => ({
  p_from: `${previousMonth(month)}-01`,
  p_to: periodRange('month', { today: `${month}-01` }).to,
})

/** The month that is explained, beside the one before: the latest complete one, until the user picks another. */
export function useComparedMonth() {
  const [picked, setPicked] = useState('')
  const today = todayISO()
  // All months come with any question. This one is mostly the first that is explained.
  const lastMonth = comparedDays(previousMonth(today))
  const months = useFigures('profit_and_loss', lastMonth).figures?.monthsWithData
  const month = months?.includes(picked) ? picked : defaultDiagnosisMonth(months ?? [], today)
  const { figures, failed, retry } = useFigures('profit_and_loss', month ? comparedDays(month) : lastMonth)
  const comparison = useMemo(
    () => (figures && month ? monthComparison(figures, classifyExpense, month) : null),
    [figures, month],
  )
  return {
    /** Those with any figures, the latest first; unknown at first. */
    months,
    month,
    onMonth: setPicked,
    comparison: useKept(comparison),
    /** The comparison is still that of another month. */
    stale: !comparison,
    onRetry: failed && !figures ? retry : undefined,
  }
}
