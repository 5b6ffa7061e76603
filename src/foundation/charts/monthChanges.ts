import { MONTH_NAMES } from '../text/dates'
import type { Lang } from '../text/language'
import { ltr } from '../text/ltr'
import { formatInt, oneDecimal } from '../text/numbers'
import { monthKey, monthKeys } from './series'

/** "May 2026". */
export const monthText = (month: string, lang: Lang): string =>
  `${MONTH_NAMES[lang][Number(month.slice(5)) - 1]} ${month.slice(0, 4)}`

export const previousMonth = (month: string): string => monthKeys(month, 2)[0]

/** The latest complete month of those with figures, which come latest first. */
export function defaultDiagnosisMonth(months: readonly string[], today: string): string | undefined {
  const thisMonth = monthKey(today)
  return months.find(month => month < thisMonth) ?? months.find(month => month === thisMonth) ?? months[0]
}

/** The growth in percent; null without anything that could grow. */
export const growthPercent = (now: number, before: number): number | null =>
  before > 0 ? ((now - before) / before) * 100 : null

/** A percentage without its sign. */
export const percentText = (percent: number | null): string => formatInt(oneDecimal(Math.abs(percent ?? 0)))

/** A change with its sign, in order also inside Arabic text. */
export const signedText = (change: number, textOf: (size: number) => string): string =>
  ltr(`${change > 0 ? '+' : change < 0 ? '−' : ''}${textOf(Math.abs(change))}`)
