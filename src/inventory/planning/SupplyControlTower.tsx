import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { AbcTable } from './AbcTable'
import { ControlTower } from './ControlTower'
import { DeliveryTable } from './DeliveryTable'
import { Replenishment } from './Replenishment'
import { type PlanningPartProps, useSupplyPlanning } from './useSupplyPlanning'

interface SupplyControlTowerProps extends Partial<Omit<PlanningPartProps, 'planning'>> {
  tab?: PlanningTab
}

const PARTS = { tower: ControlTower, replenish: Replenishment, abc: AbcTable, perf: DeliveryTable }
export type PlanningTab = keyof typeof PARTS

/** What to order next, and how supply stands. */
export function SupplyControlTower(props: SupplyControlTowerProps) {
  const { tab = 'tower', canEdit = true, user = '', onOpen, focus = '' } = props
  const planning = useSupplyPlanning()
  const Part = PARTS[tab]
  return (
    <div data-testid={`sc-${tab}`} className="grid grid-cols-1 gap-3">
      {planning.onRetry ? (
        <NotLoaded id={`sc-${tab}`} onRetry={planning.onRetry} />
      ) : planning.ready ? (
        <Part planning={planning} canEdit={canEdit} user={user} onOpen={onOpen} focus={focus} />
      ) : (
        <ScreenLoading />
      )}
    </div>
  )
}
