import { tenantContext } from '../../foundation/backend/tenantContext'
import { useOrgUnits } from '../../foundation/records/OrgUnitFields'
import { useRegister } from '../../foundation/records/useRegister'
import { useStore } from '../../foundation/store'
import { useWorkspace } from '../../foundation/workspace'
import { useItems } from '../../inventory/useItems'
import { usePriceLists } from '../usePriceLists'
import { OrdersPanel } from './OrdersPanel'

export function SalesOrdersMount() {
  const { access, actorName } = useWorkspace()
  const ready = useStore(tenantContext, ({ ord }) => ord !== false)
  const org = useOrgUnits()
  const customers = useRegister('customers')
  const items = useItems()
  const { priceLists, unread } = usePriceLists()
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
