import { useWorkspace } from '../../foundation/workspace'
import { useItems } from '../../inventory/useItems'
import { addRequest } from '../../requests/internalRequests'
import { AdminRequestForm, type AdminRequestFormProps } from './AdminRequestForm'

/** The form with whoever works now as the one who asks. */
export function AdminRequestMount(given: Pick<AdminRequestFormProps, 'forcedDepartment' | 'initialType'>) {
  const { acting } = useWorkspace()
  const inventory = useItems(given.forcedDepartment !== 'hr')
  return <AdminRequestForm {...given} requester={acting} inventory={inventory} onSave={addRequest} />
}
