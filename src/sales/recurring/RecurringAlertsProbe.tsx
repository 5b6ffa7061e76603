import { useEffect, useMemo } from 'react'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { useTableExists } from '../../foundation/backend/useOptionalTenantTable'
import { type RecurringAlert, recurringAlerts } from './recurringAlerts'
import { recurringTables, useRecurringTables } from './recurringTables'

interface RecurringAlertsProbeProps {
  today: string
  /** Called whenever there are others. */
  onAlerts: (alerts: RecurringAlert[]) => void
}

/** Tells the frame what somebody should know of the recurring invoices. It shows nothing itself. */
export function RecurringAlertsProbe(props: RecurringAlertsProbeProps) {
  useTableExists('recurring_invoices')
  const { rows: templates } = useKeptTable(recurringTables.templates)
  // Without any template there is nothing more to ask for, on a page that everybody opens.
  return templates.length > 0 && <TemplateAlerts {...props} />
}

function TemplateAlerts({ today, onAlerts }: RecurringAlertsProbeProps) {
  const { templates, digests, runs, cron, managed } = useRecurringTables(today)
  const alerts = useMemo(
    () =>
      managed && runs ? recurringAlerts({ templates: templates.rows, digests: digests.rows, runs, today, cron }) : [],
    [managed, templates.rows, digests.rows, runs, today, cron],
  )
  useEffect(() => {
    onAlerts(alerts)
    return () => onAlerts([])
  }, [alerts, onAlerts])
  return null
}
