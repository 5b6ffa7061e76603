import { useCompanySettings, useSharedTable } from '../../foundation/backend/sharedTables'
import { todayISO } from '../../foundation/text/dates'
import { useWorkspace } from '../../foundation/workspace'
import { ReceiptInspectionPanel } from './ReceiptInspectionPanel'

export function ReceiptInspectionMount() {
  const { actorName } = useWorkspace()
  const { rows: purchaseOrders } = useSharedTable('purchase_orders')
  return (
    <ReceiptInspectionPanel
      purchaseOrders={purchaseOrders}
      today={todayISO()}
      settings={useCompanySettings()}
      user={actorName}
    />
  )
}
