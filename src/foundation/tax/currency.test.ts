import { expect, test } from 'vitest'
import {
  emptyFxState,
  functionalAmountOf,
  fxFieldsFor,
  latestStoredRate,
  netBeforeVat,
  noteFxFields,
  toFunctionalAmount,
  validateFxSnapshot,
} from './currency'

const dollars = (exchange_rate: unknown = 3.75, more: object = {}) => ({
  currency_code: 'USD',
  functional_currency_code: 'SAR',
  exchange_rate: exchange_rate as number,
  exchange_rate_date: '2026-02-01',
  exchange_rate_source: 'manual',
  ...more,
})

test.each([
  ['binary noise', 2.675, 1, 2.68, 2.68],
  ['binary noise', 1.005, 1, 1.01, 1.01],
  ['a refund', -10.125, 3.75, -37.97, -10.13],
  ['a plain amount', 100, '3.75', 375, 100],
  ['a rate rounded up at ten decimals', 1e10, 3.75123456785, 37512345679, 1e10],
  ['a rate rounded down at ten decimals', 1e10, 3.75123456784, 37512345678, 1e10],
  ['what rounds to nothing', -0.001, 1, 0, 0],
])('converts exactly: %s', (_, amount, rate, functional, own) => {
  const converted = toFunctionalAmount(amount, dollars(rate))
  expect([converted.functional_amount, converted.document_amount]).toEqual([functional, own])
})

const valid = {
  currencyCode: 'USD',
  functionalCurrencyCode: 'SAR',
  exchangeRate: '3.75',
  exchangeRateDate: '2026-02-01',
  exchangeRateSource: ' bank ',
}

test.each([
  [{ currencyCode: 'usd' }, 'currency_code_must_be_iso_4217'],
  [{ functionalCurrencyCode: '' }, 'functional_currency_code_must_be_iso_4217'],
  [{ exchangeRate: 0 }, 'exchange_rate_must_be_positive_finite'],
  [{ exchangeRate: '' }, 'exchange_rate_must_be_positive_finite'],
  [{ exchangeRate: 1e9 }, 'exchange_rate_out_of_range'],
  [{ exchangeRateDate: '2026-2-3' }, 'exchange_rate_date_required_yyyy_mm_dd'],
  [{ exchangeRateDate: '2026-02-30' }, 'exchange_rate_date_invalid'],
  [{ exchangeRateSource: ' ' }, 'exchange_rate_source_required_max_80'],
  [{ currencyCode: 'SAR', exchangeRate: 1.01 }, 'same_currency_exchange_rate_must_equal_one'],
])('a snapshot with %j fails', (wrong, code) => {
  expect(() => validateFxSnapshot({ ...valid, ...wrong })).toThrow(code)
})

test('a snapshot is stored with its rate as a number', () => {
  expect(validateFxSnapshot(valid)).toEqual(dollars(3.75, { exchange_rate_source: 'bank' }))
  expect(validateFxSnapshot({ ...valid, exchangeRate: 999999999.99 }).exchange_rate).toBe(999999999.99)
  expect(validateFxSnapshot({ ...valid, currencyCode: 'SAR', exchangeRate: 1 }).exchange_rate).toBe(1)
})

test.each([
  ['no row', null, 0],
  ['riyals', { total: '100' }, 100],
  ['the stored amount', dollars(3.75, { total: 100, total_functional: '375.01' }), 375.01],
  ['an empty stored amount', dollars(3.75, { total: 100, total_functional: '' }), 375],
  ['a rate without its date', dollars(3.75, { total: 100, exchange_rate_date: null }), 100],
  ['no rate', dollars(null, { total: 100 }), 100],
])('in riyals: %s', (_, row, amount) => expect(functionalAmountOf(row)).toBe(amount))

test('only an amount beyond all sense has no equivalent', () => {
  expect(() => functionalAmountOf(dollars(3.75, { total: 1e15 }))).toThrow('functional_amount_out_of_range')
})

test('the net of a foreign document is in riyals on both sides', () => {
  expect(netBeforeVat(dollars(3.75, { total: 115, vat_total: 15 }))).toBe(375)
})

test('a note counts at the rate of its invoice', () => {
  expect(noteFxFields(dollars(3.75, { total_functional: 9 }), { total: 10 })).toEqual(
    dollars(3.75, { total_functional: 37.5, vat_total_functional: 0 }),
  )
  expect(noteFxFields({ currency_code: 'SAR', functional_currency_code: 'SAR' }, { total: 10 })).toEqual({})
  expect(noteFxFields({}, { total: 10 })).toEqual({})
  expect(() => noteFxFields(dollars(null), { total: 10 })).toThrow()
})

test('a form saves the rate that was typed, also on an Arabic keyboard', () => {
  const state = { ...emptyFxState(), currency: 'USD', rate: '٣٫٧٥' }
  expect(fxFieldsFor(state, '2026-02-01', { total: 100, vat: 13.04 })).toEqual(
    dollars(3.75, { total_functional: 375, vat_total_functional: 48.9 }),
  )
  expect(fxFieldsFor(state, '2026-02-01', { total: 100 })).not.toHaveProperty('vat_total_functional')
  expect(fxFieldsFor(emptyFxState(), '2026-02-01', { total: 100 })).toEqual({})
  expect(() => fxFieldsFor({ ...state, rate: '' }, '2026-02-01', { total: 100 })).toThrow()
})

test('a document takes the latest rate that was known on its date', () => {
  const rate = (rate_date: string, more: object = {}) => ({
    currency_code: 'USD',
    functional_currency_code: 'SAR',
    rate: 3.75,
    rate_date,
    ...more,
  })
  const january = rate('2026-01-10')
  const march = rate('2026-03-01')
  const rates = [rate('2026-04-01', { currency_code: 'EUR' }), march, { ...march }, january]
  expect(latestStoredRate(rates, 'USD', '2026-02-15')).toBe(january)
  expect(latestStoredRate(rates, 'USD', '2026-03-01')).toBe(march)
  expect(latestStoredRate(rates, 'USD')).toBe(march)
  expect(latestStoredRate(rates, 'USD', '2026-01-09')).toBeNull()

  const [earlier, later] = ['T08', 'T09'].map(hour => ({ ...march, created_at: `2026-03-01${hour}` }))
  expect(latestStoredRate([earlier, later], 'USD')).toBe(later)
  expect(latestStoredRate([later, earlier], 'USD')).toBe(later)
})
