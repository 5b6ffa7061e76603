import { useMemo } from 'react'
import { sharedTables, useKeptTable } from '../../foundation/backend/sharedTables'
import { createTableSource } from '../../foundation/backend/tableSource'
import { useFigures } from '../../foundation/backend/useFigures'
import { useTableExists } from '../../foundation/backend/useOptionalTenantTable'

/** The templates and what became of them, for all screens that show them; newest first. */
export const recurringTables = {
  templates: createTableSource('recurring_invoices', { requirePhase: 't:recurring_invoices' }),
  runs: createTableSource('recurring_runs', { requirePhase: 't:recurring_runs' }),
  events: createTableSource('recurring_events', { requirePhase: 't:recurring_events' }),
  digests: createTableSource('recurring_digests', { requirePhase: 't:recurring_digests' }),
}

/** Shows what the server did along with a change: cycles, the log, and invoices with their goods and money. */
export async function afterRecurringChange(): Promise<void> {
  const { invoices, inventory, cashbox } = sharedTables
  for (const { renew } of [invoices, inventory, cashbox]) renew(0)
  await Promise.all(Object.values(recurringTables).map(({ actions }) => actions.refresh()))
}

export function useRecurringTables() {
  const exists = useTableExists('recurring_invoices')
  const hasRuns = useTableExists('recurring_runs')
  useTableExists('recurring_events')
  useTableExists('recurring_digests')
  const templates = useKeptTable(recurringTables.templates)
  const runs = useKeptTable(recurringTables.runs)
  const events = useKeptTable(recurringTables.events)
  const digests = useKeptTable(recurringTables.digests)
  // Null while it isn't known whether the daily job runs.
  const { figures: cron } = useFigures('recurring_cron_status', {})

  // Until both are known, nobody can tell who is to bill.
  const managed = exists && hasRuns
  return useMemo(
    () => ({ templates, runs, events, digests, cron, exists, managed }),
    [templates, runs, events, digests, cron, exists, managed],
  )
}
