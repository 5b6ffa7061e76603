import { expect, test } from 'vitest'
import type { Employee } from '../../foundation/backend/schema'
import { employeePerformanceRows, goalProgress, goalsAttainment, reviewIssue } from './performance'

const goal = (current_value: number, weight = 1, more = {}) => ({
  ...{ employee_id: 'a', target_value: 200, current_value, weight, status: 'active' as const },
  ...more,
})

test.each([
  [150, 75],
  [300, 100],
  [-20, -10],
  [0, 0],
])('with %s of 200, a goal is reached to %s percent', (current, percent) => {
  expect(goalProgress(goal(current))).toBe(percent)
})

test('goals count by their weight, cancelled ones not at all', () => {
  expect(goalsAttainment([goal(200, 3), goal(0, 1)])).toEqual({ count: 2, achieved: 1, attainment: 75 })
  expect(goalsAttainment([goal(200, 0), goal(0, 0)]).attainment).toBe(50)
  const others = [goal(0, 9, { status: 'cancelled' }), goal(0, 9, { employee_id: 'b' })]
  expect(goalsAttainment([goal(200, 1, { status: 'done' }), ...others], 'a')).toMatchObject({
    count: 1,
    attainment: 100,
  })
  expect(goalsAttainment([])).toEqual({ count: 0, achieved: 0, attainment: 0 })
})

test.each([
  [{ quality: 5 }, null],
  [{ quality: 3.5 }, 'range'],
  [{ quality: 6 }, 'range'],
  [{ quality: 0, teamwork: '' }, 'empty'],
  [{ quality: 5, period: ' ' }, 'period'],
  [{ quality: 5, employee_id: null }, 'employee'],
])('a review of %o: %s', (review, issue) => {
  expect(reviewIssue({ employee_id: 'a', period: '2026-H2', ...review })).toBe(issue)
})

test('the latest period counts, whenever it was written', () => {
  const people = ['a', 'b', 'gone'].map(id => ({ id, name: id, active: id !== 'gone' }) as Employee)
  const reviews = ['2026-H2', '2026-H1'].map((period, at) => ({ employee_id: 'a', period, overall: 4 - at }))
  expect(employeePerformanceRows(people, [goal(100)], reviews)).toEqual([
    { id: 'a', name: 'a', goals: 1, attainment: 50, lastScore: 4, lastPeriod: '2026-H2' },
    { id: 'b', name: 'b', goals: 0, attainment: 0, lastScore: null, lastPeriod: '' },
  ])
})
