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

/** The text alone, as it is searched. */
export const withoutMarks = (text: string): string => text.replace(/[\u2066-\u2069]/g, '')
