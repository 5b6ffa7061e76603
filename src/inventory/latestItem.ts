import { supabase } from '../foundation/backend/client'
import type { InventoryItem } from '../foundation/backend/schema'
import type { TableActions } from '../foundation/backend/tableSource'

const WAIT_MS = 1000

/**
 * An item as it is stored by now: tills sell while this page is open, and a count is corrected against what the user
 * sees. Without a quick answer it is the item as known here; nothing for one that somebody deleted, which leaves the list.
 */
export async function latestItem(
  item: InventoryItem,
  inventory: Pick<TableActions<'inventory'>, 'takeRows' | 'setRows'>,
): Promise<InventoryItem | null> {
  const asked = supabase.from('inventory').select('*').eq('id', item.id)
  const { data, error } = await asked.abortSignal(AbortSignal.timeout(WAIT_MS)).maybeSingle()
  if (error) return item
  if (data) inventory.takeRows([data])
  else inventory.setRows(rows => rows.filter(({ id }) => id !== item.id))
  return data
}
