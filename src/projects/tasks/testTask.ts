import type { ProjectTask } from '../../foundation/backend/schema'

/** A task as the database gives it, for tests. */
export const testTask = (id: string, changes: Partial<ProjectTask> = {}): ProjectTask => ({
  id,
  tenant_id: 'company',
  project_id: 'project',
  created_at: `2026-01-01T00:00:00Z`,
  title: id,
  status: 'open',
  stage: null,
  progress: 0,
  priority: 'normal',
  assignee: null,
  description: null,
  start_date: null,
  due_date: null,
  estimated_hours: null,
  depends_on: [],
  parent_id: null,
  weight: 1,
  tags: [],
  sort_order: 0,
  ...changes,
})
