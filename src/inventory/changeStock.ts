import { supabase } from '../foundation/backend/client'
import type { InventoryItem, Procedures } from '../foundation/backend/schema'
import type { TableActions } from '../foundation/backend/tableSource'
import { saveErrorText } from '../foundation/kit/saveMessages'
import { showToast } from '../foundation/kit/toasts'

type StockChanges = NonNullable<Procedures['inventory_apply']['Args']['p_changes']>

/**
 * Adds differences to the stock as the server holds it by then, whoever else sells meanwhile, and shows what came of
 * it. Gives the changed items, or null when nothing was changed, which the user is told.
 */
export async function changeStock(
  changes: StockChanges,
  { setRows }: Pick<TableActions<'inventory'>, 'setRows'>,
): Promise<InventoryItem[] | null> {
  const { data, error } = await supabase.rpc('inventory_apply', { p_changes: changes })
  if (error) {
    showToast(`⚠️ لم يُحدّث المخزون: ${saveErrorText(error.message)}`)
    return null
  }
  const changed = new Map(data.map(item => [item.id, item]))
  setRows(rows => rows.map(row => changed.get(row.id) ?? row))
  return data
}
