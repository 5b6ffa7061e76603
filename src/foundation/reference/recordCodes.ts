import { escapeRegExp } from '../text/html'
import { textOf } from '../text/numbers'

/** A code as it is told from others: however its letters are cased. */
export const comparableCode = (code: unknown): string => textOf(code).trim().toLowerCase()

/** The next free code of a series: "CUST-007" after "CUST-006". */
export function nextCode(prefix: string, codes: Iterable<string | null | undefined>, width = 3): string {
  const shape = new RegExp(`^${escapeRegExp(prefix)}-(\\d+)$`, 'i')
  let highest = 0
  for (const code of codes) highest = Math.max(highest, Number(shape.exec(textOf(code).trim())?.[1] ?? 0))
  return `${prefix}-${String(highest + 1).padStart(width, '0')}`
}

/** Whether a code is taken, however its letters are cased. */
export function isDuplicateCode(code: string, codes: readonly (string | null | undefined)[]): boolean {
  const wanted = comparableCode(code)
  return wanted !== '' && codes.some(taken => comparableCode(taken) === wanted)
}
