import { expect, test } from 'vitest'
import { type CashPosition, financeHomeFigures } from './financeHomeFigures'

type Kind = 'sales' | 'buys' | 'exps'
const months = (...amounts: [key: string, kind: Kind, value: number][]) =>
  amounts.map(([key, kind, value]) => ({ key, kind, value }))

const position = (known: Partial<CashPosition>): CashPosition => ({
  ...{ today: '2026-06-02', months: [], todaySales: 0, categories: [], cash: 0, bank: 0, todayFlow: 0 },
  ...{ traded: true, lowStock: 0, lowItems: [], recent: [], requests: [], ...known },
})
const spending = (...values: number[]) => values.map((value, at) => ({ name: `c${at}`, value }))

test.each<[string, Partial<CashPosition>, [string, string, object][]]>([
  ['nothing yet', { traded: false }, []],
  ['nothing to worry about', {}, [['steady', 'good', {}]]],
  [
    'sales fall',
    { today: '2026-06-30', months: months(['2026-05', 'sales', 10000], ['2026-06', 'sales', 8000]) },
    [
      ['drop', 'risk', { n: 20 }],
      ['forecast', 'info', { v: 8000, p: 10000 }],
    ],
  ],
  [
    'three days are no fall against a whole month',
    { today: '2026-06-03', months: months(['2026-05', 'sales', 10000], ['2026-06', 'sales', 1000]) },
    [['forecast', 'info', { v: 10000, p: 10000 }]],
  ],
  [
    'a change under 15 % says nothing',
    { months: months(['2026-05', 'sales', 1000], ['2026-06', 'sales', 1149]) },
    [['steady', 'good', {}]],
  ],
  [
    'from the third day on the month is foreseen',
    { today: '2026-06-10', months: months(['2026-05', 'sales', 3000], ['2026-06', 'sales', 3000]) },
    [['forecast', 'info', { v: 9000, p: 3000 }]],
  ],
  [
    'on the last of March the month before is February',
    { today: '2026-03-31', months: months(['2026-02', 'sales', 100], ['2026-03', 'sales', 200]) },
    [
      ['growth', 'good', { n: 100 }],
      ['forecast', 'info', { v: 200, p: 100 }],
    ],
  ],
  [
    'the money lasts three months, counted without the current one',
    {
      ...{ cash: 10000.5, bank: 19999.5 },
      months: months(['2026-05', 'buys', 10000], ['2026-04', 'exps', 12000], ['2026-03', 'buys', 8000]),
    },
    [['runway', 'warn', { n: 3 }]],
  ],
  [
    'the money lasts as long as the one month tells that there was',
    { cash: 30000, months: months(['2026-05', 'buys', 6000], ['2026-05', 'exps', 4000]) },
    [['runway', 'warn', { n: 3 }]],
  ],
  ['spent more than sold', { months: months(['2026-06', 'exps', 50.5]) }, [['loss', 'risk', { v: 50.5 }]]],
  ['one category of three', { categories: spending(500, 300, 200) }, [['topExpense', 'warn', { name: 'c0', n: 50 }]]],
  [
    'one category in two languages',
    { categories: ['Taxi', 'Rent', 'إيجار', 'Tea'].map(name => ({ name, value: 100 })) },
    [['topExpense', 'warn', { name: 'إيجار', n: 50 }]],
  ],
  ['one category of two', { categories: spending(500, 300) }, [['steady', 'good', {}]]],
])('%s', (_, known, expected) => {
  const { insights } = financeHomeFigures(position(known))
  expect(insights.map(({ id, tone, params }) => [id, tone, params])).toEqual(expected)
})

test('the same months of the year before stand beside those of this year', () => {
  const sold = months(
    ['2025-06', 'sales', 5],
    ['2024-07', 'sales', 7],
    ['2025-07', 'sales', 9],
    ['2026-06', 'sales', 4],
  )
  const { sales, prevYear, net } = financeHomeFigures(
    position({ months: [...sold, ...months(['2026-06', 'buys', 1])] }),
  )
  expect([sales[0], sales[11]]).toEqual([
    { key: '2025-07', value: 9 },
    { key: '2026-06', value: 4 },
  ])
  expect([prevYear[0], prevYear[11]]).toEqual([
    { key: '2024-07', value: 7 },
    { key: '2025-06', value: 5 },
  ])
  expect(net[11].value).toBe(3)
})
