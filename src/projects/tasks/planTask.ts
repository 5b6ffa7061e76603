import { supabase } from '../../foundation/backend/client'
import type { ProjectTask } from '../../foundation/backend/schema'
import { tableText } from '../../foundation/backend/texts'
import { storedLang } from '../../foundation/text/language'
import type { TaskPatch } from './taskRules'

/** What somebody changed of a task's plan. */
export interface PlanChange {
  fields: TaskPatch
  /** The tasks that it waits for from now on, and those that it doesn't wait for any more. */
  awaits: string[]
  frees: string[]
}

/** Colleagues can be changing the same plan: the server brings both together. */
export async function planTask(id: string, { fields, awaits, frees }: PlanChange): Promise<ProjectTask> {
  const sent = { p_id: id, p_changes: fields, p_awaits: awaits, p_frees: frees }
  const { data, error } = await supabase.rpc('plan_task', sent)
  if (error) throw error
  if (!data[0]) throw new Error(tableText(storedLang(), 'gone'))
  return data[0]
}
