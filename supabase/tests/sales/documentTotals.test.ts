import { isDeepStrictEqual } from 'node:util'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { toFunctionalAmount } from '../../../src/foundation/tax/currency'
import { computeInvoiceTotals, fromHalalas, type PricedLine, readPrice } from '../../../src/foundation/tax/invoiceMaths'

// The page shows what a document comes to, and the server stores it: here both work it out.

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

type Document = [lines: PricedLine[], discountType?: string | null, discountValue?: number]

function inThePage([lines, type, value]: Document) {
  const { totals, vatBreakdown } = computeInvoiceTotals(lines, type, value)
  const { subtotal, invoiceDiscount: discount_total, vat: vat_total, total } = totals
  return { subtotal, discount_total, vat_total, total, vat_groups: vatBreakdown, read: fromHalalas(readPrice(lines)) }
}

const onTheServer = async (documents: Document[]) => {
  const { rows } = await db.query<{ totals: object }>(
    `select to_jsonb(totals) || jsonb_build_object('read', coalesce(app.read_price(parts -> 0), 0)) as totals
     from jsonb_array_elements($1) with ordinality as document (parts, place)
     cross join app.document_totals(parts -> 0, parts ->> 1, (parts ->> 2)::float8) as totals order by place`,
    [documents],
  )
  return rows.map(({ totals }) => totals)
}

const line = (unit_price: unknown, more: object = {}) => ({ qty: 1, unit_price: unit_price as number, ...more })

test.each<[string, Document, total: number]>([
  ['nothing', [[]], 0],
  ['a discount for each unit', [[line(10, { qty: 3, discount_value: 1 })]], 31.05],
  ['a discount in percent', [[line('10', { qty: '3', discount_type: 'percent', discount_value: '10' })]], 31.05],
  ['a line whose discount is larger', [[line(10, { discount_value: 11 }), line(1)]], 1.15],
  ['typed text', [[line(' 1.5 ', { qty: '+2.' }), line('.5'), line('1e2')]], 119.03],
  ['nonsense', [[line('abc'), line('.'), line('1,5'), line(null), line(''), line('NaN'), line(1, { qty: '--1' })]], 0],
  ['halves of halalas', [[line(0.285), line(1.005), line(2.675)]], 4.57],
  ['VAT in halves of halalas', [[line(0.1), line(0.1), line(0.3)]], 0.59],
  ['a discount that no line shares evenly', [[line(0.01), line(0.01), line(0.01)], 'amount', 0.02], 0.01],
  ['equal remainders', [[line(0.01), line(0.04), line(0.01)], 'amount', 0.02], 0.04],
  ['a discount above the lines', [[line(100), line(200)], 'amount', 500], 0],
  ['a negative discount', [[line(100)], 'percent', -5], 115],
  ['a discount whose halalas are no binary fraction', [[line(100)], 'amount', 1.005], 113.85],
  ['other rates', [[line(100, { tax_rate: 5 }), line(100, { tax_rate: '0' }), line(100, { tax_rate: 'x' })]], 305],
  [
    'categories in any case',
    [[line(10, { vat_category: 'e' }), line(10, { vat_category: 'X' }), line(10, { vat_category: 'S', tax_rate: 0 })]],
    31.5,
  ],
  ['a large invoice', [[line(9_999_999.99, { qty: 999 }), line(0.01)], 'percent', 2.5], 11_201_287_488.81],
])('%s comes to the same on both sides', async (_, document, total) => {
  const expected = inThePage(document)
  expect(expected.total).toBe(total)
  expect(await onTheServer([document])).toEqual([expected])
})

test('an amount of another currency comes to the same riyals on both sides', async () => {
  const rates = [3.75, 0.5, 3.75123456785, 3.75123456784, 0.0251, 9999.99, 4.0325, 1.0000000001]
  const amounts = [100, 10.13, 0.01, 2.68, 33.33, 1_234_567.89, 0.07, 1.15]
  const pairs = rates.flatMap(rate => amounts.map(amount => [amount, rate]))
  const { rows } = await db.query<{ riyals: number[] }>(
    `select array_agg(app.in_riyals((pair ->> 0)::numeric, (pair ->> 1)::numeric)::float order by place) as riyals
     from jsonb_array_elements($1) with ordinality as listed (pair, place)`,
    [pairs],
  )
  const snapshot = { currencyCode: 'USD', functionalCurrencyCode: 'SAR', exchangeRateDate: '2026-01-01' }
  expect(rows[0].riyals).toEqual(
    pairs.map(([amount, exchangeRate]) => {
      return toFunctionalAmount(amount, { ...snapshot, exchangeRate, exchangeRateSource: 'manual' }).functional_amount
    }),
  )
})

test('any lines and any discount come to the same on both sides', async () => {
  let seed = 11
  const random = (limit: number) => {
    seed = (seed * 48271) % 2147483647
    return seed % limit
  }
  const documents = Array.from({ length: 2000 }, (_, at): Document => {
    const lines = Array.from({ length: 1 + random(12) }, () => ({
      qty: random(3) ? 1 + random(50) : random(5000) / 1000,
      unit_price: random(2) ? random(1_000_000) / 100 : `${random(10_000_000) / 10_000}`,
      discount_type: random(2) ? 'percent' : 'amount',
      discount_value: random(3) ? 0 : random(3000) / 100,
      tax_rate: [15, 15, 5, 0, ''][random(5)],
      vat_category: [undefined, undefined, 'Z', 'E', 'S'][random(5)],
    }))
    return [lines, at % 2 ? 'percent' : 'amount', random(3) ? random(10_000) / 100 : random(10_000_000) / 1000]
  })
  const answers = await onTheServer(documents)
  const different = documents.find((document, at) => !isDeepStrictEqual(inThePage(document), answers[at]))
  expect(different).toBeUndefined()
})
