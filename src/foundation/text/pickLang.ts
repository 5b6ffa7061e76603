import type { Bilingual } from './language'

const isBilingual = (value: unknown): value is Bilingual =>
  value instanceof Object && !Array.isArray(value) && ('ar' in value || 'en' in value)

/** The text of an {ar, en} value in a language; any other value comes back as it is. */
export function pickLang<Value>(value: Value, lang: string): Exclude<Value, Bilingual> | string
export function pickLang(value: unknown, lang: string): unknown {
  if (!isBilingual(value)) return value
  const { ar, en } = value
  return (lang === 'en' ? en : ar) ?? ar ?? en
}
