import { previousMonth } from '../../foundation/charts/monthChanges'
import { cycleFigures } from './cycleFigures'
import type { Classify } from './expenseClassifier'
import type { MonthlySums } from './jsonColumns'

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
