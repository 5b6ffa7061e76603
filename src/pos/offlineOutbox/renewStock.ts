import { supabase } from '../../foundation/backend/client'
import { readAllRows } from '../../foundation/backend/readAllRows'
import type { InventoryItem } from '../../foundation/backend/schema'
import { isSignedIn } from './sendSale'
import { buildTillSnapshot, loadTillSnapshot, saveTillSnapshot, type TillSnapshot } from './tillSnapshot'

const COLUMNS = 'id,created_at,code,name,barcode,sale_price,qty,tracking,asset_category'

/**
 * Reads what there is and keeps it as the copy to sell from: a device that was killed may have lost its latest one, and what
 * it had sold since. Null where the copy stays: nobody of the company is signed in, or a newer one came. Fails without an
 * answer.
 */
export async function renewStock(snapshot: TillSnapshot): Promise<TillSnapshot | null> {
  const { tenant, user } = snapshot
  const readAt = Date.now()
  if (!(await isSignedIn(tenant))) return null
  const read = () => supabase.from('inventory').select(COLUMNS).eq('tenant_id', tenant)
  const { rows } = await readAllRows<InventoryItem>(read)
  // The cashier's screen has saved a newer one meanwhile, or closed the shift.
  if ((await loadTillSnapshot(tenant))?.savedAt !== snapshot.savedAt) return null
  const { items, skippedSerial, savedAt } = buildTillSnapshot({ tenant, user, items: rows })
  const renewed = { ...snapshot, items, skippedSerial, savedAt }
  return items.length > 0 && (await saveTillSnapshot(renewed, readAt)) ? renewed : null
}
