import { sumByKey, topWithOther } from '../foundation/charts/series'
import { roundCents } from '../foundation/text/numbers'
import type { PortfolioRow } from './portfolioRows'
import { isClosed, type ProjectHealth } from './projectFigures'
import { PROJECT_STATUSES } from './projectRecord'

const FEW = 6
const WORST_FIRST: ProjectHealth[] = ['red', 'amber']

/** What the projects come to. Those that are completed or cancelled count only by their status. */
export function portfolioSummary(rows: readonly PortfolioRow[]) {
  const live = rows.filter(({ project }) => !isClosed(project))
  const active = live.filter(({ project }) => project.status === 'active')
  const sum = (figureOf: (row: PortfolioRow) => number) =>
    roundCents(live.reduce((total, row) => total + figureOf(row), 0))
  const healthOf = (health: ProjectHealth) => live.filter(row => row.health === health)
  const costs = sumByKey(
    live.filter(({ financials }) => financials.cost > 0),
    ({ code }) => code,
    ({ financials }) => financials.cost,
  )
  const worst = WORST_FIRST.flatMap(health =>
    healthOf(health).sort((a, b) => (b.financials.usedPct ?? 0) - (a.financials.usedPct ?? 0)),
  )
  return {
    total: rows.length,
    live,
    active,
    budget: sum(({ financials }) => financials.budget),
    cost: sum(({ financials }) => financials.cost),
    contract: sum(({ financials }) => financials.contract),
    avgProgress: active.length
      ? Math.round(active.reduce((total, { schedule }) => total + schedule.progress, 0) / active.length)
      : 0,
    overdueTasks: sum(({ schedule }) => schedule.overdueTasks),
    overBudget: live.filter(({ financials }) => financials.overBudget).length,
    byStatus: Object.keys(PROJECT_STATUSES)
      .map(name => ({ name, value: rows.filter(({ project }) => project.status === name).length }))
      .filter(({ value }) => value > 0),
    health: (['green', 'amber', 'red'] as const).map(name => ({ name, value: healthOf(name).length })),
    atRisk: worst.slice(0, FEW),
    costByProject: topWithOther(costs, 5),
  }
}
