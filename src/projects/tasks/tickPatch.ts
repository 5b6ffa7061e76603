import type { ProjectTask } from '../../foundation/backend/schema'
import { type TaskPatch, toggleDonePatch } from './taskRules'

/** How far tasks were that were ticked off here, by their ids, for as long as the page is open. */
const ticked = new Map<string, TaskPatch>()

/** Ticks a task off, or takes the tick back: one that was put beside the wrong task costs it nothing. */
export function tickPatch(task: Pick<ProjectTask, 'id' | 'status' | 'stage' | 'progress'>): TaskPatch {
  const { id, status, stage, progress } = task
  const patch = toggleDonePatch(task)
  if (status !== 'done') {
    ticked.set(id, { stage, progress })
    return patch
  }
  const before = ticked.get(id)
  ticked.delete(id)
  return { ...patch, ...before }
}
