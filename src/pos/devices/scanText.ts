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
