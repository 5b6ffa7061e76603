import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useWorkspace } from '../../foundation/workspace'
import { ChequesPanel } from './ChequesPanel'

export function ChequesMount() {
  const { actorName } = useWorkspace()
  const { rows: customers } = useSharedTable('customers')
  const { rows: suppliers } = useSharedTable('suppliers')
  return <ChequesPanel customers={customers} suppliers={suppliers} user={actorName} />
}
