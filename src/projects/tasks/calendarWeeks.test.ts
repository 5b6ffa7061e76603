import { expect, test } from 'vitest'
import { calendarWeeks } from './calendarWeeks'
import { testTask as task } from './testTask'

test.each([
  ['2025-02', 4, '2025-02-01'],
  ['2026-05', 6, '2026-04-25'],
  ['2026-03', 5, '2026-02-28'],
])('%s has %i weeks from %s on', (month, weeks, first) => {
  const shown = calendarWeeks(month, [], '')
  expect([shown.length, shown[0][0].date]).toEqual([weeks, first])
  expect(shown.flat().filter(({ inMonth }) => inMonth)[0].day).toBe(1)
})

test('a task stands on its due date, else on its start, also beside the month', () => {
  const tasks = [
    task('a', { start_date: '2026-03-02', due_date: '2026-03-05' }),
    task('b', { start_date: '2026-02-28' }),
    task('c', { due_date: '2026-03-05', status: 'cancelled' }),
    task('d'),
  ]
  const days = calendarWeeks('2026-03', tasks, '2026-03-05').flat()
  expect(days.flatMap(({ date, isToday, tasks }) => tasks.map(({ id }) => [id, date, isToday]))).toEqual([
    ['b', '2026-02-28', false],
    ['a', '2026-03-05', true],
  ])
})
