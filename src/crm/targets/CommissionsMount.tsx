/*
 * Shows the commission statements panel with what the workspace knows: editing needs the finance
 * approval, and names are matched against the acting person.
 */
import { isOwn } from '../../foundation/records/isOwn'
import { useWorkspace } from '../../foundation/workspace'
import { CommissionStatementsPanel } from './CommissionStatementsPanel'

export function CommissionsMount() {
  const { access, acting, actorName } = useWorkspace()
  return (
    <CommissionStatementsPanel
      canEdit={access.approvals.includes('finance')}
      isMe={name => isOwn(acting, null, name)}
      user={actorName}
    />
  )
}
