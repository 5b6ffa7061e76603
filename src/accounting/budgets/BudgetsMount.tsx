import { useSharedTable } from '../../foundation/backend/sharedTables'
import { todayISO } from '../../foundation/text/dates'
import { useWorkspace } from '../../foundation/workspace'
import { BudgetsPanel } from './BudgetsPanel'

export function BudgetsMount() {
  const { actorName } = useWorkspace()
  const { rows: costCenters } = useSharedTable('cost_centers')
  return <BudgetsPanel costCenters={costCenters} today={todayISO()} user={actorName} />
}
