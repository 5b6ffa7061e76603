import { useSharedTable } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { listState, unreadOf } from '../../foundation/backend/useTenantTable'
import { useOrgUnits } from '../../foundation/records/OrgUnitFields'
import { useRegister } from '../../foundation/records/useRegister'
import { useStore } from '../../foundation/store'
import { useWorkspace } from '../../foundation/workspace'
import { useItems } from '../useItems'
import { SourcingPanel } from './SourcingPanel'
import { sourcingSteps } from './sourcingSteps'

export function SourcingMount() {
  const { access, acting } = useWorkspace()
  const ready = useStore(tenantContext, ({ src }) => src !== false)
  const org = useOrgUnits()
  const requisitions = useSharedTable('purchase_requisitions')
  const rfqs = useSharedTable('rfqs')
  const quotes = useSharedTable('rfq_quotes')
  const items = useItems()
  const suppliers = useRegister('suppliers')

  // Without its quotes a request would look as if nobody had answered.
  const unread = unreadOf(requisitions, rfqs, quotes)
  return (
    <SourcingPanel
      ready={ready}
      requisitions={requisitions.rows}
      rfqs={rfqs.rows}
      quotes={quotes.rows}
      {...listState(unread ?? requisitions)}
      org={org}
      items={items}
      suppliers={suppliers}
      steps={sourcingSteps}
      canApprove={access.approvals.includes('warehouse')}
      requesterName={acting?.name ?? ''}
      department={acting?.department ?? ''}
    />
  )
}
