import { expect, test } from 'vitest'
import type { Project } from '../foundation/backend/schema'
import { healthReason, projectFinancials, projectHealth, projectProgress, projectSchedule } from './projectFigures'
import { testTask as task } from './tasks/testTask'

const site = { budget_amount: 1000, contract_value: 1500, cost_center_id: 'site' }
const schedule = (changes: Partial<Project>, today: string, sums = { progress: 0, overdue: 0 }) =>
  projectSchedule({ status: 'active', start_date: '2026-01-01', end_date: '2026-01-11', ...changes }, sums, today)

test.each([
  ['90 % of the budget is near it', site, 900, { usedPct: 90, nearBudget: true, overBudget: false, remaining: 100 }],
  ['to the halala', { ...site, budget_amount: 1313 }, 1181.7, { usedPct: 90, nearBudget: true }],
  ['all of it is not over it', site, 1000, { nearBudget: true, overBudget: false, margin: 500 }],
  ['a halala more is', site, 1000.01, { nearBudget: false, overBudget: true, remaining: -0.01 }],
  ['without a budget nothing is over it', { ...site, budget_amount: 0 }, 50, { usedPct: null, overBudget: false }],
  ['without a cost centre there is no cost', { ...site, cost_center_id: null }, 50, { cost: 0, linked: false }],
])('%s', (_, project, cost, figures) => {
  expect(projectFinancials(project, cost)).toMatchObject(figures)
})

test.each([
  [
    'half its time is over, and its work more than 15 points behind',
    {},
    '2026-01-06',
    34,
    { elapsedPct: 50, behind: true },
  ],
  ['15 points are not', {}, '2026-01-06', 35, { behind: false }],
  ['the last day is no day after the end', {}, '2026-01-11', 100, { elapsedPct: 100, pastEnd: false }],
  ['on hold, its end still passes', { status: 'on_hold' as const }, '2026-01-12', 0, { pastEnd: true, behind: false }],
  ['completed, it doesn’t', { status: 'completed' as const }, '2026-01-12', 0, { pastEnd: false }],
  ['a project of one day, before it', { end_date: '2026-01-01' }, '2025-12-31', 0, { elapsedPct: 0 }],
  ['and on it', { end_date: '2026-01-01' }, '2026-01-01', 0, { elapsedPct: 100 }],
])('%s', (_, changes, today, progress, figures) => {
  expect(schedule(changes, today, { progress, overdue: 0 })).toMatchObject(figures)
})

test('the worst reason tells the health of a project', () => {
  const fine = projectFinancials(site, 0)
  const late = schedule({}, '2026-01-01', { progress: 0, overdue: 1 })
  expect([projectHealth(fine, late), healthReason(fine, late)]).toEqual(['amber', 'overdue_tasks'])
  const over = projectFinancials(site, 2000)
  expect([projectHealth(over, late), healthReason(over, late)]).toEqual(['red', 'over_budget'])
  expect(projectHealth(fine, schedule({}, '2026-01-01'))).toBe('green')
})

test('a parent counts by its sub-tasks, and not at all when they are cancelled', () => {
  expect(projectProgress([task('a', { status: 'done', weight: 3 }), task('b', { progress: 50 })])).toBe(88)
  const parent = task('a', { progress: 70 })
  expect(projectProgress([parent, task('b', { parent_id: 'a', status: 'cancelled' })])).toBe(0)
})
