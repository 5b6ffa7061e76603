import type { Lang } from './language'

/** Keeps a date, a code or a phone number in its order inside Arabic text. */
export const ltr = (text: string): string => `\u2066${text}\u2069`

/** Sets a name apart in a sentence: neither turns the other around, whichever language each is in. */
export const apart = (name: string): string => `\u2068${name}\u2069`

/** A record by its code and its name. */
export const coded = (code: string, name: string): string => `${ltr(code)} — ${apart(name)}`

/** From one place, time or state to the next. The arrow runs as the language does, whichever language the names are in. */
export const route = (stops: (string | null | undefined)[], lang: Lang): string => {
  const names = stops.flatMap(stop => (stop ? [apart(stop)] : []))
  if (names.length < 2) return names.join('')
  return lang === 'en' ? ltr(names.join(' → ')) : `\u2067${names.join(' ← ')}\u2069`
}

/** Letters that turn the dates behind them around. */
export const ARABIC = /[\u0620-\u064a]/

/** Dates, months, percentages, and codes with numbers; neither a range of numbers nor a part of an address. */
export const CODES =
  /(?<![\w/.@=+-])(?:\d{4}-\d\d|\d[\d.,]*%|(?=[a-z-]*\d)(?=[\d-]*[a-z]|\d+-\d+-)[a-z\d]+(?:-[a-z\d]+)+)(?![\w@-])/gi

/** Keeps the signs of percentages behind their numbers in a text, and behind the places for numbers. */
export const withPercents = (text: string): string =>
  text.includes('%') && ARABIC.test(text) ? text.replace(/(?:\{\w+\}|\d[\d.,]*)%/g, ltr) : text

/** Keeps the dates, percentages and codes of an Arabic text in their order, and each on one line. */
export const withCodes = (text: string): string =>
  text.replace(CODES, (code, at: number) => {
    const whole = code.replaceAll('-', '-\u2060')
    return /[\u2066-\u2068]/.test(text.charAt(at - 1)) ? whole : ltr(whole)
  })

/** Whether a text is made of parts that are set apart, which follow each other as the page is read. */
export const hasParts = (text: string): boolean => /[\u2066-\u2068]/.test(text)

/** The text alone, as it is searched. */
export const withoutMarks = (text: string): string => text.replace(/[\u2060\u2066-\u2069]/g, '')
