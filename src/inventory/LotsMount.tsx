/*
 * Loads the items of useTrackedItems('lot') once and hands that one list both to the lots panel
 * and to the lookup of stock travelling between branches.
 */
import { useFigures } from '../foundation/backend/useFigures'
import { useWorkspace } from '../foundation/workspace'
import { LotsPanel } from './LotsPanel'
import { useTravellingStock } from './transfers/useTravellingStock'
import { useTrackedItems } from './useTrackedItems'

export function LotsMount() {
  const items = useTrackedItems('lot')
  return (
    <LotsPanel
      items={items}
      travelling={useTravellingStock(items).travelling}
      warehouses={useFigures('stocked_warehouses', {}).figures ?? []}
      user={useWorkspace().actorName}
    />
  )
}
