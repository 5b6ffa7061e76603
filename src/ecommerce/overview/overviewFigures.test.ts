import { expect, test } from 'vitest'
import type { EcomOverviewSums } from '../jsonColumns'
import { everyDay } from '../reports/ecomReport'
import { ecomOverviewFigures, storeOverview } from './overviewFigures'

const store = { id: 's', name: 'Shop', status: 'active', published: 2, draft: 1, orders: 9 } as const
const sums: EcomOverviewSums = {
  ...{ orders7: 5, orders: { '2026-03-01': 2, '2026-02-15': 7 }, sales: { '2026-02-16': 99.5 } },
  ...{ intake: { received: 3, needs_review: 1, accepted: 5 }, fulfil: {}, pay: {} },
  stores: [store, { ...store, id: 'old', status: 'archived', published: 4 }],
  ...{
    revenue30: 0,
    advances: 0,
    unsettled: 0,
    toInvoice: 0,
    priceRequests: 0,
    metalsPricedOn: null,
    metalsWithVatSince: null,
  },
}

test('stores that are given up still have their products, and undecided orders wait', () => {
  expect(storeOverview(sums)).toEqual({ stores: 1, published: 6, orders7: 5, waiting: 4 })
  expect(storeOverview({ stores: [], orders7: 0, intake: {} })).toEqual({
    stores: 0,
    published: 0,
    orders7: 0,
    waiting: 0,
  })
})

test('fourteen days end with today in Riyadh, whatever was sold on them', () => {
  // Past midnight in Riyadh, and still the evening before elsewhere.
  const { orders, sales } = ecomOverviewFigures(sums, { now: new Date('2026-02-28T21:30:00Z') })
  expect([orders.length, sales.length]).toEqual([14, 14])
  expect([orders[0], orders[13]]).toEqual([
    { day: '2026-02-16', value: 0 },
    { day: '2026-03-01', value: 2 },
  ])
  expect(sales[0].value).toBe(99.5)
})

test('days without sales stand between the others', () => {
  const day = (day: string, total: number) => ({ day, total, orders: 1, net: 0, vat: 0 })
  const sold = [day('2026-02-27', 5), day('2026-03-02', 7)]
  const values = (from: string, to: string) => everyDay(sold, { from, to }).map(({ value }) => value)
  expect(values('', '')).toEqual([5, 0, 0, 7])
  expect(values('2026-02-26', '2026-03-03')).toEqual([0, 5, 0, 0, 7, 0])
  // Somebody who wants them all types any early year.
  expect(values('1900-01-01', '2026-12-31')).toEqual([5, 0, 0, 7])
  expect(everyDay([], { from: '2026-02-26', to: '' })).toEqual([])
})
