import { addDays, isIsoDate, riyadhDate, riyadhTimestamp } from '../../foundation/text/dates'

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS
const DAY_MS = 24 * HOUR_MS
const FARTHEST_MS = 366 * DAY_MS

/** Arabic as it is typed, in one spelling: digits, letters that stand for each other, marks, blanks. */
export const normaliseArabicText = (text: string): string =>
  text
    .replace(/[\u0660-\u0669]/g, digit => String(digit.charCodeAt(0) & 0xf))
    .replace(/[\u064b-\u065f\u0640]/g, '')
    .replace(/[أإآ]/g, 'ا')
    .replaceAll('ة', 'ه')
    .replaceAll('ى', 'ي')
    .replace(/\s+/g, ' ')

/** The instant at which Riyadh's clock shows a date and a time; null for texts that are none. */
export function riyadhInstant(date: string, time: string): string | null {
  if (!isIsoDate(date) || !/^([01]\d|2[0-3]):[0-5]\d$/.test(time)) return null
  return new Date(`${date}T${time}:00+03:00`).toISOString()
}

// All words stand here as `normaliseArabicText` leaves them.

/** What can follow "after", alone or behind a number. Of two that begin alike the longer one comes first. */
const AMOUNTS: [words: string, ms: number][] = [
  ['نصف ساعه', 30 * MINUTE_MS],
  ['ساعه ونصف', 90 * MINUTE_MS],
  ['ساعتين', 2 * HOUR_MS],
  ['ساعه', HOUR_MS],
  ['دقيقتين', 2 * MINUTE_MS],
  ['دقيقه', MINUTE_MS],
  ['يومين', 2 * DAY_MS],
  ['يوم', DAY_MS],
]
const COUNTED: [words: string, ms: number][] = [
  ['ساعات|ساعه', HOUR_MS],
  ['دقائق|دقيقه', MINUTE_MS],
  ['ايام|يوم', DAY_MS],
]
/** Has a group for each, empty for those that need no number. */
const AFTER = new RegExp(
  `بعد +(?:${[
    ...AMOUNTS.map(([words]) => `()${words}`),
    ...COUNTED.map(([words]) => String.raw`(\d+) *(?:${words})`),
  ].join('|')})(?= |$)`,
)

const TOMORROW = ['غدا', 'غدوه', 'بكره', 'باكر']
const WEEKDAYS: [word: string, weekday: number][] = [
  ['الاحد', 0],
  ['الاثنين', 1],
  ['الاتنين', 1],
  ['الثلاثاء', 2],
  ['الثلاثا', 2],
  ['الاربعاء', 3],
  ['الاربعا', 3],
  ['الخميس', 4],
  ['الجمعه', 5],
  ['السبت', 6],
]

const PERIOD = '(صباحا|صباح|مساء|عصرا|عصر|ظهرا|ظهر|ليلا|ليل)'
const NAMES_TIME = new RegExp(String.raw`الساعه|\d:\d\d|\d *${PERIOD}`)
const TIME = new RegExp(String.raw`(\d{1,2})(?::(\d\d))? *${PERIOD}?`)

/** How long after now, in milliseconds; 0 where the text doesn't say it, or names no time that is worth a reminder. */
function amountAfter(text: string): number {
  const [, ...numbers] = AFTER.exec(text) ?? []
  const found = numbers.findIndex(number => number !== undefined)
  if (found < 0) return 0
  const amount = Number(numbers[found] || 1) * [...AMOUNTS, ...COUNTED][found][1]
  return amount <= FARTHEST_MS ? amount : 0
}

function namedDay(text: string, today: string): string | null {
  const inDays = (days: number) => addDays(days, new Date(today))
  const words = text.split(' ')
  if (/بعد (غد|بكره)/.test(text)) return inDays(2)
  if (TOMORROW.some(word => words.includes(word))) return inDays(1)
  if (words.includes('اليوم')) return today
  const weekday = WEEKDAYS.find(([word]) => words.includes(word))?.[1]
  return weekday === undefined ? null : inDays(((weekday - new Date(today).getUTCDay() + 6) % 7) + 1)
}

/**
 * The hour of the day that is meant by one of the clock. Without a word for it, the small hours are afternoon; those of a
 * night go on from 24, since they follow the day that it is named after.
 */
function hourOfDay(hour: number, period = ''): number {
  if (period.startsWith('ليل') && (hour < 6 || hour === 12)) return (hour % 12) + 24
  if (/^(مساء|عصر|ليل)/.test(period)) return hour < 12 ? hour + 12 : hour
  if (period.startsWith('ظهر')) return hour < 6 ? hour + 12 : hour
  if (period.startsWith('صباح')) return hour === 12 ? 0 : hour
  return !period && hour >= 1 && hour <= 6 ? hour + 12 : hour
}

export interface ReminderTime {
  /** ISO, in UTC. */
  due: string
  /** As Riyadh's clock shows it: "2026-10-25 09:30". */
  label: string
}

const at = (date: string, time: string): ReminderTime | null => {
  const due = riyadhInstant(date, time)
  return due === null ? null : { due, label: `${date} ${time}` }
}

/** The time that a note names in everyday Arabic: "بعد ساعة", "غدا الساعة 9 صباحا". Null where it names none. */
export function parseReminderTime(typed: string, now = Date.now()): ReminderTime | null {
  const text = normaliseArabicText(typed)
  const clockAt = (moment: number) => riyadhTimestamp(moment).slice(11, 16)
  const amount = amountAfter(text)
  if (amount > 0) return at(riyadhDate(now + amount), clockAt(now + amount))

  const today = riyadhDate(now)
  const day = namedDay(text, today)
  const [, hour, minute = '00', period] = (NAMES_TIME.test(text) && TIME.exec(text)) || []
  if (hour === undefined) return day === null ? null : at(day, '09:00')
  // Before the word for its half of the day makes another hour of it.
  if (Number(hour) > 23) return null
  const meant = hourOfDay(Number(hour), period)
  const time = `${String(meant % 24).padStart(2, '0')}:${minute}`
  const isNextDay = day ? meant >= 24 : time <= clockAt(now)
  return at(addDays(isNextDay ? 1 : 0, new Date(day ?? today)), time)
}
