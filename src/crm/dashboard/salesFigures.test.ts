/*
 * Checks what the dashboard concludes from given sums and debts: the insights, the funnel of
 * quotations and the ages of debt. Each case lays a few changes over a company without any sales,
 * so that only these can cause the result. Small builders make the changes with round numbers, and
 * the cases sit close to the limits where an insight begins or ends.
 */
import { expect, test } from 'vitest'
import type { AgingRow } from '../../accounting/debtAging/jsonColumns'
import type { SalesSums } from './jsonColumns'
import { salesFigures } from './salesFigures'

/**
 * Yields no insight by itself, as the first case shows.
 */
const nothing: SalesSums = {
  ...{ today: '2026-04-02', invoices: 0, monthInvoices: 0, months: [], weekdays: [0, 0, 0, 0, 0, 0, 0] },
  year: { sales: 0, invoices: 0, customers: 0, ranked: [], payMix: [] },
  ...{ dormant: 0, latest: [], customers: 0, quotes: {}, expiredQuotes: 0, openOrders: 0 },
}
/**
 * The month is April, with 30 days, and by default only its second day. The count of invoices is
 * above 0, since without sales nothing is said about them.
 */
const sold = (thisMonth: number, lastMonth: number, today = '2026-04-02'): Partial<SalesSums> => ({
  ...{ today, invoices: 2 },
  months: [
    { key: '2026-03', value: lastMonth },
    { key: '2026-04', value: thisMonth },
  ],
})
/**
 * The year's sales and its invoices are both 100, so the largest customer's amount and the number
 * on credit can be read as percentages.
 */
const to = (customers: number, largest: number, credit = 0, registered = true): Partial<SalesSums> => ({
  invoices: 100,
  year: {
    ...{ sales: 100, invoices: 100, customers, ranked: [{ name: 'Amal', value: largest, registered }] },
    payMix: [
      { name: 'cash', value: 100 - credit },
      { name: 'credit', value: credit },
    ],
  },
})
/**
 * The total is added up from the ages, so the two agree in every case.
 */
const owes = (b0_30: number, b31_60: number, b61_90: number, b90plus: number): AgingRow => {
  const totalOutstanding = b0_30 + b31_60 + b61_90 + b90plus
  const buckets = { b0_30, b31_60, b61_90, b90plus }
  const sums = { totalInvoiced: totalOutstanding, totalCollected: 0, totalOutstanding }
  return { account: 'a', customer: 'Amal', ...sums, buckets, trend: [] }
}

// A change counts from 15%: 115 against 100 is growth, 114.9 is not. On 3 April, 90 sold in 3 days
// become 90 / 3 * 30 = 900, which is close enough to 1000 to be no drop; a day earlier there is no
// forecast yet. Of 7 decided quotations 2 were accepted or converted, which is 29%, and the 9
// drafts don't count. A debt of 0.6 in the oldest age is reported as 1.
test.each<[string, Partial<SalesSums>, AgingRow[], object[]]>([
  ['nothing sold, nothing said', {}, [], []],
  [
    'a sixth less',
    sold(85, 100, '2026-04-30'),
    [],
    [
      { id: 'drop', tone: 'risk', params: { n: 15 } },
      { id: 'forecast', tone: 'info', params: { v: 85, p: 100 } },
    ],
  ],
  ['a sixth more', sold(115, 100), [], [{ id: 'growth', tone: 'good', params: { n: 15 } }]],
  ['nearly as much', sold(114.9, 100), [], [{ id: 'steady', tone: 'good' }]],
  ['nothing to compare with', sold(1000, 0), [], [{ id: 'steady', tone: 'good' }]],
  [
    'a month old enough to tell, that will stay a little behind',
    sold(90, 1000, '2026-04-03'),
    [],
    [{ id: 'forecast', tone: 'info', params: { v: 900, p: 1000 } }],
  ],
  ['two customers are no choice', to(2, 90), [], [{ id: 'steady', tone: 'good' }]],
  ['one of three', to(3, 40), [], [{ id: 'concentration', tone: 'warn', params: { name: 'Amal', n: 40 } }]],
  ['whoever comes to the till', to(3, 84, 0, false), [], [{ id: 'steady', tone: 'good' }]],
  ['most on credit', to(1, 100, 60), [], [{ id: 'credit', tone: 'warn', params: { n: 60 } }]],
  ['a quarter late', {}, [owes(75, 25, 0, 0)], [{ id: 'overdue', tone: 'risk', params: { n: 25, v: 25 } }]],
  ['a little too old', {}, [owes(99.4, 0, 0, 0.6)], [{ id: 'old', tone: 'risk', params: { v: 1 } }]],
  ['customers who stay away', { dormant: 3 }, [], [{ id: 'dormant', tone: 'info', params: { n: 3 } }]],
  ['two quotations tell nothing', { quotes: { accepted: 2 } }, [], []],
  ['nothing decided yet', { quotes: { sent: 5 } }, [], []],
  [
    'few accepted',
    { quotes: { draft: 9, accepted: 1, converted: 1, rejected: 3, expired: 2 } },
    [],
    [{ id: 'conversion', tone: 'warn', params: { n: 29 } }],
  ],
])('%s', (_, sums, debts, insights) => {
  // Compares the whole list in its order, so an insight too many fails as well.
  expect(salesFigures({ ...nothing, ...sums }, debts).insights).toEqual(insights)
})

test('quotations are followed to the invoices of the year', () => {
  const stages = (sums: Partial<SalesSums>) =>
    salesFigures({ ...nothing, ...sums }, []).funnel.map(({ value }) => value)
  // Each stage includes those that went further: 2 + 3 + 1 + 4 = 10 were made, 8 of them sent, 1 +
  // 4 = 5 accepted, and 100 is the number of the year's invoices. Without quotations the funnel is
  // a single 0, in spite of those invoices.
  expect(stages({ ...to(1, 1), quotes: { draft: 2, sent: 3, accepted: 1, converted: 4 } })).toEqual([10, 8, 5, 100])
  expect(stages(to(1, 1))).toEqual([0])
})

test('debts are summed over customers before they are rounded', () => {
  // Two debts of 0.4 make 0.8, shown as 1; rounded one by one, they would come to 0. Both
  // customers count as debtors.
  const { aging, debtors } = salesFigures(nothing, [owes(0.4, 0, 2, 0), owes(0.4, 0, 2, 0)])
  expect([aging.map(({ value }) => value), debtors]).toEqual([[1, 0, 4, 0], 2])
})
