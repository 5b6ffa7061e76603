import { supabase } from './client'
import type { Procedures } from './schema'

type Question = NonNullable<Procedures['table_changes']['Args']['p_tables']>[number]
type Answer = Procedures['table_changes']['Returns']

let moment: string | null = null

/**
 * The latest known moment of the database, in its own count of writes: what is read from now on holds all that was
 * written before it. Null where the database can't tell.
 */
export const latestMoment = (): string | null => moment
export const noteMoment = (latest: string): void => {
  moment = latest
}

let questions: Question[] = []
let answers: Promise<Answer> | null = null

async function ask(): Promise<Answer> {
  const p_tables = questions
  questions = []
  answers = null
  const { data, error } = await supabase.rpc('table_changes', { p_tables })
  if (error) throw error
  noteMoment(data.moment)
  return data
}

/** What others changed in a table since a moment; null when the database can't tell. A screen's tables share a request. */
export async function tableChanges(question: Question) {
  const place = questions.push(question) - 1
  answers ??= new Promise(resolve => setTimeout(resolve)).then(ask)
  const { moment, tables } = await answers
  const changes = tables[place]
  return changes && { ...changes, moment }
}
