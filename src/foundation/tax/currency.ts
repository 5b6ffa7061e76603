// Edge functions load this file as it is, and their runtime wants the extension of every import.
import { isIsoDate } from '../text/dates.ts'
import { amountText, num } from '../text/numbers.ts'

/** The books are kept in riyals, whatever a document is written in. */
export const FUNCTIONAL_CURRENCY = 'SAR'

/** What the currency box suggests; any other code may be typed. */
export const CURRENCY_CODES = [
  ...['SAR', 'USD', 'EUR', 'GBP', 'AED', 'KWD', 'BHD', 'OMR', 'QAR', 'JOD', 'EGP', 'TRY', 'INR', 'PKR', 'CNY', 'JPY'],
  'CHF',
]

/** From here on a number doesn't hold its halalas. */
const FX_AMOUNT_LIMIT = 1e15

/** The exchange rate that a document was written at, as its row keeps it. */
export interface FxSnapshot {
  currency_code: string
  functional_currency_code: string
  /** Riyals for one unit. */
  exchange_rate: number
  exchange_rate_date: string
  exchange_rate_source: string
}

type StoredSnapshot = { [Field in keyof FxSnapshot]?: FxSnapshot[Field] | null }

export interface FxConversion extends Omit<FxSnapshot, 'currency_code'> {
  document_amount: number
  document_currency_code: string
  functional_amount: number
}

interface SnapshotInput {
  currencyCode?: unknown
  functionalCurrencyCode?: unknown
  exchangeRate?: unknown
  exchangeRateDate?: unknown
  exchangeRateSource?: unknown
}

export const isCurrencyCode = (value: unknown): value is string => typeof value === 'string' && /^[A-Z]{3}$/.test(value)

/** Checks what a document says of its exchange rate; a failure's message is one of the codes below. */
export function validateFxSnapshot(given: SnapshotInput): FxSnapshot {
  const { currencyCode, functionalCurrencyCode, exchangeRateDate, exchangeRateSource } = given
  const rate = Number(given.exchangeRate)
  if (!isCurrencyCode(currencyCode)) throw new TypeError('currency_code_must_be_iso_4217')
  if (!isCurrencyCode(functionalCurrencyCode)) throw new TypeError('functional_currency_code_must_be_iso_4217')
  if (!Number.isFinite(rate) || rate <= 0) throw new RangeError('exchange_rate_must_be_positive_finite')
  if (rate >= 1e9) throw new RangeError('exchange_rate_out_of_range')
  if (typeof exchangeRateDate !== 'string' || !/^\d{4}-\d{2}-\d{2}$/.test(exchangeRateDate)) {
    throw new TypeError('exchange_rate_date_required_yyyy_mm_dd')
  }
  if (!isIsoDate(exchangeRateDate)) throw new TypeError('exchange_rate_date_invalid')
  const source = typeof exchangeRateSource === 'string' ? exchangeRateSource.trim() : ''
  if (!source || source.length > 80) throw new TypeError('exchange_rate_source_required_max_80')
  if (currencyCode === functionalCurrencyCode && rate !== 1) {
    throw new RangeError('same_currency_exchange_rate_must_equal_one')
  }
  return {
    currency_code: currencyCode,
    functional_currency_code: functionalCurrencyCode,
    exchange_rate: rate,
    exchange_rate_date: exchangeRateDate,
    exchange_rate_source: source,
  }
}

/** A number as a whole count of its p-th decimals, halves away from zero. */
function toScaledInteger(value: number, decimals: number): bigint {
  if (!(Math.abs(value) < FX_AMOUNT_LIMIT)) throw new RangeError('functional_amount_out_of_range')
  const [whole, fraction] = Math.abs(value)
    .toFixed(decimals + 4)
    .split('.')
  const scaled = BigInt(whole + fraction.slice(0, decimals)) + (fraction[decimals] >= '5' ? 1n : 0n)
  return value < 0 ? -scaled : scaled
}

/** A count of p-th decimals as a count of hundredths, halves away from zero. */
function rescaleToCents(value: bigint, decimals: number): number {
  const divisor = 10n ** BigInt(decimals - 2)
  const cents = Number(((value < 0n ? -value : value) + divisor / 2n) / divisor)
  return value < 0n && cents ? -cents : cents
}

/** An amount at a rate, in riyals and exact to the halala. */
const convert = (amount: number, rate: number): number =>
  rescaleToCents(toScaledInteger(amount, 6) * toScaledInteger(rate, 10), 16) / 100

/** Converts an amount by a snapshot in its stored or in its input form. */
export function toFunctionalAmount(amount: unknown, snapshot: StoredSnapshot | SnapshotInput): FxConversion {
  const value = Number(amount)
  if (!Number.isFinite(value)) throw new TypeError('document_amount_must_be_finite')
  if (!snapshot || typeof snapshot !== 'object') throw new TypeError('valid_fx_snapshot_required')
  const given: StoredSnapshot & SnapshotInput = snapshot
  const { currency_code, ...rate } = validateFxSnapshot({
    currencyCode: given.currency_code ?? given.currencyCode,
    functionalCurrencyCode: given.functional_currency_code ?? given.functionalCurrencyCode,
    exchangeRate: given.exchange_rate ?? given.exchangeRate,
    exchangeRateDate: given.exchange_rate_date ?? given.exchangeRateDate,
    exchangeRateSource: given.exchange_rate_source ?? given.exchangeRateSource,
  })
  return {
    document_amount: rescaleToCents(toScaledInteger(value, 6), 6) / 100,
    document_currency_code: currency_code,
    functional_amount: convert(value, rate.exchange_rate),
    ...rate,
  }
}

