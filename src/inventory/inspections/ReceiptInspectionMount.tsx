import { useCompanySettings } from '../../foundation/backend/sharedTables'
import { todayISO } from '../../foundation/text/dates'
import { useWorkspace } from '../../foundation/workspace'
import { ReceiptInspectionPanel } from './ReceiptInspectionPanel'

export function ReceiptInspectionMount() {
  const { actorName } = useWorkspace()
  return <ReceiptInspectionPanel today={todayISO()} settings={useCompanySettings()} user={actorName} />
}
