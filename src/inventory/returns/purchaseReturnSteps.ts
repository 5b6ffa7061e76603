import { supabase } from '../../foundation/backend/client'
import type { PurchaseReturn } from '../../foundation/backend/schema'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { stockRefusal } from '../stockOperations'

/** Stores a draft, new or changed, with its number and what it comes to. */
export async function savePurchaseReturn(draft: Record<string, unknown>): Promise<PurchaseReturn> {
  const { data, error } = await supabase.rpc('save_purchase_return', { p_return: draft })
  if (error) throw stockRefusal(error)
  return data
}

/** Takes the goods out of the stock, once. Fails with the reason when nothing was done. */
export async function completePurchaseReturn({ id }: PurchaseReturn): Promise<PurchaseReturn> {
  const { data, error } = await supabase.rpc('complete_purchase_return', { p_id: id })
  if (error) throw error
  sharedTables.inventory.actions.takeRows(data.items)
  return data.returned
}
