import { expect, test } from 'vitest'
import {
  bestWorstItems,
  type RegisterReportRow,
  registerReportByPeriod,
  registerReportTotals,
  withShares,
} from './registerReport'

const NOTHING = { cnt: 0, gross: 0, disc: 0, vat: 0, total: 0, cash: 0, card: 0, rcount: 0, ramount: 0, rcash: 0 }
const row = (day: string, figures: Partial<RegisterReportRow>): RegisterReportRow => ({ day, ...NOTHING, ...figures })

test('months add up their days to the halala, in their order', () => {
  const days = [
    row('2026-02-01', { total: 5, cash: 5, rcash: 7.05 }),
    row('2026-01-30', { cnt: 1, total: 0.1 }),
    row('2026-01-31', { cnt: 2, total: 0.2, ramount: 0.1 }),
  ]
  expect(registerReportByPeriod(days, 'month')).toEqual([
    { ...row('2026-01', { cnt: 3, total: 0.3, ramount: 0.1 }), net: 0.2, expectedCash: 0 },
    { ...row('2026-02', { total: 5, cash: 5, rcash: 7.05 }), net: 5, expectedCash: -2.05 },
  ])
  expect(registerReportByPeriod(days).map(({ day }) => day)).toEqual(['2026-02-01', '2026-01-30', '2026-01-31'])
})

test.each([
  ['nothing sold', [], 0],
  ['nothing but returns', [row('2026-01-01', { disc: 1, ramount: 5 })], 0],
  ['a third', [row('2026-01-01', { gross: 2, disc: 1 }), row('2026-01-02', { gross: 1 })], 33.3],
])('discounts in percent of the gross: %s', (_, days, discPct) => {
  expect(registerReportTotals(days)).toMatchObject({ discPct })
})

test.each([
  [
    [1, 2],
    [33.3, 66.7],
  ],
  [
    [0, 0],
    [0, 0],
  ],
])('%j are %j percent', (totals, shares) => {
  expect(withShares(totals.map(total => ({ total }))).map(({ share }) => share)).toEqual(shares)
})

test('items by quantity, then by what they brought in', () => {
  const items = [
    { code: 'few', qty: 1, revenue: 900 },
    { code: 'cheap', qty: 4, revenue: 4 },
    { code: 'dear', qty: 4, revenue: 400 },
  ]
  const codes = (n?: number) => Object.values(bestWorstItems(items, n)).map(list => list.map(({ code }) => code))
  expect(codes()).toEqual([
    ['dear', 'cheap', 'few'],
    ['few', 'cheap', 'dear'],
  ])
  expect(codes(1)).toEqual([['dear'], ['few']])
})
