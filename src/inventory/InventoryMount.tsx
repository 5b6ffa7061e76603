import { supabase } from '../foundation/backend/client'
import { useSharedTable } from '../foundation/backend/sharedTables'
import { useFigures } from '../foundation/backend/useFigures'
import { listState } from '../foundation/backend/useTenantTable'
import { useLanguage } from '../foundation/text/language'
import { useWorkspace } from '../foundation/workspace'
import { requestReorder } from '../requests/requestReorder'
import { changeStock } from './changeStock'
import { InventoryRegister } from './InventoryRegister'
import { latestItem } from './latestItem'
import { useTravellingStock } from './transfers/useTravellingStock'

async function wasBought(id: string): Promise<boolean> {
  const { data } = await supabase.rpc('was_bought', { p_item: id })
  return data !== false
}

export function InventoryMount() {
  const { t } = useLanguage()
  const workspace = useWorkspace()
  const inventory = useSharedTable('inventory')
  const { travelling } = useTravellingStock(inventory.rows, !inventory.loading)
  const { rows: warehouses } = useSharedTable('warehouses')
  const { figures: formerCodes, retry: readFormerCodes } = useFigures('last_former_codes', {})
  /** The code of an item that goes, or gets another one, is no code for the next. */
  const thenReadCodes =
    <Args extends unknown[]>(step: (...args: Args) => Promise<boolean>) =>
    async (...args: Args) => {
      const done = await step(...args)
      if (done) readFormerCodes()
      return done
    }
  return (
    <InventoryRegister
      items={inventory.rows}
      early={inventory.early}
      {...listState(inventory)}
      travelling={travelling}
      warehouses={warehouses}
      formerCodes={formerCodes ?? undefined}
      wasBought={wasBought}
      latestItem={item => latestItem(item, inventory)}
      addItem={inventory.insertRow}
      updateItem={thenReadCodes(inventory.updateRow)}
      addStock={(correction, id, qty) => changeStock(correction, [{ id, qty }], inventory)}
      deleteItem={thenReadCodes(inventory.deleteRow)}
      onRequestReorder={item => requestReorder(item, workspace, t)}
    />
  )
}
