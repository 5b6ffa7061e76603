import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useWorkspace } from '../../foundation/workspace'
import { InstallmentPlans } from './InstallmentPlans'

export function InstallmentsMount() {
  const { actorName } = useWorkspace()
  const { rows: customers } = useSharedTable('customers')
  return <InstallmentPlans customers={customers} user={actorName} />
}
