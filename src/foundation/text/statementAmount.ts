import { toLatinDigits } from './numbers'

/** Arabic-Indic digits and their separators as Latin ones. */
export const latinNumerals = (value: unknown): string => toLatinDigits(value).replaceAll('٫', '.').replaceAll('٬', ',')

/** The amount that a cell of a statement holds, whichever mark its bank takes for decimals; null for none. */
export function parseStatementAmount(value: unknown): number | null {
  if (typeof value === 'number') return Number.isFinite(value) ? value : null
  const marks = latinNumerals(value)
    .replaceAll('−', '-')
    // The dots of "ر.س" belong to the word.
    .replace(/\p{L}\./gu, '')
    .replace(/[^\d.,()+-]/g, '')
  if (!marks) return null
  const sign = /^(-|\(.*\)$)/.test(marks) ? -1 : 1
  let digits = marks.replace(/[()+-]/g, '')
  const [comma, point] = [digits.lastIndexOf(','), digits.lastIndexOf('.')]
  const decimalComma = point < 0 ? /,\d{1,2}$/.test(digits) : comma > point
  digits = decimalComma ? digits.replaceAll('.', '').replace(',', '.') : digits.replaceAll(',', '')
  const amount = Number(digits)
  return Number.isFinite(amount) ? sign * amount || 0 : null
}
