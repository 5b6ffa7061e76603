import { useKeptTable } from '../../foundation/backend/sharedTables'
import { useTableExists } from '../../foundation/backend/useOptionalTenantTable'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import type { RecurringAlert } from './recurringAlerts'
import { templateRegister } from './templateSource'

const TemplateAlerts = lazyScreen(() => import('./TemplateAlerts'), 'TemplateAlerts', null)

export interface RecurringAlertsProbeProps {
  today: string
  /** Called whenever there are others. */
  onAlerts: (alerts: RecurringAlert[]) => void
}

/** Tells the frame what somebody should know of the recurring invoices. It shows nothing itself. */
export function RecurringAlertsProbe(props: RecurringAlertsProbeProps) {
  useTableExists('recurring_invoices')
  const { rows: templates } = useKeptTable(templateRegister)
  // Without any template there is nothing more to ask for, on a page that everybody opens.
  return templates.length > 0 && <TemplateAlerts {...props} />
}
