import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useWorkspace } from '../../foundation/workspace'
import { RecurringManager } from './RecurringManager'

export function RecurringMount() {
  const { access, actorName } = useWorkspace()
  const { rows: customers } = useSharedTable('customers')
  const { rows: items } = useSharedTable('inventory')
  return (
    <RecurringManager
      customers={customers}
      items={items}
      user={actorName}
      canIssue={access.approvals.includes('finance')}
    />
  )
}
