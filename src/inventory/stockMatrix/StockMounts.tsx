import type { ReactNode } from 'react'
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
  const { travelling } = useTravellingStock(inventory.rows, !inventory.loading)
  return (
    <OnceRead inventory={inventory}>
      <StockByWarehousePanel
        items={inventory.rows}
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
    <OnceRead inventory={inventory}>
      <ReorderCard items={inventory.rows} onRequestReorder={item => requestReorder(item, workspace, t)} />
    </OnceRead>
  )
}

/** Items that aren't there yet must not look as if there were none. */
function OnceRead({ inventory, children }: { inventory: TableSource<'inventory'>; children: ReactNode }) {
  if (inventory.rows.length > 0) return children
  if (inventory.loading) return <ScreenLoading />
  return inventory.connected ? children : <NotLoaded id="stock" onRetry={inventory.refresh} />
}
