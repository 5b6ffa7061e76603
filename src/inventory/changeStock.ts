import { supabase } from '../foundation/backend/client'
import type { Procedures } from '../foundation/backend/schema'
import type { TableActions } from '../foundation/backend/tableSource'
import { failureReason } from '../foundation/forms/saveMessages'
import { showToast } from '../foundation/kit/notices/toasts'
import { storedLang } from '../foundation/text/language'
import { inventoryText } from './texts'

type StockChanges = Procedures['inventory_apply']['Args']['p_changes']

/**
 * Adds differences to the stock as the server holds it by then, whoever else sells meanwhile, and shows what came of
 * it. Sent again under the same id, it counts once. False when nothing was changed, which the user was told.
 */
export async function changeStock(
  id: string,
  changes: StockChanges,
  inventory: Pick<TableActions<'inventory'>, 'takeRows'>,
): Promise<boolean> {
  const { data, error } = await supabase.rpc('inventory_apply', { p_changes: changes, p_id: id })
  if (error) {
    showToast(`⚠️ ${inventoryText(storedLang(), 'stock_not_updated')}: ${failureReason(error)}`)
    return false
  }
  inventory.takeRows(data)
  return true
}
