import { expect, test } from 'vitest'
import type { Project } from '../foundation/backend/schema'
import { portfolioRow } from './portfolioRows'
import { portfolioSummary } from './portfolioSummary'
import { timelineLayout } from './timelineLayout'

const TODAY = '2026-01-15'
const project = (code: string, changes: Partial<Project> = {}): Project => ({
  ...{ id: code, tenant_id: '', created_at: '2026-01-01', status: 'active', name: code, code },
  ...{ customer_id: null, customer_name: null, manager_name: null, notes: null, cost_center_id: code },
  ...{ budget_amount: 100, contract_value: 0, start_date: null, end_date: null },
  ...changes,
})
const row = (one: Project, cost = 0, progress = 0) => portfolioRow(one, cost, { progress, overdue: 0 }, TODAY)

test('what ended counts by its status alone', () => {
  const rows = [
    row(project('A'), 10, 40),
    row(project('B', { status: 'completed' }), 500, 100),
    row(project('C', { status: 'planned' })),
  ]
  expect(portfolioSummary(rows)).toMatchObject({
    ...{ total: 3, budget: 200, cost: 10, avgProgress: 40, overBudget: 0, costByProject: [{ name: 'A', value: 10 }] },
    byStatus: [
      { name: 'planned', value: 1 },
      { name: 'active', value: 1 },
      { name: 'completed', value: 1 },
    ],
  })
})

test('six of eight projects in trouble are named, the worst first, and the cheapest become "other"', () => {
  const rows = Array.from({ length: 8 }, (_, at) => row(project(`P${at}`), 101 + at))
  const { atRisk, overBudget, costByProject } = portfolioSummary([row(project('near'), 95), ...rows])
  expect(atRisk.map(({ id }) => id)).toEqual(['P7', 'P6', 'P5', 'P4', 'P3', 'P2'])
  expect(overBudget).toBe(8)
  expect(costByProject.at(-1)).toEqual({ name: '__other', value: 95 + 101 + 102 + 103 })
})

test('the timeline holds today and every project with both its dates in order', () => {
  const dated = (start_date: string, end_date: string | null) => ({ project: project('A', { start_date, end_date }) })
  const rows = [dated('2025-12-10', '2026-02-20'), dated('2026-01-01', null), dated('2026-01-02', '2026-01-01')]
  const { bars, ticks } = timelineLayout(rows, TODAY, 'en')
  expect(bars).toMatchObject([{ left: 0, width: 100 }])
  expect(ticks.map(({ label }) => label)).toEqual(['Jan 2026', 'Feb'])
  expect(timelineLayout([dated('2026-03-01', '2026-03-01')], TODAY, 'en')).toMatchObject({
    today: 0,
    bars: [{ width: 100 / 46 }],
  })
})
