import { num, toLatinDigits } from '../../foundation/text/numbers'

interface ScanText {
  qty: number
  code: string
}

/** What was scanned or typed as a code, with how many in front of it: "3*6281234567895". */
export function parseScanText(text: string): ScanText {
  const typed = toLatinDigits(text).trim()
  const [, qty, code] = /^(\d{1,4}(?:\.\d{1,3})?)\s*[*×xX]\s*(\S.*)$/.exec(typed) ?? []
  return num(qty) > 0 ? { qty: num(qty), code } : { qty: 1, code: typed }
}

/** What was scanned. A code can begin like a quantity itself, as "60X60" on a tile, so the whole text is looked for first. */
export function findScanned<Found>(
  text: string,
  find: (code: string) => Found | undefined,
): ScanText & { whole: string; found?: Found } {
  const whole = toLatinDigits(text).trim()
  const found = find(whole)
  if (found) return { qty: 1, code: whole, whole, found }
  const parsed = parseScanText(text)
  return { ...parsed, whole, found: parsed.code === whole ? undefined : find(parsed.code) }
}
