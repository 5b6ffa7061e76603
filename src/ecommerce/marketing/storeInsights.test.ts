import { expect, test } from 'vitest'
import type { EcomMarketingSummary } from '../jsonColumns'
import { ratedCurrencies } from '../market/marketRates'
import { storeInsights } from './storeInsights'

const product = { ref: 'RING', name: 'Ring', views: 0, carts: 1, wishlist: 0, purchases: 0, stock: null }
const totals = {
  visitors: 0,
  sessions: 40,
  pageviews: 0,
  product_views: 0,
  add_to_cart: 0,
  checkout_start: 0,
  purchases: 0,
}
const weeks = (before: number, last: number, days = 14) =>
  Array.from({ length: days }, (_, at) => ({
    ...{
      day: `${at}`,
      sessions: 0,
      pageviews: 0,
      add_to_cart: 0,
      purchases: 0,
      visitors: at < days - 7 ? before : last,
    },
  }))

const nothing: EcomMarketingSummary = {
  ...{ totals, daily: [], orders: [], orders_daily: [], top_products: [], sources: [], campaigns: [], devices: [] },
  ...{ countries: [], terms: [] },
}
const counts = (more: Partial<typeof totals>) => ({ totals: { ...totals, ...more } })

test.each<[string, Partial<EcomMarketingSummary>, string[]]>([
  ['no visit says nothing else', { ...counts({ sessions: 0 }), terms: [{ term: 'ring', n: 9 }] }, ['no_data']],
  ['29 visits are few', counts({ sessions: 29 }), ['few_data']],
  ['30 are not', counts({ sessions: 30 }), []],
  ['99 visits judge no conversion', counts({ sessions: 99 }), []],
  ['100 without a purchase do', counts({ sessions: 100 }), ['conv_low']],
  ['exactly 1 % is not low', counts({ sessions: 100, purchases: 1 }), []],
  ['exactly 3 % is good', counts({ sessions: 100, purchases: 3 }), ['conv_good']],
  ['nine carts say nothing', counts({ add_to_cart: 9 }), []],
  [
    'the most urgent comes first',
    counts({ sessions: 29, add_to_cart: 10, purchases: 2, checkout_start: 10 }),
    ['checkout_drop', 'cart_abandon', 'few_data'],
  ],
  [
    'looked at and never wanted',
    { top_products: [{ ...product, views: 12, carts: 0 }] },
    ['interest_no_buy', 'top_product'],
  ],
  ['wanted once', { top_products: [{ ...product, views: 12 }] }, ['top_product']],
  ['hardly any left', { top_products: [{ ...product, views: 5, stock: 3 }] }, ['stock_low', 'top_product']],
  ['one source is no biggest', { sources: [{ source: 'google', sessions: 40, purchases: 9 }] }, []],
  [
    'a smaller source that sells better',
    {
      sources: [
        { source: null, sessions: 30, purchases: 0 },
        { source: 'snapchat', sessions: 20, purchases: 1 },
      ],
    },
    ['best_source', 'top_source'],
  ],
  ['13 days are no trend', { daily: weeks(10, 99, 13) }, []],
  ['a week that fell', { daily: weeks(10, 8) }, ['trend_down']],
  ['a small week before', { daily: weeks(2, 9) }, []],
])('%s', (_, summary, expected) => {
  expect(storeInsights({ ...nothing, ...summary }, 'Direct').map(({ id }) => id)).toEqual(expected)
})

test('a finding bears its figures, and the name that a browser sent as it is', () => {
  const top_products = [{ ...product, name: '{views}<b>', views: 7 }]
  expect(storeInsights({ ...nothing, ...counts({ add_to_cart: 10, purchases: 2 }), top_products }, '')).toEqual([
    { id: 'cart_abandon', tone: 'warn', p: { abandoned: 80, carts: 10 } },
    { id: 'top_product', tone: 'info', p: { name: '{views}<b>', views: 7 } },
  ])
})

test('currencies of the stores come first, and only those that have a rate', () => {
  const rates = ['XAU_USD', 'USD_SAR', 'USD_AFN', 'USD_EUR', 'USD_TRY', 'USD_USD'].map(symbol => ({ symbol }))
  expect(ratedCurrencies(rates, ['SAR', 'TRY', 'CHF'])).toEqual(['TRY', 'USD', 'EUR', 'AFN'])
})
