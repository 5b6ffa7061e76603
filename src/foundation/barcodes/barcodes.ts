type BarcodeFormat = 'EAN13' | 'EAN8' | 'CODE128'

/** Of an EAN, from the digits before it: every other one counts three times, the last one always. */
function checkDigit(digits: string): string {
  const sum = [...digits].reverse().reduce((total, digit, place) => total + Number(digit) * (place % 2 ? 1 : 3), 0)
  return String((10 - (sum % 10)) % 10)
}

const isEan = (text: string, length: number): boolean =>
  text.length === length && /^[0-9]+$/.test(text) && text.endsWith(checkDigit(text.slice(0, -1)))

/** How a text is drawn as a barcode; null when no scanner could read it. */
export function barcodeFormat(text: string | null | undefined): BarcodeFormat | null {
  const code = (text ?? '').trim()
  if (isEan(code, 13)) return 'EAN13'
  if (isEan(code, 8)) return 'EAN8'
  return /^[ -~]{1,40}$/.test(code) ? 'CODE128' : null
}

/** Whether a number is one that shops give themselves; nobody else knows what it means. */
export const isStoreEan13 = (text: string): boolean => text.startsWith('2') && isEan(text, 13)

const MOST_TRIES = 100_000

const trimmed = (codes: Iterable<string | null | undefined>): Set<string> =>
  new Set([...codes].map(code => (code ?? '').trim()))

function firstFree(taken: Set<string>, start: number): string | null {
  const first = Math.max(1, start)
  for (let count = first; count < first + MOST_TRIES; count++) {
    const digits = `20${String(count).padStart(10, '0')}`
    const code = digits + checkDigit(digits)
    if (!taken.has(code)) return code
  }
  return null
}

/** The first number for an item of this store that no item has yet, from a counter on. @spare */
export const nextStoreEan13 = (existing: Iterable<string | null | undefined> = [], start = 1): string | null =>
  firstFree(trimmed(existing), start)

/** Numbers for several items, none of them taken or given twice. */
export function* newStoreEan13s(existing: Iterable<string | null | undefined>): Generator<string, void> {
  const taken = trimmed(existing)
  for (let code = firstFree(taken, 1); code; code = firstFree(taken, Number(code.slice(2, 12)) + 1)) yield code
}
