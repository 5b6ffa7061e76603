import { expect, test } from 'vitest'
import { dateReader } from './dateReader'

test.each([
  ['the day first', ['1/2/2026', '13/2/2026'], ['2026-02-01', '2026-02-13']],
  [
    'the month first, as most lines can only be read',
    ['1/2/2026 8:01:00 AM', '1/13/2026'],
    ['2026-01-02', '2026-01-13'],
  ],
  ['one wrong line turns no others', ['1/2/2026', '2/30/2026', '14/2/2026'], ['2026-02-01', null, '2026-02-14']],
  [
    'the year first, by any separator',
    ['2026/2/3 08:01', '2026.02.04', '20260205'],
    ['2026-02-03', '2026-02-04', '2026-02-05'],
  ],
  [
    'months by name stay where they are',
    ['Feb 3, 2026', '4-Feb-26', '2/13/2026'],
    ['2026-02-03', '2026-02-04', '2026-02-13'],
  ],
  ['nothing that is a date', ['DateTime', '', '12'], [null, null, null]],
])('a column with %s', (_, cells, days) => {
  const { any, read } = dateReader(cells)
  expect(cells.map(read)).toEqual(days)
  expect(any).toBe(days.some(Boolean))
})
