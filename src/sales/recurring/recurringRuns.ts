import { supabase } from '../../foundation/backend/client'
import { readAllRows } from '../../foundation/backend/readAllRows'
import type { RecurringRun } from '../../foundation/backend/schema'
import type { ServerPage } from '../../foundation/backend/serverPages'
import { addMonths } from '../../foundation/text/dates'
import { type ActivityEntry, recurringActivity } from './recurringActivity'

const NEWEST = { ascending: false }

const whole = <Row>(rows: Row[]): ServerPage<Row, null> => ({ rows, count: rows.length, summary: null })

/** The cycles that somebody should know of: those that failed, and those that the server billed by itself since a day. */
export async function readWatchedRuns(since: string, limit: number): Promise<ServerPage<RecurringRun, null>> {
  const runs = () => supabase.from('recurring_runs').select().order('created_at', NEWEST).limit(limit).throwOnError()
  const [failed, issued] = await Promise.all([
    runs().eq('outcome', 'failed'),
    runs().eq('outcome', 'generated').eq('source', 'auto').gte('run_date', since),
  ])
  return whole([...failed.data, ...issued.data])
}

/** The latest of what happened, with one template where its id is given. */
export async function readActivity(template: string, limit: number): Promise<ServerPage<ActivityEntry, null>> {
  const about = template ? { template_id: template } : {}
  const [events, runs] = await Promise.all([
    supabase.from('recurring_events').select().match(about).order('created_at', NEWEST).limit(limit).throwOnError(),
    supabase.from('recurring_runs').select().match(about).order('created_at', NEWEST).limit(limit).throwOnError(),
  ])
  return whole(recurringActivity(events.data, runs.data).slice(0, limit))
}

/** What became of the cycles of a month, "YYYY-MM". */
export async function readMonthRuns(month: string): Promise<ServerPage<RecurringRun, null>> {
  const first = `${month}-01`
  const runs = () => supabase.from('recurring_runs').select().gte('run_date', first).lt('run_date', addMonths(first, 1))
  return whole((await readAllRows<RecurringRun>(runs)).rows)
}
