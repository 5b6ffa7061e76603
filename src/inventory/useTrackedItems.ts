import { useTableExists } from '../foundation/backend/useOptionalTenantTable'
import { useTenantTable } from '../foundation/backend/useTenantTable'
import type { Items } from './itemSearch'
import { useItems } from './useItems'

/** The items that are tracked in one way, or all of them while none is. */
export function useTrackedItems(tracking: 'lot' | 'serial'): Items {
  // One migration makes the lots and this column.
  useTableExists('stock_lots')
  const { rows, known } = useTenantTable('inventory', { requirePhase: 't:stock_lots', where: { tracking } })
  const all = useItems(known && rows.length === 0)
  return known && rows.length === 0 ? all : rows
}
