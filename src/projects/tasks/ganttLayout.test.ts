import { expect, test } from 'vitest'
import { criticalPath, type DragMode, ganttLayout, ganttScale, pixelsToDays, shiftBar } from './ganttLayout'
import { testTask as task } from './testTask'

const NO_DATES = { start_date: null, end_date: null }
const days = (start_date: string | null, due_date: string | null, ...depends_on: string[]) => ({
  ...{ start_date, due_date, depends_on },
})

test('a task lies where its days do, and cancelled or undated ones don’t show', () => {
  const tasks = [
    task('b', days('2026-03-06', '2026-03-10')),
    task('a', { ...days(null, '2026-03-01'), status: 'done' }),
    task('c'),
    task('d', { ...days('2020-01-01', null), status: 'cancelled' }),
  ]
  const layout = ganttLayout(NO_DATES, tasks, '2026-03-11')
  expect(layout).toMatchObject({ from: '2026-03-01', to: '2026-03-10', todayPct: null, unscheduled: 1 })
  expect(layout.bars).toMatchObject([
    { id: 'a', left: 0, width: 10, progress: 100, late: false },
    { id: 'b', left: 50, width: 50, late: true },
  ])
  const wider = ganttLayout({ start_date: '2026-02-19', end_date: null }, tasks, '2026-03-01')
  expect(wider).toMatchObject({ from: '2026-02-19', todayPct: 50 })
  expect(ganttLayout(NO_DATES, [task('c')], '2026-03-01')).toMatchObject({ bars: [], from: null, unscheduled: 1 })
})

test('a day in a thousand can still be seen', () => {
  const layout = ganttLayout(
    { start_date: '2024-01-01', end_date: '2026-09-26' },
    [task('a', days('2024-01-01', null))],
    '',
  )
  expect(layout.bars[0].width).toBe(1.5)
})

test.each([
  ['on the day on which the other ends', '2026-03-10', 0],
  ['a day before', '2026-03-09', 1],
])('a task that begins %s', (_, start, conflicts) => {
  const tasks = [task('a', days('2026-03-01', '2026-03-10')), task('b', days(start, '2026-03-20', 'a'))]
  expect(ganttLayout(NO_DATES, tasks, '').conflicts).toHaveLength(conflicts)
})

test.each([
  ['nobody waits for anybody', [task('a', days('2026-03-01', null)), task('b', days('2026-03-02', null))], ''],
  [
    'the longest work counts, not the longest wait',
    [
      task('d', days('2026-06-01', null, 'b', 'c')),
      task('a', days('2026-03-01', '2026-03-10')),
      task('b', days('2026-03-11', '2026-03-12', 'a')),
      task('c', days('2026-05-01', '2026-05-03')),
    ],
    'a b d',
  ],
  [
    'a circle ends somewhere',
    [task('a', days('2026-03-01', null, 'b')), task('b', days('2026-03-02', null, 'a'))],
    'b a',
  ],
  ['what was deleted holds up nobody', [task('a', days('2026-03-01', null, 'gone'))], ''],
])('critical path: %s', (_, tasks, path) => {
  expect(criticalPath(tasks).join(' ')).toBe(path)
})

test.each([
  ['2026-03-24', 24, '2026-03-02'],
  ['2026-03-25', 13, '2026-03-03'],
  ['2028-05-08', 27, '2026-03-31'],
])('a scale from the first of March until %s has %i ticks', (to, count, second) => {
  const { ticks } = ganttScale('2026-03-01', to, 'en')
  expect([ticks.length, ticks[1].date]).toEqual([count, second])
})

test('months are named over their days', () => {
  expect(ganttScale('2026-02-27', '2026-03-08', 'en').months).toEqual([
    { label: 'Feb 2026', left: 0, width: 20 },
    { label: 'Mar 2026', left: 20, width: 80 },
  ])
})

test.each<[DragMode, number, string, string]>([
  ['move', -1, '2026-02-28', '2026-03-04'],
  ['resize-end', -8, '2026-03-01', '2026-03-01'],
  ['resize-end', 2, '2026-03-01', '2026-03-07'],
  ['resize-start', 8, '2026-03-05', '2026-03-05'],
  ['resize-start', -1, '2026-02-28', '2026-03-05'],
])('%s by %i days', (mode, delta, start_date, due_date) => {
  expect(shiftBar({ start: '2026-03-01', end: '2026-03-05' }, delta, mode)).toEqual({ start_date, due_date })
})

test('a chart without width moves nothing', () => {
  expect([pixelsToDays(51, 100, 10), pixelsToDays(-4, 100, 10), pixelsToDays(5, 0, 10)]).toEqual([5, 0, 0])
})
