import { expect, test } from 'vitest'
import type { RfqQuote } from '../../foundation/backend/schema'
import type { PurchaseLine } from '../jsonColumns'
import { quoteLinesFromPrices, rankQuotes, rfqQuoteTotal, validateRequisition } from './quotes'

const line = (id: string, changes: Partial<PurchaseLine> = {}): PurchaseLine => ({
  ...{ id, item_code: '', description: id, qty: 1, unit_price: 0, tax_rate: 15 },
  ...changes,
})

test.each([
  ['blank lines do not count', [line('a'), line('', { qty: '' }), line(' ')], 1],
  ['a code says enough', [line('', { item_code: 'A-1' })], 1],
  ['nothing is asked for', [line('')], undefined],
  ['a quantity is missing', [line('a'), line('b', { qty: '' })], undefined],
  ['a quantity is 0', [line('a', { qty: '0' })], undefined],
])('a requisition where %s', (_, lines, kept) => {
  expect(validateRequisition(lines)?.length).toBe(kept)
})

test.each([
  ['the usual VAT', [line('a', { qty: '2' })], { a: '100' }, 230],
  ['half a halala of VAT, of which a computer holds less', [line('a')], { a: '1.90' }, 2.19],
  ['no price for a line', [line('a'), line('b')], { b: '10' }, 11.5],
  ['no VAT', [line('a', { tax_rate: 0 })], { a: '1.005' }, 1.01],
  ['an old line that names no rate', [line('a', { tax_rate: '' })], { a: '1' }, 1.15],
  ['fractions that only count together', [line('a'), line('b'), line('c')], { a: '0.33', b: '0.33', c: '0.33' }, 1.14],
])('a quote with %s', (_, lines, prices, total) => {
  expect(rfqQuoteTotal(quoteLinesFromPrices(lines, prices))).toBe(total)
})

const quote = (id: string, total: number, changes: Partial<RfqQuote> = {}) =>
  ({
    id,
    supplier_name: id,
    total,
    delivery_days: 5,
    currency_code: 'SAR',
    lines: [line('a', { unit_price: 1 })],
    ...changes,
  }) as RfqQuote

test.each([
  ['the lowest total', [quote('dear', 2), quote('cheap', 1)], 'cheap dear'],
  ['the shortest time at one total', [quote('unknown', 1, { delivery_days: null }), quote('slow', 1)], 'slow unknown'],
  ['the newest of equal ones', [quote('new', 1), quote('old', 1)], 'new old'],
  [
    'what supplies everything, before what is cheap because a line is missing',
    [quote('part', 1, { lines: [line('a', { unit_price: 1 }), line('b')] }), quote('whole', 9)],
    'whole part',
  ],
  [
    'what a supplier asks now, not what was typed before',
    [quote('650', 650, { supplier_name: 'Amal' }), quote('other', 300), quote('65', 65, { supplier_name: ' amal' })],
    'other 650',
  ],
  [
    'only what is in the currency of the newest',
    [quote('usd', 9, { currency_code: 'USD' }), quote('sar', 1), quote('older', 2, { currency_code: null })],
    'usd, sar older',
  ],
])('first comes %s', (_, quotes, order) => {
  const { ranked, incomparable } = rankQuotes(quotes)
  const ids = [ranked, incomparable].map(list => list.map(({ id }) => id).join(' '))
  expect(ids.filter(Boolean).join(', ')).toBe(order)
  expect(ranked.map(({ rank, best }) => [rank, best])).toEqual(ranked.map((_, at) => [at + 1, at === 0]))
})
