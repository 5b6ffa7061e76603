import type { EcomStoreKey } from '../../foundation/backend/schema'
import { createTableSource } from '../../foundation/backend/tableSource'
import { callEcomRpc } from '../callEcomRpc'

export const keyTable = createTableSource('ecom_store_keys')

/** What every key begins with. */
export const KEY_PREFIX = 'navo_shop_'

export const SCOPES = ['catalog:read', 'orders:write'] as const

interface NewKey {
  /** It stays from one attempt to the next, so that one key is made. */
  id: string
  store: string
  name: string
  scopes: string[]
  days?: number | null
}

/** Makes a key and gives it as it is shown this once; null when it was refused, which the user was told. */
export async function createKey({ id, store, name, scopes, days = null }: NewKey): Promise<string | null> {
  const key = { p_id: id, p_store: store, p_name: name, p_scopes: scopes, p_days: days }
  const made = await callEcomRpc('ecom_create_key', key)
  if (made) void keyTable.actions.refresh()
  return made?.key ?? null
}

export const revokeKey = ({ id }: EcomStoreKey): Promise<unknown> => keyTable.actions.updateRow(id, { active: false })
