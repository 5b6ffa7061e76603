import { useSharedTable } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useStore } from '../../foundation/store'
import { OrgPanel } from './OrgPanel'

export function OrgMount() {
  const ready = useStore(tenantContext, context => context.org === true)
  const branches = useSharedTable('branches')
  const warehouses = useSharedTable('warehouses')
  return <OrgPanel data={{ ready, branches, warehouses }} />
}
