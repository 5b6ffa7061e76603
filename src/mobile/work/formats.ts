import { DAYS_AFTER, fillCounts } from '../../foundation/text/fillCounts'
import { formatRiyals } from '../../foundation/text/numbers'

export const amountText = (amount: number | null | undefined): string =>
  amount === null || amount === undefined ? '—' : formatRiyals(amount)

/** "25/10" */
export const dayMonthText = (date: string): string => `${date.slice(8, 10)}/${date.slice(5, 7)}`
/** "25/10/2026" */
export const fullDateText = (date: string): string => `${dayMonthText(date)}/${date.slice(0, 4)}`

/** Some days, behind a word such as "since" or "in". */
export const daysText = (days: number): string => fillCounts(DAYS_AFTER, { n: days })
