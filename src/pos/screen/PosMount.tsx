import { useCompanySettings, useSharedTable } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { listState } from '../../foundation/backend/useTenantTable'
import { useStore } from '../../foundation/store'
import { useWorkspace } from '../../foundation/workspace'
import { SalesReturnsPanel } from '../../sales/returns/SalesReturnsPanel'
import { PosScreen } from './PosScreen'

export function PosMount() {
  const { access, acting, actorName } = useWorkspace()
  const tenant = useStore(tenantContext, ({ id }) => id ?? '')
  const isOwnLogin = useStore(tenantContext, ({ staffCompany }) => staffCompany !== null)
  const inventory = useSharedTable('inventory')
  const { rows: items, early } = inventory
  const { loading, onRetry } = listState(inventory)
  const { rows: customers } = useSharedTable('customers')
  const { rows: branches } = useSharedTable('branches')
  const isManager = access.approvals.includes('finance')
  return (
    <PosScreen
      key={tenant}
      tenant={tenant}
      items={items}
      early={early}
      itemsComing={loading && items.length === 0 && early.length === 0}
      onRetryItems={loading ? undefined : onRetry}
      customers={customers}
      branches={branches}
      settings={useCompanySettings()}
      returnsSlot={(complete, shiftId) => (
        <SalesReturnsPanel user={actorName} canApprove={isManager} complete={complete} shiftId={shiftId} />
      )}
      user={actorName}
      isManager={isManager}
      employeeId={acting?.id ?? null}
      isOwnLogin={isOwnLogin}
    />
  )
}
