import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { useWorkspace } from '../../foundation/workspace'
import { type PlanningTab, SupplyControlTower } from './SupplyControlTower'

function PlanningMount({ tab, focus, openTab }: HubScreenProps & { tab: PlanningTab }) {
  const { access, actorName } = useWorkspace()
  const canEdit = access.approvals.includes('warehouse')
  return <SupplyControlTower tab={tab} canEdit={canEdit} focus={focus} user={actorName} onOpen={openTab} />
}

export const ControlTowerMount = (props: HubScreenProps) => <PlanningMount tab="tower" {...props} />
export const ReplenishmentMount = (props: HubScreenProps) => <PlanningMount tab="replenish" {...props} />
export const AbcMount = (props: HubScreenProps) => <PlanningMount tab="abc" {...props} />
export const DeliveryPerformanceMount = (props: HubScreenProps) => <PlanningMount tab="perf" {...props} />
