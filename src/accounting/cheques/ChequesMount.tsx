import { useRegister } from '../../foundation/records/useRegister'
import { useWorkspace } from '../../foundation/workspace'
import { ChequesPanel } from './ChequesPanel'

export function ChequesMount() {
  const { actorName, access } = useWorkspace()
  const customers = useRegister('customers')
  const suppliers = useRegister('suppliers')
  return (
    <ChequesPanel
      customers={customers}
      suppliers={suppliers}
      user={actorName}
      canTakeBack={access.approvals.includes('finance')}
    />
  )
}
