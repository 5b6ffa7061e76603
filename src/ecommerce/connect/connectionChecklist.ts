/*
 * Works out which of eight connection steps a store has completed, from rows that the caller has
 * already loaded. Keys, listings and log entries may belong to several stores, since they are
 * matched against the store's id here. Nothing is stored: a step loses its tick again when the
 * rows behind it change.
 */
import type { EcomListing, EcomStore, EcomStoreKey, EcomSyncLogEntry } from '../../foundation/backend/schema'
import { keyUsable } from '../storeForm'

export type ChecklistKey = 'store' | 'key' | 'products' | 'ping' | 'order' | 'payment' | 'tracking' | 'live'

/** The tab where a step is done. */
export const CHECKLIST_STEP_TABS: { [Key in ChecklistKey]?: string } = {
  store: 'stores',
  key: 'stores',
  products: 'listings',
  tracking: 'marketing',
  live: 'stores',
}

export type CheckedStore = Pick<EcomStore, 'id' | 'status' | 'track_enabled' | 'env'>
export type CheckedKey = Pick<EcomStoreKey, 'store_id' | 'active' | 'expires_at' | 'last_used_at'>

/** How far the connection of a store is, as its calls and settings show it. */
export function connectionChecklist(
  store: CheckedStore,
  keys: readonly CheckedKey[],
  listings: readonly Pick<EcomListing, 'store_id' | 'published'>[],
  log: readonly Pick<EcomSyncLogEntry, 'store_id' | 'action' | 'outcome'>[],
  now = new Date(),
) {
  // 'key' and 'ping' both rest on this list, so when the last usable key expires, both ticks go,
  // even if it was used before.
  const usable = keys.filter(key => key.store_id === store.id && keyUsable(key, now))
  // One matching log entry is enough. A 'duplicate' counts for orders, as the order reached the
  // system either way, but not for payments.
  const came = (action: string, ...outcomes: EcomSyncLogEntry['outcome'][]) =>
    log.some(call => call.store_id === store.id && call.action === action && outcomes.includes(call.outcome))
  // Record makes a missing step a type error. The order of these properties is the order of the
  // steps, because Object.keys keeps it.
  const done: Record<ChecklistKey, boolean> = {
    store: store.status === 'active',
    key: usable.length > 0,
    products: listings.some(listing => listing.store_id === store.id && listing.published),
    ping: usable.some(key => key.last_used_at),
    order: came('order', 'ok', 'duplicate'),
    payment: came('order_status', 'ok'),
    tracking: store.track_enabled,
    live: store.env === 'live',
  }
  const steps = (Object.keys(done) as ChecklistKey[]).map(key => ({ key, done: done[key] }))
  // With five steps ticked this gives done 5 and total 8.
  return { steps, done: steps.filter(step => step.done).length, total: steps.length }
}
