import { useSharedTable } from '../../foundation/backend/sharedTables'
import { todayISO } from '../../foundation/text/dates'
import { useWorkspace } from '../../foundation/workspace'
import { FollowUpsPanel } from './FollowUpsPanel'

export function FollowUpsMount() {
  const { actorName } = useWorkspace()
  const { rows: customers } = useSharedTable('customers')
  return <FollowUpsPanel customers={customers} today={todayISO()} user={actorName} />
}
