import { tenantContext } from '../../foundation/backend/tenantContext'
import { useOrgUnits } from '../../foundation/records/OrgUnitFields'
import { useStore } from '../../foundation/store'
import { useWorkspace } from '../../foundation/workspace'
import { useItems } from '../../inventory/useItems'
import { usePricedCustomers } from '../usePriceLists'
import { OrdersPanel } from './OrdersPanel'

export function SalesOrdersMount() {
  const { access, actorName } = useWorkspace()
  const ready = useStore(tenantContext, ({ ord }) => ord !== false)
  const org = useOrgUnits()
  const items = useItems()
  const { customers, priceLists, unread } = usePricedCustomers()
  return (
    <OrdersPanel
      ready={ready}
      org={org}
      customers={customers}
      items={items}
      priceLists={priceLists}
      unread={unread ?? org?.unread}
      canConfirm={access.approvals.includes('finance')}
      actor={actorName}
    />
  )
}
