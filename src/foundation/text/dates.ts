const DAY_MS = 86_400_000
const pad = (part: number): string => String(part).padStart(2, '0')

export const MONTH_NAMES = {
  ar: ['يناير', 'فبراير', 'مارس', 'أبريل', 'مايو', 'يونيو', 'يوليو', 'أغسطس', 'سبتمبر', 'أكتوبر', 'نوفمبر', 'ديسمبر'],
  en: ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'],
}

const riyadhClock = new Intl.DateTimeFormat('en-CA', {
  timeZone: 'Asia/Riyadh',
  year: 'numeric',
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
  second: '2-digit',
  hourCycle: 'h23',
})

function riyadhParts(instant: Date | string | number): Record<string, string> {
  return Object.fromEntries(riyadhClock.formatToParts(new Date(instant)).map(part => [part.type, part.value]))
}

/** The calendar day in Riyadh at an instant. */
export function riyadhDate(instant: Date | string | number): string {
  const { year, month, day } = riyadhParts(instant)
  return `${year}-${month}-${day}`
}

export function riyadhTimestamp(instant: Date | string | number): string {
  const { hour, minute, second } = riyadhParts(instant)
  return `${riyadhDate(instant)} ${hour}:${minute}:${second} (GMT+3)`
}

/** The day of a date in the device's own calendar. */
export const localDateText = (date: Date): string =>
  `${date.getFullYear()}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`

/** Today, for every document and filter: the company's day, wherever the device is. */
export const todayISO = (): string => riyadhDate(new Date())

/** The day that lies some days after a date, or after today. */
export function addDays(days: number, from?: Date): string {
  return from ? localDateText(new Date(from.getTime() + days * DAY_MS)) : riyadhDate(Date.now() + days * DAY_MS)
}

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

/** True for a "YYYY-MM-DD" that names a real day. */
export function isIsoDate(value: unknown): value is string {
  if (typeof value !== 'string' || !/^\d{4}-\d{2}-\d{2}$/.test(value)) return false
  const time = Date.parse(`${value}T00:00:00Z`)
  return !Number.isNaN(time) && new Date(time).toISOString().startsWith(value)
}
