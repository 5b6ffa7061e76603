import { useEffect, useMemo } from 'react'
import { type RecurringAlert, recurringAlerts } from './recurringAlerts'
import { useRecurringTables } from './recurringTables'

interface RecurringAlertsProbeProps {
  today: string
  /** Called whenever there are others. */
  onAlerts: (alerts: RecurringAlert[]) => void
}

/** Tells the frame what somebody should know of the recurring invoices. It shows nothing itself. */
export function RecurringAlertsProbe({ today, onAlerts }: RecurringAlertsProbeProps) {
  const { templates, digests, runs, cron, managed } = useRecurringTables(today)
  const alerts = useMemo(
    () =>
      managed && runs ? recurringAlerts({ templates: templates.rows, digests: digests.rows, runs, today, cron }) : [],
    [managed, templates.rows, digests.rows, runs, today, cron],
  )
  useEffect(() => onAlerts(alerts), [alerts, onAlerts])
  return null
}
