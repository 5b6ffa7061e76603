import type { Project, ProjectTask } from '../foundation/backend/schema'
import type { StatusTable } from '../foundation/records/statuses'
import { diffDays } from '../foundation/text/dates'
import { num, roundCents } from '../foundation/text/numbers'
import { countedTasks, isOverdue, weightedProgress } from './tasks/taskRules'

type Budgeted = Pick<Project, 'budget_amount' | 'contract_value' | 'cost_center_id'>

/** What a project costs, against its budget and what it brings. `actual` is what its cost centre came to. */
export function projectFinancials(project: Budgeted, actual: number) {
  const [budget, contract] = [num(project.budget_amount), num(project.contract_value)]
  const linked = Boolean(project.cost_center_id)
  const cost = linked ? roundCents(actual) : 0
  const overBudget = budget > 0 && cost > budget
  return {
    budget,
    contract,
    cost,
    remaining: roundCents(budget - cost),
    /** Null without a budget. */
    usedPct: budget > 0 ? roundCents((cost / budget) * 100) : null,
    overBudget,
    // In whole numbers, because 0.9 times a budget can be a hair more than 90 % of it.
    nearBudget: budget > 0 && !overBudget && Math.round(cost * 1000) >= Math.round(budget * 900),
    margin: roundCents(contract - cost),
    linked,
  }
}

/** How far the tasks of a project are. The server sums those of all projects, the page those of the open one. */
export interface TaskSums {
  progress: number
  overdue: number
}

export const projectProgress = (tasks: readonly ProjectTask[]): number => weightedProgress(countedTasks(tasks))

export const taskSums = (tasks: readonly ProjectTask[], today: string): TaskSums => ({
  progress: projectProgress(tasks),
  overdue: tasks.filter(task => isOverdue(task, today)).length,
})

export const isClosed = ({ status }: Pick<Project, 'status'>): boolean =>
  status === 'completed' || status === 'cancelled'

type Dated = Pick<Project, 'status' | 'start_date' | 'end_date'>

export function projectSchedule(project: Dated, { progress, overdue }: TaskSums, today: string) {
  const elapsedPct = elapsedShare(project, today)
  return {
    progress,
    /** How much of its time is over, in percent; null without both dates. */
    elapsedPct,
    overdueTasks: overdue,
    pastEnd: Boolean(project.end_date && project.end_date < today && !isClosed(project)),
    behind: project.status === 'active' && elapsedPct !== null && progress < elapsedPct - 15,
  }
}

function elapsedShare({ start_date: start, end_date: end }: Dated, today: string): number | null {
  if (!start || !end) return null
  const days = diffDays(start, end)
  if (days <= 0) return today >= end ? 100 : 0
  return Math.min(100, Math.max(0, Math.round((diffDays(start, today) / days) * 100)))
}

export type ProjectFinancials = ReturnType<typeof projectFinancials>
export type ProjectSchedule = ReturnType<typeof projectSchedule>
export type ProjectHealth = 'green' | 'amber' | 'red'

export const PROJECT_HEALTH: StatusTable<ProjectHealth> = {
  green: { ar: 'سليم', en: 'Healthy', tone: 'good' },
  amber: { ar: 'يحتاج انتباه', en: 'Needs attention', tone: 'warn' },
  red: { ar: 'حرج', en: 'Critical', tone: 'risk' },
}

export type HealthReason = 'over_budget' | 'past_end' | 'near_budget' | 'behind' | 'overdue_tasks'

/** Why a project isn't healthy, the worst first; null when it is. */
export function healthReason(financials: ProjectFinancials, schedule: ProjectSchedule): HealthReason | null {
  if (financials.overBudget) return 'over_budget'
  if (schedule.pastEnd) return 'past_end'
  if (financials.nearBudget) return 'near_budget'
  if (schedule.behind) return 'behind'
  return schedule.overdueTasks > 0 ? 'overdue_tasks' : null
}

export function projectHealth(financials: ProjectFinancials, schedule: ProjectSchedule): ProjectHealth {
  if (financials.overBudget || schedule.pastEnd) return 'red'
  return healthReason(financials, schedule) ? 'amber' : 'green'
}
