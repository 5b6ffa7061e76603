import { expect, test } from 'vitest'
import { agingSummary } from './agingSummary'
import type { AgingRow } from './jsonColumns'

const owes = (customer: string, ...ages: number[]): AgingRow => {
  const [b0_30 = 0, b31_60 = 0, b61_90 = 0, b90plus = 0] = ages
  const totalOutstanding = b0_30 + b31_60 + b61_90 + b90plus
  const buckets = { b0_30, b31_60, b61_90, b90plus }
  return {
    account: customer,
    customer,
    totalOutstanding,
    totalInvoiced: totalOutstanding * 2,
    totalCollected: totalOutstanding,
    buckets,
    trend: [],
  }
}

test.each<[string, AgingRow[], number, string[]]>([
  ['nobody owes anything', [], 50, []],
  ['a quarter is late', [owes('A', 75, 25)], 0, ['risk overdue 25 25', 'good rate 50', 'warn collected30 0']],
  ['less than that is late', [owes('A', 76, 24)], 9, ['good rate 50', 'good collected30 9', 'good healthy']],
  [
    'old debts, the first of equals named',
    [owes('A', 900), owes('B', 0, 0, 0, 10.4), owes('C', 0, 0, 0, 10.4)],
    9,
    ['risk old 20.8 B', 'warn concentration 98 A', 'good rate 50', 'good collected30 9'],
  ],
  ['one of two owes most', [owes('A', 90), owes('B', 10)], 9, ['good rate 50', 'good collected30 9', 'good healthy']],
  [
    'little came in',
    [{ ...owes('A', 100), totalInvoiced: 1000, totalCollected: 499 }],
    9,
    ['warn rate 50', 'good collected30 9', 'good healthy'],
  ],
])('%s', (_, rows, collected30, expected) => {
  const { insights } = agingSummary({ rows, collected30 })
  expect(
    insights.map(({ id, tone, params: { n, v, name } = {} }) =>
      [tone, id, n, v, name].filter(part => part !== undefined).join(' '),
    ),
  ).toEqual(expected)
})

test('the largest debtors come first, and amounts add up to the halala', () => {
  const summary = agingSummary({ rows: [owes('B', 0.1, 0.2), owes('A', 500.6, 0, 30.4)], collected30: 0 })
  expect(summary).toMatchObject({ total: 531.3, overdue: 30.6, overdueRatio: 6, customers: 2, collectRate: 50 })
  expect(summary.ranked).toEqual([
    { name: 'A', value: 531 },
    { name: 'B', value: 0.3 },
  ])
  expect(summary.buckets.map(({ value }) => value)).toEqual([501, 0, 30, 0])
})
