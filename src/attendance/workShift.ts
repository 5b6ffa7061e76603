import { num } from '../foundation/text/numbers.ts'

// Times of day are minutes since midnight; those of the next day go on from 1440.

export const DAY_MINUTES = 1440
export const HALF_DAY = 720
/** Nobody comes sooner than this before a shift. */
export const EARLIEST = 120
/** Hours a day in a season that names none. */
const SEASON_HOURS = 6
const SUNDAY_TO_THURSDAY = [0, 1, 2, 3, 4]

/** What is read of a stored shift. */
export interface ShiftHours {
  id: string
  start_time: string
  /** At or before the start: on the next day. */
  end_time: string
  break_minutes?: number | null
  break_start?: string | null
  break_end?: string | null
  grace_minutes?: number | null
  /** 0 is Sunday. */
  work_days?: number[] | null
}

/** A shift as it is worked on one day, with the reasons why it differs from the stored one. */
export type ShiftOfDay<Shift extends ShiftHours = ShiftHours> = Shift & {
  work_days?: number[] | null
  /** The rotation that gave it. */
  _rotation?: string
  /** A rotation's day of rest. */
  _rest?: true
  /** The season that changed its hours. */
  _ramadan?: string
}

/** What is read of a stored season with other hours. */
export interface SeasonalHours {
  name: string
  active?: boolean
  date_from: string
  date_to: string
  start_time?: string | null
  end_time?: string | null
  daily_hours?: number | null
  break_minutes?: number | null
  /** None: all shifts. */
  shift_ids?: string[] | null
}

export interface ShiftWindow {
  start: number
  end: number
  /** Without the break. */
  scheduled: number
}

export function parseTimeToMinutes(time: string | null | undefined): number | null {
  const found = /^(\d\d?):(\d\d)/.exec(time ?? '')
  return found && Number(found[1]) * 60 + Number(found[2])
}

export function minutesToTime(minutes: number): string {
  const ofDay = ((minutes % DAY_MINUTES) + DAY_MINUTES) % DAY_MINUTES
  return [Math.floor(ofDay / 60), ofDay % 60].map(part => String(part).padStart(2, '0')).join(':')
}

/** 0 is Sunday. */
export function weekdayOfIso(date: string): number | null {
  const found = /^\d{4}-\d{2}-\d{2}/.exec(date)
  const weekday = found ? new Date(found[0]).getUTCDay() : Number.NaN
  return Number.isNaN(weekday) ? null : weekday
}

export function shiftWindow(shift: Omit<ShiftHours, 'id'> | null | undefined): ShiftWindow | null {
  const start = parseTimeToMinutes(shift?.start_time)
  const until = parseTimeToMinutes(shift?.end_time)
  if (start === null || until === null) return null
  const end = until <= start ? until + DAY_MINUTES : until
  return { start, end, scheduled: Math.max(0, end - start - num(shift?.break_minutes)) }
}

/** From when to when the break of a shift lasts, where it has its times. */
export function breakWindow(shift: Omit<ShiftHours, 'id'> | null | undefined): { start: number; end: number } | null {
  const [from, until] = [parseTimeToMinutes(shift?.break_start), parseTimeToMinutes(shift?.break_end)]
  if (from === null || until === null) return null
  // A night can have it after midnight.
  const start = from < num(shiftWindow(shift)?.start) ? from + DAY_MINUTES : from
  return { start, end: start + ((until - from + DAY_MINUTES) % DAY_MINUTES) }
}

export const isWholeDay = ({ start, end }: Pick<ShiftWindow, 'start' | 'end'>): boolean => end - start === DAY_MINUTES

/**
 * When somebody came, counted from the start of his shift's day. Midnight can lie between the two: whoever comes at 23:50 is
 * early for 0:00, and whoever comes at 0:10 is late for 22:00, as nobody comes half a day before his shift.
 */
export function arrivalFor(hours: ShiftWindow, time: number): number {
  const { start, end } = hours
  // Nobody comes for the last hours of 24.
  if ((time >= end || isWholeDay(hours)) && start + DAY_MINUTES - time <= EARLIEST) return time - DAY_MINUTES
  return start - time > HALF_DAY ? time + DAY_MINUTES : time
}

/** Without a shift, or where it names no days, people work from Sunday to Thursday. */
export function isWorkDay(shift: Pick<ShiftHours, 'work_days'> | null | undefined, date: string): boolean {
  const days = Array.isArray(shift?.work_days) ? shift.work_days : SUNDAY_TO_THURSDAY
  const weekday = weekdayOfIso(date)
  return weekday !== null && days.includes(weekday)
}

/** What a shift still lacks before it can be saved. */
export function shiftIssues(shift: Partial<ShiftHours> & { name?: string | null }): 'name' | 'time' | 'days' | null {
  if (!shift.name?.trim()) return 'name'
  if (parseTimeToMinutes(shift.start_time) === null || parseTimeToMinutes(shift.end_time) === null) return 'time'
  return shift.work_days?.length ? null : 'days'
}

/** The shift with the hours that a season gives it on a day. */
export function seasonalShift<Shift extends ShiftHours | null>(
  shift: Shift,
  date: string,
  periods: readonly SeasonalHours[],
): Shift | ShiftOfDay<NonNullable<Shift>> {
  if (!shift) return shift
  let season: SeasonalHours | undefined
  for (const period of periods) {
    const applies =
      period.active !== false &&
      period.date_from <= date &&
      date <= period.date_to &&
      (!period.shift_ids?.length || period.shift_ids.includes(shift.id))
    if (applies && (!season || period.date_from >= season.date_from)) season = period
  }
  const start = parseTimeToMinutes(season?.start_time) ?? parseTimeToMinutes(shift.start_time)
  if (!season || start === null) return shift
  return {
    ...shift,
    start_time: minutesToTime(start),
    end_time: season.end_time || minutesToTime(start + Math.round((num(season.daily_hours) || SEASON_HOURS) * 60)),
    break_minutes: num(season.break_minutes),
    _ramadan: season.name,
  }
}
