import { useFigures } from '../foundation/backend/useFigures'
import { useWorkspace } from '../foundation/workspace'
import { LotsPanel } from './LotsPanel'
import { useTrackedItems } from './useTrackedItems'

export const LotsMount = () => (
  <LotsPanel
    items={useTrackedItems('lot')}
    warehouses={useFigures('stocked_warehouses', {}).figures ?? []}
    user={useWorkspace().actorName}
  />
)
