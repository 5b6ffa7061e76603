import { type DateRange, periodRange } from '../lists/filters/periods'
import { MONTH_NAMES } from '../text/dates'
import type { Lang } from '../text/language'

/** The quarters in which VAT is declared. */
export const QUARTERS = [
  { quarter: 1, ar: 'الربع الأول', en: 'Q1' },
  { quarter: 2, ar: 'الربع الثاني', en: 'Q2' },
  { quarter: 3, ar: 'الربع الثالث', en: 'Q3' },
  { quarter: 4, ar: 'الربع الرابع', en: 'Q4' },
] as const

/** The first and the last month of a quarter. */
export function quarterMonths(quarter: number, lang: Lang): string {
  const [first, , last] = MONTH_NAMES[lang].slice((quarter - 1) * 3)
  return `${first} – ${last}`
}

/** The days of a quarter; null where there is none. */
export function quarterRange(year: number, quarter: number): DateRange | null {
  if (!Number.isInteger(year) || year < 2000 || year > 2100 || ![1, 2, 3, 4].includes(quarter)) return null
  return periodRange('quarter', { today: `${year}-${String(quarter * 3).padStart(2, '0')}-01` })
}

/** The quarter of a date; null for a text that names no month. */
export function quarterOf(date: string): number | null {
  const month = Number(date.slice(5, 7))
  return month >= 1 && month <= 12 ? Math.ceil(month / 3) : null
}

/** The quarter that declares what is of a date, as "Q4 2025"; empty for a text that names none. */
export function quarterName(date: string, lang: Lang): string {
  const quarter = quarterOf(date)
  return quarter ? `${QUARTERS[quarter - 1][lang]} ${date.slice(0, 4)}` : ''
}

/** This year and the five before it. */
export const pickerYears = (today: string): number[] =>
  Array.from({ length: 6 }, (_, back) => Number(today.slice(0, 4)) - back)
