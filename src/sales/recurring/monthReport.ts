/*
 * Totals recurring runs by month and by template. The report first narrows the runs to one month,
 * then to those that were generated, and takes its sums from these; failed and skipped cycles are
 * only counted.
 */
import type { RecurringRun } from '../../foundation/backend/schema'
import { monthKey, monthKeys } from '../../foundation/charts/series'
import { sumMoney } from '../../foundation/tax/invoiceMaths'

/** A month and those before it, newest first. */
export const recentMonths = (date: string, count = 12): string[] => monthKeys(date, count).toReversed()

/** What invoices come to, to the halala. */
export const sumOf = (runs: readonly Pick<RecurringRun, 'amount'>[]): number => sumMoney(runs, ({ amount }) => amount)

/** What the recurring invoices of a month came to. */
export function recurringMonthReport(runs: readonly RecurringRun[], month: string) {
  // The month is that of the cycle's run_date, not of the day the run was recorded.
  const ofMonth = runs.filter(({ run_date }) => monthKey(run_date) === month)
  const rows = ofMonth.filter(({ outcome }) => outcome === 'generated')
  const auto = rows.filter(({ source }) => source === 'auto').length
  // Each id comes from `rows`, so no group is empty and `issued[0]` exists.
  const byTemplate = [...new Set(rows.map(({ template_id }) => template_id))]
    .map(template_id => ({ template_id, issued: rows.filter(run => run.template_id === template_id) }))
    .map(({ template_id, issued }) => ({
      template_id,
      title: issued[0].template_title,
      count: issued.length,
      amount: sumOf(issued),
    }))
    .sort((a, b) => b.amount - a.amount)
  // `manual` is the remainder: three generated runs with one from 'auto' give two.
  return {
    rows,
    byTemplate,
    issued: rows.length,
    amount: sumOf(rows),
    auto,
    manual: rows.length - auto,
    failed: ofMonth.filter(({ outcome }) => outcome === 'failed').length,
    skipped: ofMonth.filter(({ outcome }) => outcome === 'skipped').length,
  }
}
