/*
 * Holds the rules for seasons: what may be saved, which shifts one set of times would wrongly
 * level, and where a season stands on a given day. The functions keep no state, and dates are
 * compared as year-month-day text, whose order is that of the calendar.
 */
import type { SeasonalPeriod, WorkShift } from '../../foundation/backend/schema'
import { isMissing } from '../../foundation/lists/table/columns'
import { diffDays } from '../../foundation/text/dates'
import type { Bilingual } from '../../foundation/text/language'
import { num, textOf } from '../../foundation/text/numbers'
import { parseClockText } from '../zoneMath'

/**
 * Counted as the difference between the dates, so a season may cover 41 days with both ends
 * included.
 */
const LONGEST_DAYS = 40

type PeriodIssue = 'name' | 'dates' | 'span' | 'hours' | 'time'

export const PERIOD_FAULTS: Record<PeriodIssue, Bilingual> = {
  name: { ar: 'أدخل اسم الفترة', en: 'Enter a name' },
  dates: { ar: 'تاريخ النهاية قبل البداية أو ناقص', en: 'Missing dates or end before start' },
  span: { ar: 'الفترة أطول من 40 يومًا', en: 'The period is longer than 40 days' },
  hours: { ar: 'ساعات الدوام اليومية بين 1 و 12', en: 'Daily hours must be 1 to 12' },
  time: { ar: 'وقت غير صحيح (مثال 09:00)', en: 'Invalid time (e.g. 09:00)' },
}

/** What keeps a season from being saved. */
export function seasonalPeriodIssues(period: { [Field in keyof SeasonalPeriod]?: unknown }): PeriodIssue | null {
  const [from, to] = [textOf(period.date_from), textOf(period.date_to)]
  const hours = num(period.daily_hours)
  if (!textOf(period.name).trim()) return 'name'
  // Missing dates are caught before any is compared or subtracted. A season of a single day
  // passes.
  if (!from || !to || to < from) return 'dates'
  if (diffDays(from, to) > LONGEST_DAYS) return 'span'
  if (hours < 1 || hours > 12) return 'hours'
  // Both times are optional, so only those entered have to parse.
  const times = [period.start_time, period.end_time].filter(time => !isMissing(time))
  return times.some(time => !parseClockText(time)) ? 'time' : null
}

/**
 * The shifts that a season for all would put to the same hours, though they begin at different ones: a night becomes a day. A
 * number of hours leaves each its own start.
 */
export function shiftsThrownTogether<Shift extends Pick<WorkShift, 'start_time' | 'active'>>(
  { shifts: chosen, start_time, end_time }: { shifts?: unknown; start_time?: unknown; end_time?: unknown },
  shifts: readonly Shift[],
): Shift[] {
  const active = shifts.filter(shift => shift.active)
  // One typed time is enough, be it the start or the end.
  const isForAll = isMissing(chosen) && !(isMissing(start_time) && isMissing(end_time))
  return isForAll && new Set(active.map(shift => shift.start_time)).size > 1 ? active : []
}

export type PeriodStatus = 'live' | 'upcoming' | 'past' | 'off'

export function periodStatus(
  { active, date_from, date_to }: Pick<SeasonalPeriod, 'active' | 'date_from' | 'date_to'>,
  today: string,
): PeriodStatus {
  // Being switched off outweighs the dates. The last day still counts as live, since only an
  // earlier end is past.
  if (!active) return 'off'
  if (date_to < today) return 'past'
  return date_from <= today ? 'live' : 'upcoming'
}
