import { riyadhTimestamp } from '../foundation/text/dates'

/** The id of something that this phone alone keeps: when it was made, and some random characters. */
export function newKeptId(kind: string, randomCharacters: number): string {
  const random = [...crypto.getRandomValues(new Uint8Array(randomCharacters))].map(byte => (byte % 36).toString(36))
  return kind + Date.now().toString(36) + random.join('')
}

/** What it is called until its owner names it: "مستند 2026-10-25 09:30". */
export const datedName = (what: string): string => `${what} ${riyadhTimestamp(new Date()).slice(0, 16)}`

export const NOT_KEPT = 'تعذّر الحفظ على هاتفك (الذاكرة ممتلئة أو التخزين محظور).'
