const HOUR_MS = 3_600_000
const DAY_MS = 24 * HOUR_MS
const pad = (part: number): string => String(part).padStart(2, '0')

export const MONTH_NAMES = {
  ar: ['يناير', 'فبراير', 'مارس', 'أبريل', 'مايو', 'يونيو', 'يوليو', 'أغسطس', 'سبتمبر', 'أكتوبر', 'نوفمبر', 'ديسمبر'],
  en: ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'],
}

/** The heads of a calendar's columns, Sunday first. */
export const WEEKDAY_NAMES = {
  ar: ['أحد', 'اثنين', 'ثلاثاء', 'أربعاء', 'خميس', 'جمعة', 'سبت'],
  en: ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'],
}

/** Riyadh's clock at an instant, as an ISO text; it is three hours ahead of UTC all year. */
const riyadhClock = (instant: Date | string | number): string =>
  new Date(new Date(instant).getTime() + 3 * HOUR_MS).toISOString()

/** The calendar day in Riyadh at an instant. */
export const riyadhDate = (instant: Date | string | number): string => riyadhClock(instant).slice(0, 10)

export const riyadhTimestamp = (instant: Date | string | number): string =>
  `${riyadhClock(instant).slice(0, 19).replace('T', ' ')} (GMT+3)`

/** The day of a date in the device's own calendar. @spare */
export const localDateText = (date: Date): string =>
  `${date.getFullYear()}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`

/** Today, for every document and filter: the company's day, wherever the device is. */
export const todayISO = (): string => riyadhDate(new Date())

/** The day that lies some days after a date, or after today. */
export const addDays = (days: number, from = new Date()): string => riyadhDate(from.getTime() + days * DAY_MS)

/** Whole days between two dates; positive when `to` is later. */
export const diffDays = (from: string | Date, to: string | Date): number =>
  Math.round((new Date(to).getTime() - new Date(from).getTime()) / DAY_MS)

/** The same day some months away, or that month's last day; null for a text that is no date. */
export function addMonths(date: string, months: number): string | null {
  const match = /^(\d{4})-(\d{2})-(\d{2})$/.exec(String(date).slice(0, 10))
  if (!match) return null
  const [year, month, day] = match.slice(1).map(Number)
  const first = new Date(Date.UTC(year, month - 1 + months, 1))
  const lastDay = new Date(Date.UTC(first.getUTCFullYear(), first.getUTCMonth() + 1, 0)).getUTCDate()
  return `${first.toISOString().slice(0, 8)}${pad(Math.min(day, lastDay))}`
}

/** The month some months away from a "YYYY-MM". */
export const shiftMonth = (month: string, months: number): string =>
  addMonths(`${month}-01`, months)?.slice(0, 7) ?? month

/** "October 2026" for "2026-10"; what is no month stays as it came. */
export function monthLabel(month: string, lang: keyof typeof MONTH_NAMES): string {
  const [, year, number] = /^(\d{4})-(0[1-9]|1[0-2])$/.exec(month) ?? []
  if (!year) return month
  if (lang === 'ar') return `${MONTH_NAMES.ar[Number(number) - 1]} ${year}`
  return new Date(month).toLocaleDateString('en-GB', { month: 'long', year: 'numeric', timeZone: 'UTC' })
}

/** True for a "YYYY-MM-DD" that names a real day. */
export function isIsoDate(value: unknown): value is string {
  if (typeof value !== 'string' || !/^\d{4}-\d{2}-\d{2}$/.test(value)) return false
  // Long files are checked line by line, and making dates takes most of that.
  if (/-(0[1-9]|1[0-2])-(0[1-9]|1\d|2[0-8])$/.test(value)) return true
  const time = Date.parse(`${value}T00:00:00Z`)
  return !Number.isNaN(time) && new Date(time).toISOString().startsWith(value)
}
