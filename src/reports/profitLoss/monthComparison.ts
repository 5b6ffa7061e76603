import { monthKey, monthKeys } from '../../foundation/charts/series'
import { MONTH_NAMES } from '../../foundation/text/dates'
import type { Lang } from '../../foundation/text/language'
import { cycleFigures } from './cycleFigures'
import type { Classify } from './expenseClassifier'
import type { MonthlySums } from './jsonColumns'

/** "May 2026". */
export const monthText = (month: string, lang: Lang): string =>
  `${MONTH_NAMES[lang][Number(month.slice(5)) - 1]} ${month.slice(0, 4)}`

export const previousMonth = (month: string): string => monthKeys(month, 2)[0]

/** The latest complete month of those with figures, which come latest first. */
export function defaultDiagnosisMonth(months: readonly string[], today: string): string | undefined {
  const thisMonth = monthKey(today)
  return months.find(month => month < thisMonth) ?? months.find(month => month === thisMonth) ?? months[0]
}

export type MonthComparison = ReturnType<typeof monthComparison>

export function monthComparison(data: Partial<MonthlySums>, classify: Classify, month: string) {
  const prevKey = previousMonth(month)
  return {
    key: month,
    prevKey,
    cur: cycleFigures(data, classify, one => one === month),
    prev: cycleFigures(data, classify, one => one === prevKey),
  }
}
