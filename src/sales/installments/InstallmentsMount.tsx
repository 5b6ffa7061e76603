import { useRegister } from '../../foundation/records/useRegister'
import { useWorkspace } from '../../foundation/workspace'
import { InstallmentPlans } from './InstallmentPlans'

export function InstallmentsMount() {
  const { actorName } = useWorkspace()
  const customers = useRegister('customers')
  return <InstallmentPlans customers={customers} user={actorName} />
}
