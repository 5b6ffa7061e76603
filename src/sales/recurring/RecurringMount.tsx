import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useWorkspace } from '../../foundation/workspace'
import { useItems } from '../../inventory/useItems'
import { RecurringManager } from './RecurringManager'

export function RecurringMount() {
  const { access, actorName } = useWorkspace()
  const { rows: customers } = useSharedTable('customers')
  const items = useItems()
  return (
    <RecurringManager
      customers={customers}
      items={items}
      user={actorName}
      canIssue={access.approvals.includes('finance')}
    />
  )
}
