import type { ReportPeriod } from '../../paper/reportSpec'
import { recall, remember } from '../../remember'
import { addDays, addMonths, todayISO } from '../../text/dates'
import { textOf } from '../../text/numbers'

export const PERIOD_PRESETS = ['all', 'today', 'week', 'month', 'quarter', 'year', 'custom'] as const
export type PeriodPreset = (typeof PERIOD_PRESETS)[number]

export const PERIOD_LABELS: Record<PeriodPreset, { ar: string; en: string }> = {
  all: { ar: 'الكل', en: 'All' },
  today: { ar: 'اليوم', en: 'Today' },
  week: { ar: 'الأسبوع', en: 'This week' },
  month: { ar: 'هذا الشهر', en: 'This month' },
  quarter: { ar: 'الربع', en: 'Quarter' },
  year: { ar: 'السنة', en: 'Year' },
  custom: { ar: 'فترة مخصصة…', en: 'Custom…' },
}

type WeekStart = 'sat' | 'sun'
const WEEK_START_KEY = 'navo_week_start'

/** The first day of the week on this device. */
export const weekStart = (): WeekStart => (recall(WEEK_START_KEY) === 'sun' ? 'sun' : 'sat')

export const setWeekStart = (day: string): void => remember(WEEK_START_KEY, day === 'sun' ? 'sun' : 'sat')

/** Dates from one to another, both included; an empty end is open. */
export interface DateRange {
  from: string
  to: string
}

interface PeriodOptions extends Partial<DateRange> {
  today?: string
  weekStart?: WeekStart
}

export function periodRange(preset: string, options: PeriodOptions = {}): DateRange {
  const { today = todayISO(), from = '', to = '' } = options
  const [year, month] = today.split('-').map(Number)
  const monthsFrom = (first: number, count: number): DateRange => {
    const start = `${year}-${String(first).padStart(2, '0')}-01`
    return { from: start, to: addDays(-1, new Date(addMonths(start, count) ?? start)) }
  }
  switch (preset) {
    case 'today':
      return { from: today, to: today }
    case 'week': {
      const weekday = new Date(today).getUTCDay()
      const passed = (options.weekStart ?? weekStart()) === 'sun' ? weekday : (weekday + 1) % 7
      return { from: addDays(-passed, new Date(today)), to: addDays(6 - passed, new Date(today)) }
    }
    case 'month':
      return monthsFrom(month, 1)
    case 'quarter':
      return monthsFrom(month - ((month - 1) % 3), 3)
    case 'year':
      return monthsFrom(1, 12)
    case 'custom':
      return { from, to }
    default:
      return { from: '', to: '' }
  }
}

/** Whether a date lies in a period; records without a date are only in an open one. */
export function inRange(date: unknown, { from, to }: ReportPeriod): boolean {
  const day = textOf(date).slice(0, 10)
  if (!day) return !from && !to
  return (!from || day >= from) && (!to || day <= to)
}
