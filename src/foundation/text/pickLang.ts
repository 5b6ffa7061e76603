import type { Lang } from './language'

/** The text of an {ar, en} value in a language; any other value comes back as it is. */
export function pickLang(value: unknown, lang: string): string {
  if (value === null || value === undefined) return ''
  if (typeof value !== 'object' || Array.isArray(value)) return value as string
  const { ar, en } = value as Partial<Record<Lang, string>>
  return (lang === 'en' ? en : ar) ?? ar ?? en ?? ''
}
