import { addMonths, diffDays, todayISO } from '../text/dates'
import { num, roundCents, textOf } from '../text/numbers'
import { newestFirst } from '../text/order'

export interface SeriesPoint {
  /** A month, "YYYY-MM". */
  key: string
  value: number
}

export interface RankedItem {
  name: string
  value: number
}

/** The name of what a ranked list sums up at its end; screens show it as "Other". */
export const OTHER = '__other'

export const monthKey = (date: unknown): string => textOf(date).slice(0, 7)

/** The months that end with the given one, oldest first. */
export const monthKeys = (month: string, count = 12): string[] =>
  Array.from({ length: count }, (_, index) => monthKey(addMonths(`${monthKey(month)}-01`, index + 1 - count)))

/** What the rows of each month add up to. */
export function monthlySeries<Row>(
  rows: readonly Row[],
  dateOf: (row: Row) => unknown,
  amountOf: (row: Row) => unknown,
  endMonth: string,
  count = 12,
): SeriesPoint[] {
  const sums = new Map(monthKeys(endMonth, count).map(key => [key, 0]))
  for (const row of rows) {
    const key = monthKey(dateOf(row))
    const sum = sums.get(key)
    if (sum !== undefined) sums.set(key, sum + num(amountOf(row)))
  }
  return [...sums].map(([key, sum]) => ({ key, value: roundCents(sum) }))
}

/** The same months one year earlier. */
export const previousYearSeries = <Row>(
  rows: readonly Row[],
  dateOf: (row: Row) => unknown,
  amountOf: (row: Row) => unknown,
  endMonth: string,
  count = 12,
): SeriesPoint[] => monthlySeries(rows, dateOf, amountOf, monthKeys(endMonth, 13)[0], count)

/** Sums by the text of a key, the largest first. */
export function sumByKey<Row>(
  rows: readonly Row[],
  keyOf: (row: Row) => unknown,
  amountOf: (row: Row) => unknown,
): RankedItem[] {
  const sums = new Map<string, number>()
  for (const row of rows) {
    const name = textOf(keyOf(row)) || '—'
    sums.set(name, (sums.get(name) ?? 0) + num(amountOf(row)))
  }
  return [...sums].map(([name, sum]) => ({ name, value: roundCents(sum) })).sort((a, b) => b.value - a.value)
}

/** The first items of a ranked list, and the rest as one. */
export function topWithOther(list: readonly RankedItem[], count = 5): RankedItem[] {
  const other = roundCents(list.slice(count).reduce((sum, item) => sum + item.value, 0))
  return [...list.slice(0, count), ...(other > 0 ? [{ name: OTHER, value: other }] : [])]
}

/** The change in percent, to one decimal; null without anything to compare with. */
export const percentChange = (current: number, previous: number | null | undefined): number | null =>
  previous ? Math.round(((current - previous) / previous) * 1000) / 10 : null

/** A part in percent, to one decimal; null where there is nothing to take it of. */
export const percentOf = (part: unknown, whole: unknown): number | null =>
  num(whole) > 0 ? Math.round((num(part) / num(whole)) * 1000) / 10 : null

export const latestRows = <Row>(rows: readonly Row[], keyOf: (row: Row) => unknown, count = 5): Row[] =>
  rows
    .map(row => ({ row, key: textOf(keyOf(row)) }))
    .sort((a, b) => newestFirst(a.key, b.key))
    .slice(0, count)
    .map(({ row }) => row)

/** What the month comes to if it goes on like this; null while it is too young to tell. */
export function monthEndProjection(value: number | null | undefined, date: string): number | null {
  const [year, month, day] = date.slice(0, 10).split('-').map(Number)
  if (!value || !(day >= 3)) return null
  return roundCents((value / day) * new Date(Date.UTC(year, month, 0)).getUTCDate())
}

/** The months that a line leads through: one that isn't over is less than a whole one, which would look like a fall. */
export function drawnMonths(series: readonly SeriesPoint[], today = todayISO()): readonly SeriesPoint[] {
  const [last, before] = series.slice(-2).reverse()
  return before && last.key === monthKey(today) && last.value < before.value ? series.slice(0, -1) : series
}

/** The last twelve months, those of the year before, and how the current one does. */
export function monthsUpTo(today: string, months: readonly SeriesPoint[]) {
  const keyOf = ({ key }: SeriesPoint) => key
  const amountOf = ({ value }: SeriesPoint) => value
  const series = monthlySeries(months, keyOf, amountOf, today)
  const [lastMonth, thisMonth] = series.slice(-2).map(amountOf)
  const forecast = monthEndProjection(thisMonth, today)
  // A month in which more went back than was bought is nothing to compare with: whatever comes after it would be less.
  const compared = Math.max(0, lastMonth)
  const monthChange = percentChange(thisMonth, compared)
  const paceChange = forecast === null ? null : percentChange(forecast, compared)
  const isUp = monthChange !== null && monthChange >= 0
  const isFalling = paceChange !== null && paceChange < 0
  return {
    series,
    prevYear: previousYearSeries(months, keyOf, amountOf, today),
    thisMonth,
    lastMonth,
    monthChange,
    forecast,
    /** Where it is heading: a few days are always less than a whole month. */
    paceChange,
    /** What to say beside the sum: more once it is more, since rents of the 1st don't go on, and less by where it is heading. */
    shownChange: isUp ? monthChange : isFalling ? paceChange : null,
  }
}

export function topSharePercent(list: readonly RankedItem[]): number {
  const sum = list.reduce((total, item) => total + item.value, 0)
  return sum ? Math.round((list[0].value / sum) * 100) : 0
}

/** How many rows fall on each weekday, Sunday first. @spare */
export function weekdayCounts<Row>(rows: readonly Row[], dateOf: (row: Row) => unknown): number[] {
  const counts = [0, 0, 0, 0, 0, 0, 0]
  for (const row of rows) {
    const date = textOf(dateOf(row))
    const weekday = date.length < 10 ? Number.NaN : new Date(`${date.slice(0, 10)}T00:00:00Z`).getUTCDay()
    if (weekday in counts) counts[weekday] += 1
  }
  return counts
}

/** Whole days from one date to another; negative when the second is earlier. */
export const daysBetween = (from: string, to: string): number => diffDays(from.slice(0, 10), to.slice(0, 10))
