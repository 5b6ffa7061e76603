import { MONTH_NAMES } from '../../foundation/text/dates'
import type { Lang } from '../../foundation/text/language'

export const PERIOD_MODES = ['monthly', 'quarterly', 'yearly'] as const
export type PeriodMode = (typeof PERIOD_MODES)[number]

export interface PeriodColumn {
  label: string
  /** Whether a date, or a month, falls in the column. */
  match: (date: string | null | undefined) => boolean
}

/** How many years stand side by side. */
const YEARS = 5

/** The periods of a year, or the years that end with it. */
export function cycleColumns(mode: PeriodMode, year: number, lang: Lang): PeriodColumn[] {
  const matching = (label: string, match: (date: string) => boolean): PeriodColumn => ({
    label,
    match: date => Boolean(date) && match(String(date)),
  })
  const ofYear = (date: string) => date.slice(0, 4) === String(year)
  switch (mode) {
    case 'yearly':
      return Array.from({ length: YEARS }, (_, at) => String(year + 1 - YEARS + at)).map(one =>
        matching(one, date => date.slice(0, 4) === one),
      )
    case 'quarterly':
      return [1, 2, 3, 4].map(quarter =>
        matching(
          `${lang === 'en' ? 'Q' : 'ر'}${quarter}`,
          date => ofYear(date) && Math.ceil(Number(date.slice(5, 7)) / 3) === quarter,
        ),
      )
    default:
      return MONTH_NAMES[lang].map((name, at) =>
        matching(name, date => ofYear(date) && Number(date.slice(5, 7)) === at + 1),
      )
  }
}

/** The days that the columns cover. */
export const cycleDays = (mode: PeriodMode, year: number): { p_from: string; p_to: string } => ({
  p_from: `${mode === 'yearly' ? year + 1 - YEARS : year}-01-01`,
  p_to: `${year}-12-31`,
})
