import type { Project } from '../foundation/backend/schema'
import { CANCELLED } from '../foundation/records/cancelled'
import type { StatusTable } from '../foundation/records/statuses'
import { num, textOf } from '../foundation/text/numbers'

export const PROJECT_STATUSES: StatusTable<Project['status']> = {
  planned: { ar: 'مخطط', en: 'Planned', tone: 'none' },
  active: { ar: 'قيد التنفيذ', en: 'In progress', tone: 'info' },
  on_hold: { ar: 'متوقف', en: 'On hold', tone: 'warn' },
  completed: { ar: 'مكتمل', en: 'Completed', tone: 'good' },
  cancelled: CANCELLED,
}

type KnownProject = Pick<Project, 'id' | 'code' | 'cost_center_id'>

/** The next code of the kind "PRJ-001"; other codes don't count. */
export function nextProjectCode(projects: readonly Pick<Project, 'code'>[]): string {
  const numbers = projects.map(({ code }) => Number(/^PRJ-(\d{3,})$/.exec(code)?.[1] ?? 0))
  const next = numbers.reduce((highest, number) => Math.max(highest, number), 0) + 1
  return `PRJ-${String(next).padStart(3, '0')}`
}

/** A project as it is typed. */
export interface ProjectEntry {
  code: string
  name: string
  customer_name: string
  manager_name: string
  notes: string
  cost_center_id: string
  budget_amount: string
  contract_value: string
  start_date: string
  end_date: string
}

export const newProjectForm = (projects: readonly Pick<Project, 'code'>[]): ProjectEntry => ({
  code: nextProjectCode(projects),
  name: '',
  customer_name: '',
  manager_name: '',
  notes: '',
  cost_center_id: '',
  budget_amount: '',
  contract_value: '',
  start_date: '',
  end_date: '',
})

/** A project that is there, as its form begins with it. */
export const projectEntry = (project: Project): ProjectEntry => ({
  code: project.code,
  name: project.name,
  customer_name: textOf(project.customer_name),
  manager_name: textOf(project.manager_name),
  notes: textOf(project.notes),
  cost_center_id: textOf(project.cost_center_id),
  budget_amount: textOf(project.budget_amount),
  contract_value: textOf(project.contract_value),
  start_date: textOf(project.start_date),
  end_date: textOf(project.end_date),
})

export type ProjectIssue =
  'code_invalid' | 'name_required' | 'code_duplicate' | 'dates_invalid' | 'amount_invalid' | 'cost_center_taken'

const codeOf = ({ code }: Pick<ProjectEntry, 'code'>) => code.trim().toUpperCase()

/** Everything that keeps a project from being saved; `id` is that of one that is there already. */
export function projectIssues(entry: ProjectEntry, projects: readonly KnownProject[], id?: string) {
  const code = codeOf(entry)
  const { start_date, end_date, cost_center_id } = entry
  const others = projects.filter(known => known.id !== id)
  const isAmount = (text: string) => Number(text || 0) >= 0
  const found: Record<ProjectIssue, boolean> = {
    code_invalid: !/^[A-Z0-9][A-Z0-9_-]{0,19}$/.test(code),
    name_required: !entry.name.trim(),
    code_duplicate: others.some(known => known.code.toUpperCase() === code),
    dates_invalid: Boolean(start_date && end_date && end_date < start_date),
    amount_invalid: !isAmount(entry.budget_amount) || !isAmount(entry.contract_value),
    cost_center_taken: Boolean(cost_center_id) && others.some(known => known.cost_center_id === cost_center_id),
  }
  const errors = (Object.keys(found) as ProjectIssue[]).filter(issue => found[issue])
  return { ok: errors.length === 0, errors, code }
}

export const projectOf = (entry: ProjectEntry) => ({
  code: codeOf(entry),
  name: entry.name.trim(),
  customer_name: entry.customer_name || null,
  manager_name: entry.manager_name || null,
  notes: entry.notes.trim() || null,
  cost_center_id: entry.cost_center_id || null,
  budget_amount: num(entry.budget_amount),
  contract_value: num(entry.contract_value),
  start_date: entry.start_date || null,
  end_date: entry.end_date || null,
})
