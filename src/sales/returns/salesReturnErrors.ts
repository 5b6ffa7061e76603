import { num } from '../../foundation/text/numbers'

/** A line as the form holds it: the quantity stays as it was typed. */
interface AskedLine {
  max: number
  qty?: number | string | null
}

/** What is wrong with the quantities that a customer brings back; each key once. The server looks at them again. */
export function salesReturnErrors(lines: readonly AskedLine[]): string[] {
  // Nothing is left of this invoice.
  if (lines.length === 0) return ['not_returnable']
  const faults = lines.flatMap(({ max, qty }) => (num(qty) < 0 ? 'negative' : num(qty) > max ? 'exceeds' : []))
  return [...new Set([...faults, ...(lines.some(({ qty }) => num(qty) > 0) ? [] : ['no_qty'])])]
}
