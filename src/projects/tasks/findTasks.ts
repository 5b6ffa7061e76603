import type { ProjectTask } from '../../foundation/backend/schema'
import { findAmong } from '../../foundation/forms/FindInput'

/** Finds tasks by their titles. Several can bear the same one. */
export const findTasks = (tasks: readonly ProjectTask[]) =>
  findAmong(
    tasks.map(({ id, title, due_date }) => ({ value: id, label: [title, due_date].filter(Boolean).join(' · ') })),
  )
