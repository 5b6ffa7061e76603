/*
 * Connects the inventory register to the shared inventory table. Rows and list state go down as
 * props, and inserts, updates and deletes go straight to the table's own operations. Added stock
 * takes another path, through changeStock, as a list holding one id and quantity.
 */
import { listState } from '../../../foundation/backend/useTenantTable'
import { useLanguage } from '../../../foundation/text/language'
import { changeStock } from '../../../inventory/changeStock'
import { InventoryRegister } from '../../../inventory/InventoryRegister'
import { latestItem } from '../../../inventory/latestItem'
import { requestReorder } from '../handlers/internalRequests'
import { useSharedTable } from '../sharedTables'
import { useWorkspace } from '../workspace'

export function InventoryMount() {
  const { t } = useLanguage()
  const workspace = useWorkspace()
  // The whole table object is kept, not just its rows, because listState, latestItem and
  // changeStock each take it.
  const inventory = useSharedTable('inventory')
  return (
    <InventoryRegister
      items={inventory.rows}
      {...listState(inventory)}
      latestItem={item => latestItem(item, inventory)}
      addItem={inventory.insertRow}
      updateItem={inventory.updateRow}
      addStock={(id, qty) => changeStock([{ id, qty }], inventory)}
      deleteItem={inventory.deleteRow}
      onRequestReorder={item => requestReorder(item, workspace, t)}
    />
  )
}
