import type { ProjectTask } from '../../foundation/backend/schema'
import { sortTasks, TASK_STAGES, type TaskStage, taskStageOf } from './taskRules'

const WIP_LIMIT = 5

export const STAGE_KEYS = Object.keys(TASK_STAGES) as TaskStage[]

/** The tasks of each stage, those that are due first on top. */
export function boardColumns(tasks: readonly ProjectTask[]) {
  const columns = STAGE_KEYS.map(stage => ({ stage, tasks: [] as ProjectTask[] }))
  for (const task of sortTasks(tasks, 'due')) {
    if (task.status !== 'cancelled') columns[STAGE_KEYS.indexOf(taskStageOf(task))].tasks.push(task)
  }
  return columns
}

/** Who has too much in hand at once. */
export function highWip(tasks: readonly ProjectTask[]): Set<string> {
  const counts = new Map<string, number>()
  for (const task of tasks) {
    const stage = taskStageOf(task)
    if (task.assignee && (stage === 'doing' || stage === 'review')) {
      counts.set(task.assignee, (counts.get(task.assignee) ?? 0) + 1)
    }
  }
  return new Set([...counts].flatMap(([name, count]) => (count >= WIP_LIMIT ? name : [])))
}
