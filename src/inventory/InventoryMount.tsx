import { useSharedTable } from '../foundation/backend/sharedTables'
import { listState } from '../foundation/backend/useTenantTable'
import { useLanguage } from '../foundation/text/language'
import { useWorkspace } from '../foundation/workspace'
import { requestReorder } from '../requests/requestReorder'
import { changeStock } from './changeStock'
import { InventoryRegister } from './InventoryRegister'
import { latestItem } from './latestItem'
import { useTravellingStock } from './transfers/useTravellingStock'

export function InventoryMount() {
  const { t } = useLanguage()
  const workspace = useWorkspace()
  const inventory = useSharedTable('inventory')
  const { travelling } = useTravellingStock(inventory.rows, !inventory.loading)
  const { rows: warehouses } = useSharedTable('warehouses')
  return (
    <InventoryRegister
      items={inventory.rows}
      {...listState(inventory)}
      travelling={travelling}
      warehouses={warehouses}
      latestItem={item => latestItem(item, inventory)}
      addItem={inventory.insertRow}
      updateItem={inventory.updateRow}
      addStock={(correction, id, qty) => changeStock(correction, [{ id, qty }], inventory)}
      deleteItem={inventory.deleteRow}
      onRequestReorder={item => requestReorder(item, workspace, t)}
    />
  )
}
