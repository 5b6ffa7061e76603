import { useWorkspace } from '../../foundation/workspace'
import { SalesReturnsPanel } from './SalesReturnsPanel'

export function SalesReturnsMount() {
  const { access, actorName } = useWorkspace()
  return <SalesReturnsPanel user={actorName} canApprove={access.approvals.includes('finance')} />
}
