/*
 * Feeds RecurringManager with the workspace's customers, items and acting user, and grants issuing
 * only to holders of the finance approval; useCostCentres is called for its effect, as its result
 * is not used.
 */
import { useCostCentres } from '../../foundation/backend/sharedTables'
import { useRegister } from '../../foundation/records/useRegister'
import { useWorkspace } from '../../foundation/workspace'
import { useItems } from '../../inventory/useItems'
import { RecurringManager } from './RecurringManager'

export function RecurringMount() {
  const { access, actorName } = useWorkspace()
  const customers = useRegister('customers')
  const items = useItems()
  useCostCentres()
  return (
    <RecurringManager
      customers={customers}
      items={items}
      user={actorName}
      canIssue={access.approvals.includes('finance')}
    />
  )
}
