/*
 * Connects the two stock views to their data. The matrix reads the shared inventory table and may
 * begin with rows that came early, while the reorder card gets its items one page at a time from
 * the server. Both hold back an empty view until it is known that there is nothing to show.
 */
import type { ReactNode } from 'react'
import type { InventoryItem } from '../../foundation/backend/schema'
import { pagesOf, useServerPage } from '../../foundation/backend/serverPages'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import type { TableSource } from '../../foundation/backend/useTenantTable'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { useLanguage } from '../../foundation/text/language'
import { MAIN_WAREHOUSE } from '../../foundation/text/storedNames'
import { useWorkspace } from '../../foundation/workspace'
import { requestReorder } from '../../requests/requestReorder'
import { useTravellingStock } from '../transfers/useTravellingStock'
import { ITEMS_A_PAGE, ReorderCard } from './ReorderCard'
import { StockByWarehousePanel } from './StockByWarehousePanel'

export function StockByWarehouseMount() {
  const inventory = useSharedTable('inventory')
  // Early rows stand in for the table as long as there are any; once `early` is empty the full
  // rows take over.
  const partial = inventory.early.length > 0
  const items = partial ? inventory.early : inventory.rows
  // The second argument is false only while the table loads and no early rows are there, when
  // there are no settled items to ask about.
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

const lowStockPages = pagesOf<'low_stock_page', object>('low_stock_page')
/**
 * One object for all renders, so the filter handed to `useServerPage` keeps its identity.
 */
const ALL = {}

export function ReorderMount() {
  const { t } = useLanguage()
  const workspace = useWorkspace()
  const { rows, count, page, setPage, error, retry } = useServerPage(lowStockPages, ALL, { size: ITEMS_A_PAGE })
  // A failure takes the screen only when there are no rows to keep; with some in hand the card
  // stays. This stands before the check of `count`, because a first load that failed also leaves
  // it null and would look like endless loading.
  if (error && (count === null || rows.length === 0)) return <NotLoaded id="stock" onRetry={retry} />
  if (count === null) return <ScreenLoading />
  return (
    <ReorderCard
      items={rows}
      count={count}
      page={page}
      onPage={setPage}
      onRequestReorder={item => requestReorder(item, workspace, t)}
    />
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
  // Rows in hand are shown whatever state the table is in. An empty list passes only when loading
  // has ended and the table is connected.
  if (items.length > 0) return children
  if (inventory.loading) return <ScreenLoading />
  return inventory.connected ? children : <NotLoaded id="stock" onRetry={inventory.refresh} />
}
