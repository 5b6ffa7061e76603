import { monthKey, monthKeys } from '../../foundation/reports/series'
import { cycleFigures } from './cycleFigures'
import type { Classify } from './expenseClassifier'
import type { MonthlySums } from './jsonColumns'

export const previousMonth = (month: string): string => monthKeys(month, 2)[0]

/** The latest complete month of those with figures, which come latest first. */
export function defaultDiagnosisMonth(months: readonly string[], today: string): string | undefined {
  const thisMonth = monthKey(today)
  return months.find(month => month < thisMonth) ?? months.find(month => month === thisMonth) ?? months[0]
}

export function monthComparison(data: Partial<MonthlySums>, classify: Classify, month: string) {
  const prevKey = previousMonth(month)
  return {
    key: month,
    prevKey,
    cur: cycleFigures(data, classify, one => one === month),
    prev: cycleFigures(data, classify, one => one === prevKey),
  }
}
