import { sharedTables, useSharedTable } from '../../foundation/backend/sharedTables'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { peopleFinder } from '../../foundation/records/peopleFinder'
import { useRegister } from '../../foundation/records/useRegister'
import { useWorkspace } from '../../foundation/workspace'
import { Customer360Panel } from './Customer360Panel'

/** Other tabs open it at a customer, by its id. */
export function Customer360Mount({ focus }: HubScreenProps) {
  const { access, actorName } = useWorkspace()
  const customers = useRegister('customers')
  const { updateRow } = useSharedTable('customers', false)
  return (
    <Customer360Panel
      focus={focus}
      customers={customers}
      onAddActivity={async activity => (await sharedTables.customer_activities.actions.insertRow(activity)) !== null}
      onSetLimit={async (id, credit_limit) => {
        const saved = await updateRow(id, { credit_limit })
        if (saved) await peopleFinder(customers).learn?.(id)
        return saved
      }}
      canEditLimit={access.approvals.includes('finance')}
      actor={actorName}
    />
  )
}
