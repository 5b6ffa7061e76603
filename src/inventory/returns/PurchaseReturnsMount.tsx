import { useCompanySettings, useSharedTable } from '../../foundation/backend/sharedTables'
import { todayISO } from '../../foundation/text/dates'
import { useWorkspace } from '../../foundation/workspace'
import { PurchaseReturnsPanel } from './PurchaseReturnsPanel'

export function PurchaseReturnsMount() {
  const { access, actorName } = useWorkspace()
  const { rows: items } = useSharedTable('inventory')
  const { rows: suppliers } = useSharedTable('suppliers')
  return (
    <PurchaseReturnsPanel
      {...{ items, suppliers }}
      today={todayISO()}
      settings={useCompanySettings()}
      user={actorName}
      canApprove={access.approvals.includes('warehouse')}
    />
  )
}
