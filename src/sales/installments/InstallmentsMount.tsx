import { takeBackPayment } from '../../accounting/payments'
import { useRegister } from '../../foundation/records/useRegister'
import { useWorkspace } from '../../foundation/workspace'
import { InstallmentPlans } from './InstallmentPlans'

export function InstallmentsMount() {
  const { access, actorName } = useWorkspace()
  const customers = useRegister('customers')
  return (
    <InstallmentPlans
      customers={customers}
      user={actorName}
      onTakeBack={access.approvals.includes('finance') ? takeBackPayment : undefined}
    />
  )
}
