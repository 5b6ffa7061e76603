import { supabase } from '../foundation/backend/client'
import type { InventoryItem } from '../foundation/backend/schema'
import type { TableActions } from '../foundation/backend/tableSource'

const WAIT_MS = 1000

/**
 * An item as it is stored by now: tills sell while this page is open, and a count is corrected against what the user
 * sees. Without a quick answer it is the item as known here.
 */
export async function latestItem(
  item: InventoryItem,
  inventory: Pick<TableActions<'inventory'>, 'takeRows'>,
): Promise<InventoryItem> {
  const asked = supabase.from('inventory').select('*').eq('id', item.id)
  const { data } = await asked.abortSignal(AbortSignal.timeout(WAIT_MS)).maybeSingle()
  if (!data) return item
  inventory.takeRows([data])
  return data
}
