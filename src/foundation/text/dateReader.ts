import { MONTH_NAMES } from './dates'
import { readDate } from './typedDates'

const MONTHS = Object.values(MONTH_NAMES).flatMap(names =>
  names.map((name, at) => [name.toLowerCase(), at + 1] as const),
)

/** What a cell says of the day, without the time behind it. */
const dayPart = (cell: string): string =>
  cell
    .trim()
    .toLowerCase()
    .replace(/[\sT,]+\p{Nd}{1,2}:.*$/iu, '')

function dayNamed(day: string, monthFirst: boolean): string | null {
  const named = MONTHS.find(([name]) => day.includes(name))
  const text = named
    ? day.replace(/^([^\p{Nd}]+)(\p{Nd}+)[^\p{Nd}]+/u, '$2 $1 ').replace(/[^\p{Nd}]*\p{L}[^\p{Nd}]*/u, `/${named[1]}/`)
    : day
  const [, first, second, year] = /^(\p{Nd}{1,2})[/.-](\p{Nd}{1,2})[/.-](\p{Nd}{2}|\p{Nd}{4})$/u.exec(text) ?? []
  if (!year) return readDate(text)
  return readDate([...(monthFirst && !named ? [second, first] : [first, second]), year.padStart(4, '20')].join('/'))
}

/**
 * Reads the dates of a column, with or without a time, as programs write them: day first, unless more of them are dates the
 * other way.
 */
export function dateReader(cells: readonly string[]) {
  // A long log names each day many times.
  const times = new Map<string, number>()
  for (const cell of cells) {
    const day = dayPart(cell)
    if (day) times.set(day, (times.get(day) ?? 0) + 1)
  }
  const all = [...times.values()].reduce((sum, count) => sum + count, 0)
  const readAs = (monthFirst: boolean) => {
    const days = new Map([...times.keys()].map(day => [day, dayNamed(day, monthFirst)]))
    const count = [...days].reduce((sum, [day, date]) => sum + (date ? (times.get(day) ?? 0) : 0), 0)
    return { days, count }
  }
  const usual = readAs(false)
  const american = usual.count < all ? readAs(true) : usual
  const { days, count } = american.count > usual.count ? american : usual
  return {
    /** Whether any of them is a date. */
    any: count > 0,
    /** The day that one of the cells names; null when it is none. */
    read: (cell: string): string | null => days.get(dayPart(cell)) ?? null,
  }
}