/** What a row of any currency counts in the company's books. */
export function functionalAmountOf(row: object | null | undefined, field = 'total'): number {
  if (!row) return 0
  const read = (name: string): unknown => Reflect.get(row, name)
  const stored = read(`${field}_functional`)
  if (stored !== null && stored !== undefined && stored !== '') return num(stored)
  const amount = num(read(field))
  const currency = read('currency_code')
  const functional = read('functional_currency_code')
  if (!currency || !functional || currency === functional) return amount
  const rate = num(read('exchange_rate'))
  return rate > 0 && read('exchange_rate_date') ? convert(amount, rate) : amount
}

export const netBeforeVat = (document: object | null | undefined): number =>
  functionalAmountOf(document, 'total') - functionalAmountOf(document, 'vat_total')

interface DocumentAmounts {
  total: number | string | null | undefined
  vat?: number | string | null
}

interface FunctionalTotals {
  total_functional?: number
  vat_total_functional?: number
}

/** The currency fields of a credit or debit note, which counts at the rate of its invoice; fails without a valid one. */
export function noteFxFields(
  invoice: StoredSnapshot,
  { total, vat }: DocumentAmounts,
): StoredSnapshot & FunctionalTotals {
  const { currency_code, functional_currency_code, exchange_rate, exchange_rate_date, exchange_rate_source } = invoice
  if (!currency_code || currency_code === functional_currency_code) return {}
  const snapshot = { currency_code, functional_currency_code, exchange_rate, exchange_rate_date, exchange_rate_source }
  return {
    ...snapshot,
    total_functional: toFunctionalAmount(total ?? 0, snapshot).functional_amount,
    vat_total_functional: toFunctionalAmount(vat ?? 0, snapshot).functional_amount,
  }
}

/** What a document's form keeps of its currency box. */
export interface FxFormState {
  currency: string
  /** As typed. */
  rate: string
  /** Empty for the document's own date. */
  rateDate: string
  source: string
  /** Keep the rate for later documents. */
  saveRate: boolean
  /** The user typed a rate or its date, which stored rates then leave alone. */
  typed?: boolean
  /** The user typed the date of the rate, which another rate then leaves alone. */
  dated?: boolean
  /** The user said that the rate is right, far as it is from the last known one. */
  sure?: boolean
}

export const emptyFxState = (): FxFormState => ({
  currency: FUNCTIONAL_CURRENCY,
  rate: '',
  rateDate: '',
  source: 'manual',
  saveRate: false,
})

/** The currency fields to save with a document; fails like `validateFxSnapshot`. */
export function fxFieldsFor(
  state: FxFormState | null | undefined,
  documentDate: string,
  { total, vat }: DocumentAmounts,
): Partial<FxSnapshot> & FunctionalTotals {
  if (!state || state.currency === FUNCTIONAL_CURRENCY) return {}
  const snapshot = validateFxSnapshot({
    currencyCode: state.currency,
    functionalCurrencyCode: FUNCTIONAL_CURRENCY,
    exchangeRate: amountText(state.rate),
    exchangeRateDate: state.rateDate || documentDate,
    exchangeRateSource: state.source || 'manual',
  })
  const inRiyals = (amount: unknown) => toFunctionalAmount(amount, snapshot).functional_amount
  return {
    ...snapshot,
    total_functional: inRiyals(total),
    ...(vat !== null && vat !== undefined && { vat_total_functional: inRiyals(vat) }),
  }
}

/** A row of the company's saved rates. */
export interface StoredRate {
  currency_code: string
  functional_currency_code?: string | null
  rate: number
  rate_date: string
  source?: string | null
  created_at?: string | null
}

/** The latest saved rate of a currency that was known on a date; of one day's the one that was saved last. */
export function latestStoredRate<Rate extends StoredRate>(
  rates: readonly Rate[],
  currency: string,
  date?: string | null,
): Rate | null {
  const known = ({ rate_date, created_at }: Rate) => `${rate_date} ${created_at ?? ''}`
  let latest: Rate | null = null
  for (const rate of rates) {
    if (rate.currency_code !== currency || rate.functional_currency_code !== FUNCTIONAL_CURRENCY) continue
    if (date && rate.rate_date > date) continue
    if (!latest || known(rate) > known(latest)) latest = rate
  }
  return latest
}

/** How far a rate may be from the last known one before it is asked about. */
const RATE_TOLERANCE = 0.1

/** The last known rate where one that was typed is far from it, as 44 is from 4.4. */
export function rateFarFrom<Rate extends StoredRate>(
  rates: readonly Rate[],
  { currency, rate: typed }: FxFormState,
  date: string,
): Rate | null {
  const known = latestStoredRate(rates, currency, date) ?? latestStoredRate(rates, currency)
  const rate = num(amountText(typed))
  return known && rate > 0 && Math.abs(rate / known.rate - 1) > RATE_TOLERANCE ? known : null
}
