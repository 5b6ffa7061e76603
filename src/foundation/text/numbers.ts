/** Text of any kind of input: null and undefined are empty. */
export const textOf = (value: unknown): string => (value === null || value === undefined ? '' : String(value))

/** A number, or 0 for whatever gives none. */
export function num(value: unknown): number {
  const number = Number(value)
  return Number.isFinite(number) ? number : 0
}

/** Rounded to tenths, such as hours and days of leave. */
export const oneDecimal = (value: number): number => Math.round(value * 10) / 10

export const roundCents = (value: unknown): number => Math.round(num(value) * 100) / 100

/** To the halala as people round it: 1.005 is 1.01, although a computer holds a little less. */
export const roundMoney = (value: unknown): number => roundCents(num(value) + Number.EPSILON)

/** Arabic-Indic and Extended Arabic-Indic digits as Latin ones. */
export function toLatinDigits(value: unknown): string {
  return textOf(value).replace(/[\u0660-\u0669\u06f0-\u06f9]/g, digit => String(digit.charCodeAt(0) & 0xf))
}

/**
 * An amount as people write or copy it, as plain digits: "-1234.5" for "(1,234.50)" or "-١٬٢٣٤٫٥ ر.س". Whatever shows no
 * digit, such as the marks that keep an amount in order inside Arabic text, doesn't count.
 */
export function amountText(value: unknown): string {
  const text = toLatinDigits(value)
    .replaceAll('٫', '.')
    .replace(/[\s\p{Cf}]|\p{L}\./gu, '')
  const sign = /^[-−]|^\(.*\)$/.test(text) ? '-' : ''
  return sign + text.replace(/[^\d.]/g, '')
}

const MONEY = String.raw`(?:SA?R|[A-Z]{3}|\p{L}\.\p{L}\.?|ريال|\p{Sc})`
const ENTRY = new RegExp(String.raw`^([-−(]?)${MONEY}?([-−]?)(\d*|[1-9]\d{0,2}(?:,\d{3})+)(\.\d*)?${MONEY}?\)?$`, 'u')

/**
 * An amount that somebody enters, as plain digits. Null for what holds more than one amount and its currency: "1500,75",
 * "0,018" and "1500*2" would become another one if only their digits counted.
 */
export function enteredAmount(entry: string): string | null {
  const text = toLatinDigits(entry)
    .replaceAll('٫', '.')
    .replace(/\p{Cf}/gu, '')
    .replace(/[٬،]|(?<=\d)\s+(?=\d)/g, ',')
    .replace(/\s/g, '')
  const [found, before, after, whole, decimals = ''] = ENTRY.exec(text) ?? []
  return found === undefined ? null : (before || after ? '-' : '') + whole.replaceAll(',', '') + decimals
}

/** Plain digits in groups of three; whatever else stands there stays. */
export const groupedAmount = (text: string): string =>
  /^-?\d+(\.\d*)?$/.test(text) ? text.replace(/\d+/, whole => whole.replace(/\d(?=(\d{3})+$)/g, '$&,')) : text

/** Reads an amount as people type it: "1,234.50", "(500)", "١٢٫٥", "SAR 99". */
export const parseNumber = (value: unknown): number =>
  typeof value === 'number' ? value : Number.parseFloat(amountText(value)) || 0

/** Banks also end what went out with its minus, or with the side on which it stands: "250-", "250 DR". */
export const endsAsMoneyOut = (amount: string): boolean => /\p{Nd}\s*([-−]|d[rb]\.?|مدين|خصم)$/iu.test(amount.trim())

const LTR_ISOLATE = '\u2066'
const POP_ISOLATE = '\u2069'

/** The first format of a page takes the browser some 40 ms to make, so it waits until a number is shown. */
export function numberFormat(minimumFractionDigits: number, maximumFractionDigits: number): (number: number) => string {
  let made: Intl.NumberFormat | undefined
  return number => {
    // What rounds to nothing shows no minus.
    made ??= new Intl.NumberFormat('en-US', { minimumFractionDigits, maximumFractionDigits, signDisplay: 'negative' })
    return made.format(number)
  }
}
const moneyFormat = numberFormat(2, 2)
const intFormat = numberFormat(0, 3)
const percentFormat = numberFormat(0, 1)

/** An amount without its currency, where that is plain. */
export const formatAmount = (amount: unknown): string => moneyFormat(num(amount))

/** An amount without its currency that shows its halalas only where there are some: two digits, never one. */
export const formatRiyals = (amount: unknown): string =>
  Math.round(num(amount) * 100) % 100 === 0 ? intFormat(Math.round(num(amount))) : formatAmount(amount)

/** A sum where there is room for a few digits: "98.9M". */
export function formatShort(sum: unknown): string {
  const whole = Math.round(num(sum))
  if (Math.abs(whole) < 100_000) return intFormat(whole)
  shortFormat ??= new Intl.NumberFormat('en-US', { notation: 'compact', maximumSignificantDigits: 3 })
  return shortFormat.format(whole)
}
let shortFormat: Intl.NumberFormat | undefined

/** An amount with its currency, isolated so that it keeps its order inside Arabic text. */
export const formatMoney = (amount: unknown, currency = 'SAR'): string =>
  `${LTR_ISOLATE}${formatAmount(amount)} ${currency || 'SAR'}${POP_ISOLATE}`

export const SAR = (amount: unknown): string => formatMoney(amount)

/** Quantities and rates: grouped, at most three decimals. */
export const formatInt = (value: unknown): string => intFormat(num(value))

export const formatPercent = (value: unknown): string => `${percentFormat(num(value))}%`
