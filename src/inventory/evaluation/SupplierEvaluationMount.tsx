import { useSharedTable } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { listState, unreadOf } from '../../foundation/backend/useTenantTable'
import { useStore } from '../../foundation/store'
import { useWorkspace } from '../../foundation/workspace'
import { SuppliersTab } from './SuppliersTab'

export function SupplierEvaluationMount() {
  const { access, actorName } = useWorkspace()
  const ready = useStore(tenantContext, ({ p5a }) => p5a)
  const suppliers = useSharedTable('suppliers')
  const evaluations = useSharedTable('supplier_evaluations')

  const unread = unreadOf(suppliers, evaluations)
  return (
    <SuppliersTab
      ready={ready}
      suppliers={suppliers.rows}
      evaluations={evaluations.rows}
      {...(unread && listState(unread))}
      onAddEval={evaluation => evaluations.insertRow({ ...evaluation, created_by: actorName })}
      canEdit={access.approvals.includes('warehouse')}
    />
  )
}
