import { useMemo } from 'react'
import { useServerPage } from '../../foundation/backend/serverPages'
import { sharedTables, useKeptTable } from '../../foundation/backend/sharedTables'
import { createTableSource } from '../../foundation/backend/tableSource'
import { useFigures } from '../../foundation/backend/useFigures'
import { useTableExists } from '../../foundation/backend/useOptionalTenantTable'
import { createStore, useStore } from '../../foundation/store'
import { toldSince } from './recurringAlerts'
import { readWatchedRuns } from './recurringRuns'
import { templateRegister } from './templateSource'

/** The templates and the reports on each month, for all screens that show them; newest first. */
export const recurringTables = {
  templates: templateRegister,
  digests: createTableSource('recurring_digests', { requirePhase: 't:recurring_digests' }),
}

const changes = createStore({ count: 0 })

/** Another number after each change. Cycles and the log grow without end, so that screens ask for those that they show. */
export const useRecurringChanges = () => useStore(changes, ({ count }) => count)

/** Shows what the server did along with a change: cycles, the log, and invoices with their goods and money. */
export async function afterRecurringChange(): Promise<void> {
  const { invoices, inventory, cashbox } = sharedTables
  for (const { renew } of [invoices, inventory, cashbox]) renew(0)
  changes.set({ count: changes.get().count + 1 })
  await Promise.all(Object.values(recurringTables).map(({ actions }) => actions.refresh()))
}

export function useRecurringTables(today: string) {
  const exists = useTableExists('recurring_invoices')
  const hasRuns = useTableExists('recurring_runs')
  useTableExists('recurring_digests')
  const templates = useKeptTable(recurringTables.templates)
  const digests = useKeptTable(recurringTables.digests)
  // Null while it isn't known whether the daily job runs.
  const { figures: cron } = useFigures('recurring_cron_status', {})

  // Until both are known, nobody can tell who is to bill.
  const managed = exists && hasRuns
  const { rows: runs, count } = useServerPage(readWatchedRuns, toldSince(today), {
    size: 1000,
    enabled: managed === true,
    version: useRecurringChanges(),
  })
  return useMemo(
    () => ({ templates, digests, runs: count === null ? null : runs, cron, exists, managed }),
    [templates, digests, runs, count, cron, exists, managed],
  )
}

export type RecurringTables = ReturnType<typeof useRecurringTables>
