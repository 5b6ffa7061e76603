import { useEffect, useMemo } from 'react'
import type { RecurringAlertsProbeProps } from './RecurringAlertsProbe'
import { recurringAlerts } from './recurringAlerts'
import { useRecurringTables } from './recurringTables'

/** Tells what is to be known of the templates of a company that has some. */
export function TemplateAlerts({ today, onAlerts }: RecurringAlertsProbeProps) {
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
