/*
 * Gives the serial number panel its items, the stocked warehouses (an empty list until they are
 * loaded) and the acting user's name.
 */
import { useFigures } from '../foundation/backend/useFigures'
import { useWorkspace } from '../foundation/workspace'
import { SerialsPanel } from './SerialsPanel'
import { useTrackedItems } from './useTrackedItems'

export const SerialsMount = () => (
  <SerialsPanel
    items={useTrackedItems('serial')}
    warehouses={useFigures('stocked_warehouses', {}).figures ?? []}
    user={useWorkspace().actorName}
  />
)
