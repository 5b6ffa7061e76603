import { listState, unreadOf } from '../../foundation/backend/useTenantTable'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { useWorkspace } from '../../foundation/workspace'
import { ShipmentsPanel } from './ShipmentsPanel'
import { shipmentSteps } from './shipmentSteps'
import { useShipmentCosts, useShipments } from './shipmentTables'

export function ShipmentsMount({ focus }: HubScreenProps) {
  const { access, actorName } = useWorkspace()
  const shipments = useShipments()
  const costs = useShipmentCosts()

  // Without its costs a shipment would look as if it had none.
  const unread = unreadOf(shipments, costs)
  return (
    <ShipmentsPanel
      exists={shipments.exists}
      shipments={shipments.rows}
      costs={costs.rows}
      {...(unread && listState(unread))}
      capped={shipments.capped || costs.capped}
      steps={shipmentSteps}
      canEdit={access.approvals.includes('warehouse')}
      user={actorName}
      focusId={focus}
    />
  )
}
