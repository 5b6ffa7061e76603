import type { Project } from '../foundation/backend/schema'
import { riyadhDate } from '../foundation/text/dates'
import type { ProjectFigures } from './jsonColumns'
import {
  type ProjectFinancials,
  type ProjectHealth,
  type ProjectSchedule,
  projectFinancials,
  projectHealth,
  projectSchedule,
  type TaskSums,
} from './projectFigures'

/** A project with its figures, as the portfolio lists it. */
export interface PortfolioRow {
  id: string
  project: Project
  financials: ProjectFinancials
  schedule: ProjectSchedule
  health: ProjectHealth
  /** What the filters of the list go by: its start, else the day on which it was made. */
  date: string
  code: string
  name: string
  customer_name: string
  total: number
}

const NO_TASKS: TaskSums = { progress: 0, overdue: 0 }

export function portfolioRow(project: Project, cost: number, sums: TaskSums, today: string): PortfolioRow {
  const financials = projectFinancials(project, cost)
  const schedule = projectSchedule(project, sums, today)
  const { id, code, name, customer_name, start_date, created_at } = project
  return {
    id,
    project,
    financials,
    schedule,
    health: projectHealth(financials, schedule),
    date: start_date ?? riyadhDate(created_at),
    code,
    name,
    customer_name: customer_name ?? '',
    total: financials.budget,
  }
}

/** The projects with what the server sums of each; one that was made since has nothing yet. */
export function portfolioRows(projects: Project[], figures: ProjectFigures, today: string): PortfolioRow[] {
  const sums = new Map(figures.projects.map(one => [one.id, one]))
  return projects.map(project => {
    const own = sums.get(project.id)
    return portfolioRow(project, own?.cost ?? 0, own ?? NO_TASKS, today)
  })
}
