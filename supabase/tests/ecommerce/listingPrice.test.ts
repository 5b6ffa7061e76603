import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { listingPrice, metalPriceBook, type PricedListing } from '../../../src/ecommerce/listingPrice'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

const GRAM = 285.4
const fixed: PricedListing = {
  ...{ pricing_mode: 'fixed', fixed_price: null, adjust_kind: 'none', adjust_value: 0, metal: null, purity: null },
  ...{ weight_mg: null, making_kind: 'none', making_value: 0, stone_value: 0 },
}
const markup = (adjust_kind: PricedListing['adjust_kind'], adjust_value: number): PricedListing => ({
  ...{ ...fixed, pricing_mode: 'markup', adjust_kind, adjust_value },
})
const ring = (weight_mg: number | null, more: Partial<PricedListing> = {}): PricedListing => ({
  ...{ ...fixed, pricing_mode: 'metal', metal: 'gold', purity: 21, weight_mg, ...more },
})

test.each<[string, PricedListing, number | null, number | null]>([
  ['its own price', { ...fixed, fixed_price: 12.5 }, 99, 12.5],
  ['a price of nothing', { ...fixed, fixed_price: 0 }, 99, 0],
  ['the price of its item', fixed, 99.99, 99.99],
  ['an item without a price', fixed, null, 0],
  ['a markup on no price', markup('percent', 10), null, null],
  ['a discount in percent', markup('percent', -12.5), 19.99, 17.49],
  ['more than all of it off', markup('amount', -50), 19.99, 0],
  ['all of it off', markup('percent', -100), 19.99, 0],
  ['an amount on top', markup('amount', 0.5), 1.13, 1.63],
  ['a half that binary fractions miss', markup('none', 7), 1.005, 1],
  [
    'gold with its making by the gram',
    ring(12_500, { making_kind: 'per_gram', making_value: 15, stone_value: 200 }),
    0,
    3955,
  ],
  ['gold with its making in percent', ring(12_346, { making_kind: 'percent', making_value: 7.5 }), 0, 3787.81],
  ['gold with a fixed making', ring(1, { making_kind: 'fixed', making_value: 10 }), 0, 10.29],
  ['gold without a weight', ring(null), 5, null],
  ['a purity that nobody priced', ring(12_500, { purity: 18 }), 5, null],
])('%s gives the same price on the page and on the server', async (_, listing, itemPrice, expected) => {
  const book = metalPriceBook([{ metal: 'gold', purity: 21, price_per_gram: GRAM }])
  expect(listingPrice(listing, book, itemPrice)).toBe(expected)
  const gram = listing.purity === 21 ? GRAM : null
  const { rows } = await db.query(
    'select app.listing_price(jsonb_populate_record(null::ecom_listings, $1), $2, $3)::float as price',
    [listing, itemPrice, gram],
  )
  expect(rows).toEqual([{ price: expected }])
})
