import { supabase } from '../../foundation/backend/client'
import { readAllRows } from '../../foundation/backend/readAllRows'
import { withLatestRows } from '../../foundation/backend/rowChanges'
import type { InventoryItem } from '../../foundation/backend/schema'
import { tableChanges } from '../../foundation/backend/tableChanges'
import { hasBooked, hasSoldSince } from './outbox'
import { isSignedIn } from './sendSale'
import { buildTillSnapshot, loadTillSnapshot, saveTillSnapshot, type TillSnapshot } from './tillSnapshot'

const COLUMNS = 'id,created_at,code,name,barcode,sale_price,qty,tracking,asset_category'

const noItems: InventoryItem[] = []
/** What this page read last: its items, the moment of the database that they show, and the copy that holds them. */
let last = { tenant: '', rows: noItems, moment: null as string | null, copy: '' }

/** Reads all items, and from then on only what changed. */
async function readItems(tenant: string): Promise<void> {
  const held = last.tenant === tenant ? last : { rows: noItems, moment: null, copy: '' }
  const changes = await tableChanges({ table: 'inventory', tenant, since: held.moment })
  let rows = withLatestRows(held.rows, (changes?.rows ?? []) as InventoryItem[])
  if (!held.moment || !changes?.rows || rows.length !== changes.count) {
    const read = () => supabase.from('inventory').select(COLUMNS).eq('tenant_id', tenant)
    rows = (await readAllRows<InventoryItem>(read)).rows
  }
  last = { tenant, rows, moment: changes?.moment ?? null, copy: rows === held.rows ? held.copy : '' }
}

/**
 * Reads what there is and keeps it as the copy to sell from: a device that was killed may have lost its latest one, and what
 * it had sold since. Null where the copy stays: nothing changed, nobody of the company is signed in, a newer one came, or
 * something was sold meanwhile. Fails without an answer.
 */
export async function renewStock(snapshot: TillSnapshot): Promise<TillSnapshot | null> {
  const { tenant, user } = snapshot
  const readAt = Date.now()
  if (!(await isSignedIn(tenant))) return null
  await readItems(tenant)
  // What was sold and came back leaves the items as they were, but would come off them for good.
  const isSame = last.copy === snapshot.savedAt && !hasBooked(tenant)
  if (isSame || hasSoldSince(tenant, readAt)) return null
  // The cashier's screen has saved a newer one meanwhile, or closed the shift.
  if ((await loadTillSnapshot(tenant))?.savedAt !== snapshot.savedAt) return null
  const { items, skippedSerial, savedAt } = buildTillSnapshot({ tenant, user, items: last.rows })
  const renewed = { ...snapshot, items, skippedSerial, savedAt }
  if (items.length === 0 || !(await saveTillSnapshot(renewed, readAt))) return null
  last.copy = savedAt
  return renewed
}
