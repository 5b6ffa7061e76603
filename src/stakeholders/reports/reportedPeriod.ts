import type { ProfitPeriod } from '../../foundation/backend/schema'
import type { DateRange } from '../../foundation/lists/filters/periods'
import { num, roundCents } from '../../foundation/text/numbers'
import type { Books } from './statements'

/** What the report of a range says: the record of a profit period with just these days, or else the books. */
export function reportedPeriod(
  periods: readonly ProfitPeriod[],
  { from, to }: DateRange,
  books: Books,
): { books: Books; period?: { reserve: number; distributable: number } } {
  const same = periods.filter(
    ({ date_from, date_to }) => date_from.slice(0, 10) === from && date_to.slice(0, 10) === to,
  )
  // What was shared out stands, whatever was drafted after it.
  const period = same.find(({ status }) => status === 'closed') ?? same.at(0)
  if (!period) return { books }
  const { revenue, expenses } = period
  const profit = roundCents(num(period.profit) + num(period.adjustment))
  const distributable = num(period.distributable)
  return {
    books: { revenue, expenses, profit },
    // Of a loss nothing is kept.
    period: { reserve: Math.max(0, roundCents(profit - distributable)), distributable },
  }
}
