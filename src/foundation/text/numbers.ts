/** Text of any kind of input: null and undefined are empty. */
export const textOf = (value: unknown): string => (value === null || value === undefined ? '' : String(value))

/** A number, or 0 for whatever gives none. */
export function num(value: unknown): number {
  const number = Number(value)
  return Number.isFinite(number) ? number : 0
}

/** Arabic-Indic and Extended Arabic-Indic digits as Latin ones. */
export function toLatinDigits(value: unknown): string {
  return textOf(value).replace(/[\u0660-\u0669\u06f0-\u06f9]/g, digit => String(digit.charCodeAt(0) & 0xf))
}

/** Reads an amount as people type it: "1,234.50", "(500)", "١٢٫٥", "SAR 99". */
export function parseNumber(value: unknown): number {
  if (typeof value === 'number') return value
  const text = toLatinDigits(value).trim().replaceAll('٬', ',').replaceAll('٫', '.')
  const negative = text.startsWith('-') || (text.startsWith('(') && text.endsWith(')'))
  const magnitude = Number.parseFloat(text.replace(/[^\d.]/g, ''))
  if (!magnitude) return 0
  return negative ? -magnitude : magnitude
}

const LTR_ISOLATE = '\u2066'
const POP_ISOLATE = '\u2069'

// What rounds to nothing shows no minus.
const format = (minimumFractionDigits: number, maximumFractionDigits: number) =>
  new Intl.NumberFormat('en-US', { minimumFractionDigits, maximumFractionDigits, signDisplay: 'negative' })
const moneyFormat = format(2, 2)
const intFormat = format(0, 3)
const percentFormat = format(0, 1)

/** An amount with its currency, isolated so that it keeps its order inside Arabic text. */
export const formatMoney = (amount: unknown, currency = 'SAR'): string =>
  `${LTR_ISOLATE}${moneyFormat.format(num(amount))} ${currency || 'SAR'}${POP_ISOLATE}`

export const SAR = (amount: unknown): string => formatMoney(amount)

/** Quantities and rates: grouped, at most three decimals. */
export const formatInt = (value: unknown): string => intFormat.format(num(value))

export const formatPercent = (value: unknown): string => `${percentFormat.format(num(value))}%`
