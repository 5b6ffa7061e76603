import { useWorkspace } from '../../foundation/workspace'
import { FinanceControlsPanel } from '../locks/FinanceControlsPanel'

export function FinanceControlsMount() {
  const { isAdmin, actorName } = useWorkspace()
  return <FinanceControlsPanel canManage={isAdmin} user={actorName} />
}
