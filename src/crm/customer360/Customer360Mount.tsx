import { sharedTables, useSharedTable } from '../../foundation/backend/sharedTables'
import type { HubScreenProps } from '../../foundation/kit/hub'
import { useWorkspace } from '../../foundation/workspace'
import { Customer360Panel } from './Customer360Panel'

/** Other tabs open it at a customer, by its id. */
export function Customer360Mount({ focus }: HubScreenProps) {
  const { access, actorName } = useWorkspace()
  const { rows: customers, updateRow } = useSharedTable('customers')
  return (
    <Customer360Panel
      focus={focus}
      customers={customers}
      onAddActivity={async activity => (await sharedTables.customer_activities.actions.insertRow(activity)) !== null}
      onSetLimit={(id, credit_limit) => updateRow(id, { credit_limit })}
      canEditLimit={access.approvals.includes('finance')}
      actor={actorName}
    />
  )
}
