import { expect, test } from 'vitest'
import {
  daysBetween,
  drawnMonths,
  latestRows,
  monthEndProjection,
  monthKeys,
  monthlySeries,
  monthsUpTo,
  percentChange,
  percentOf,
  previousYearSeries,
  sumByKey,
  topSharePercent,
  topWithOther,
  weekdayCounts,
} from './series'

const rows = [
  { date: '2025-12-31', amount: 0.1, party: 'a' },
  { date: '2026-02-01T10:00:00Z', amount: '0.2', party: 'b' },
  { date: '2026-02-28', amount: 0.1, party: null },
  { date: null, amount: 5, party: 'b' },
  { date: '2025-02-10', amount: 7, party: '' },
]
const dateOf = (row: (typeof rows)[number]) => row.date
const amountOf = (row: (typeof rows)[number]) => row.amount

test('months go back across the year, also those without rows', () => {
  expect(monthKeys('2026-02-28', 3)).toEqual(['2025-12', '2026-01', '2026-02'])
  expect(monthlySeries(rows, dateOf, amountOf, '2026-02', 3)).toEqual([
    { key: '2025-12', value: 0.1 },
    { key: '2026-01', value: 0 },
    { key: '2026-02', value: 0.3 },
  ])
  expect(previousYearSeries(rows, dateOf, amountOf, '2026-02-28', 2)).toEqual([
    { key: '2025-01', value: 0 },
    { key: '2025-02', value: 7 },
  ])
})

test('sums by key come largest first and count what has no key', () => {
  expect(sumByKey(rows, row => row.party, amountOf)).toEqual([
    { name: '—', value: 7.1 },
    { name: 'b', value: 5.2 },
    { name: 'a', value: 0.1 },
  ])
})

test('a ranked list keeps its first items and sums up the rest', () => {
  const list = [5, 4, 3, 2, 1].map((value, index) => ({ name: `${index}`, value }))
  expect(topWithOther(list, 3)).toEqual([...list.slice(0, 3), { name: '__other', value: 3 }])
  expect(topWithOther(list, 5)).toEqual(list)
  expect(topSharePercent(list)).toBe(33)
  expect(topSharePercent([])).toBe(0)
})

test.each([
  [150, 0, null],
  [150, 100, 50],
  [50, -100, -150],
  [1, 3, -66.7],
])('%s after %s is a change of %s percent', (current, previous, percent) => {
  expect(percentChange(current, previous)).toBe(percent)
})

test('parts are told in percent, where there is a whole', () => {
  expect([percentOf(1, 3), percentOf('2', 3), percentOf(5, 0)]).toEqual([33.3, 66.7, null])
})

test.each([
  [1000, '2026-02-02', null],
  [1000, '2026-02-14', 2000],
  [1000, '2028-02-10', 2900],
  [0, '2026-02-14', null],
  [1000, '', null],
])('%s by %s comes to %s at the end of the month', (value, date, projection) => {
  expect(monthEndProjection(value, date)).toBe(projection)
})

test('small ones', () => {
  expect(latestRows(rows, dateOf, 2).map(row => row.date)).toEqual(['2026-02-28', '2026-02-01T10:00:00Z'])
  expect(
    weekdayCounts([{ date: '2026-12-19T23:00:00' }, { date: '2026-12' }, { date: 'not a date' }], row => row.date),
  ).toEqual([0, 0, 0, 0, 0, 0, 1])
  expect(daysBetween('2026-03-01T23:59:00', '2026-02-27')).toBe(-2)
})

test.each<[string, string, number, number | null, number?]>([
  ['two days are no collapse', '2026-04-02', 5, null],
  ['rents of the 1st don’t go on like that', '2026-04-03', 100, 0],
  ['nor where a renter left', '2026-04-15', 95, null],
  ['less than half of it in half a month', '2026-04-15', 40, -20],
  ['the last day tells the whole', '2026-04-30', 80, -20],
  ['what is more already', '2026-04-28', 120, 20],
  ['no collapse after a month of returns', '2026-04-15', 100, null, -50],
])('beside a month stands its change: %s', (_, today, value, change, before = 100) => {
  const months = [
    { key: '2026-03', value: before },
    { key: '2026-04', value },
  ]
  expect(monthsUpTo(today, months).shownChange).toBe(change)
})

test.each([
  ['two days of January are no fall', '2026-01-02', [90, 100, 5], 2],
  ['a month that has caught up already belongs to the line', '2026-01-20', [90, 100, 101], 3],
  ['a whole month that was worse is a fall', '2026-02-01', [90, 100, 5], 3],
  ['a month by itself', '2026-01-02', [5], 1],
])('%s', (_, today, values, drawn) => {
  const months = monthKeys('2026-01', values.length).map((key, at) => ({ key, value: values[at] }))
  expect(drawnMonths(months, today)).toEqual(months.slice(0, drawn))
})
