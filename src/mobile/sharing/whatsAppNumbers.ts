import { readLocalJson, writeLocalJson } from '../../foundation/remember'
import { toLatinDigits } from '../../foundation/text/numbers'

const RECENT_KEY = 'navo-wa-recent'
const RECENT_MAX = 5

/** A typed number with its country code and nothing but digits; null where nobody can have it. */
export function normalizeWhatsAppNumber(typed: string): string | null {
  const digits = toLatinDigits(typed)
    .replace(/\D/g, '')
    .replace(/^00/, '')
    .replace(/^0?(?=5\d{8}$)/, '966')
  return /^[1-9]\d{7,14}$/.test(digits) ? digits : null
}

/** Those that something was sent to, the last one first. */
export function recentNumbers(): string[] {
  const stored = readLocalJson<unknown>(RECENT_KEY, null)
  return Array.isArray(stored) ? stored.filter(number => typeof number === 'string').slice(0, RECENT_MAX) : []
}

export function rememberNumber(number: string): string[] {
  const numbers = [number, ...recentNumbers().filter(known => known !== number)].slice(0, RECENT_MAX)
  writeLocalJson(RECENT_KEY, numbers)
  return numbers
}
