import type { ReactNode } from 'react'
import type { InventoryItem } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import type { TableSource } from '../../foundation/backend/useTenantTable'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { MAIN_WAREHOUSE } from '../../foundation/stock'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { requestReorder } from '../../requests/requestReorder'
import { useTravellingStock } from '../transfers/useTravellingStock'
import { ReorderCard } from './ReorderCard'
import { StockByWarehousePanel } from './StockByWarehousePanel'

export function StockByWarehouseMount() {
  const inventory = useSharedTable('inventory')
  const partial = inventory.early.length > 0
  const items = partial ? inventory.early : inventory.rows
  const { travelling } = useTravellingStock(items, partial || !inventory.loading)
  return (
    <OnceRead inventory={inventory} items={items}>
      <StockByWarehousePanel
        items={items}
        partial={partial}
        travelling={travelling}
        defaultWarehouse={MAIN_WAREHOUSE}
        capped={inventory.capped}
      />
    </OnceRead>
  )
}

export function ReorderMount() {
  const { t } = useLanguage()
  const workspace = useWorkspace()
  const inventory = useSharedTable('inventory')
  return (
    <OnceRead inventory={inventory} items={inventory.rows}>
      <ReorderCard items={inventory.rows} onRequestReorder={item => requestReorder(item, workspace, t)} />
    </OnceRead>
  )
}

interface OnceReadProps {
  inventory: TableSource<'inventory'>
  /** Those that are shown. */
  items: InventoryItem[]
  children: ReactNode
}

/** Items that aren't there yet must not look as if there were none. */
function OnceRead({ inventory, items, children }: OnceReadProps) {
  if (items.length > 0) return children
  if (inventory.loading) return <ScreenLoading />
  return inventory.connected ? children : <NotLoaded id="stock" onRetry={inventory.refresh} />
}
