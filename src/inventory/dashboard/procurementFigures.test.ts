import { expect, test } from 'vitest'
import type { ProcurementSums } from './jsonColumns'
import { payablesBuckets, procurementFigures } from './procurementFigures'

const nothing: ProcurementSums = {
  ...{ today: '2026-04-15', bills: 0, months: [], weekdays: [0, 0, 0, 0, 0, 0, 0] },
  year: { spend: 0, suppliers: 0, ranked: [], payMix: [] },
  orders: { flow: {}, late: 0, judged: 0, onTime: 0, cycleDays: null, latest: [] },
  ...{ suppliers: 0, pendingRequisitions: 0, openRfqs: 0 },
}
const bought = (thisMonth: number, lastMonth: number, today = '2026-04-02'): Partial<ProcurementSums> => ({
  ...{ today, bills: 2 },
  months: [
    { key: '2026-03', value: lastMonth },
    { key: '2026-04', value: thisMonth },
  ],
})
const from = (suppliers: number, largest: number): Partial<ProcurementSums> => ({
  year: { spend: 100, suppliers, ranked: [{ name: 'Amal', value: largest }], payMix: [] },
})
const ordered = (orders: Partial<ProcurementSums['orders']>) => ({ orders: { ...nothing.orders, ...orders } })

test.each<[string, Partial<ProcurementSums>, object[]]>([
  ['nothing bought, nothing said', {}, []],
  ['a quarter more', bought(125, 100), [{ id: 'spendUp', tone: 'warn', params: { n: 25 } }]],
  ['two days of a month tell of no quarter less', bought(7, 100), [{ id: 'steady', tone: 'good' }]],
  [
    'a quarter less',
    bought(750, 2000, '2026-04-15'),
    [
      { id: 'spendDown', tone: 'info', params: { n: 25 } },
      { id: 'forecast', tone: 'info', params: { v: 1500, p: 2000 } },
    ],
  ],
  ['nearly a quarter more', bought(124, 100), [{ id: 'steady', tone: 'good' }]],
  ['nothing to compare with', bought(500, 0), [{ id: 'steady', tone: 'good' }]],
  [
    'a month old enough to tell',
    bought(1500, 1500, '2026-04-15'),
    [{ id: 'forecast', tone: 'info', params: { v: 3000, p: 1500 } }],
  ],
  ['two suppliers are no choice', from(2, 90), []],
  ['one of three', from(3, 40), [{ id: 'concentration', tone: 'warn', params: { name: 'Amal', n: 40 } }]],
  ['two orders tell nothing of punctuality', ordered({ judged: 2, onTime: 0 }), []],
  ['two of three on time', ordered({ judged: 3, onTime: 2 }), [{ id: 'ontime', tone: 'warn', params: { n: 67 } }]],
  ['most on time', ordered({ judged: 10, onTime: 7 }), [{ id: 'ontime', tone: 'good', params: { n: 70 } }]],
  [
    'late orders, and how long others took',
    { ...ordered({ late: 4, cycleDays: 0 }), bills: 1 },
    [
      { id: 'late', tone: 'risk', params: { n: 4 } },
      { id: 'cycle', tone: 'info', params: { n: 0 } },
    ],
  ],
])('%s', (_, sums, insights) => {
  expect(procurementFigures({ ...nothing, ...sums }).insights).toEqual(insights)
})

test('orders are open until their goods are there', () => {
  const { openPOs, poFlow } = procurementFigures({ ...nothing, ...ordered({ flow: { draft: 2, received: 5 } }) })
  expect([openPOs, poFlow.map(({ value }) => value)]).toEqual([2, [2, 0, 0, 5]])
})

test('debts are summed over suppliers before they are rounded', () => {
  const buckets = { current: 0.4, d1_30: 0, d31_60: 2, d61_90: 0.3, d90plus: 0.3 }
  const rows = [1, 2].map(at => ({ account: `${at}`, supplier: `${at}`, outstanding: 3, overdue: 2.6, buckets }))
  expect(payablesBuckets({ rows }).map(({ value }) => value)).toEqual([1, 0, 4, 1])
})
