import { useWorkspace } from '../../foundation/workspace'
import { CommissionStatementsPanel } from './CommissionStatementsPanel'

export function CommissionsMount() {
  const { access, actorName } = useWorkspace()
  return <CommissionStatementsPanel canEdit={access.approvals.includes('finance')} user={actorName} />
}
