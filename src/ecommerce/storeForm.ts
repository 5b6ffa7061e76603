import type { EcomStore, EcomStoreKey } from '../foundation/backend/schema'

/** What somebody enters of a store. */
export type StoreForm = Pick<
  EcomStore,
  'name' | 'slug' | 'kind' | 'env' | 'currency' | 'status' | 'prices_include_vat'
> & { [Field in 'domain' | 'branch_id' | 'warehouse_id' | 'notes']: string }

export const newStoreForm = (): StoreForm => ({
  name: '',
  slug: '',
  domain: '',
  kind: 'general',
  env: 'test',
  currency: 'SAR',
  status: 'active',
  prices_include_vat: true,
  branch_id: '',
  warehouse_id: '',
  notes: '',
})

export const storeFormOf = ({ domain, branch_id, warehouse_id, notes, ...store }: EcomStore): StoreForm => ({
  name: store.name,
  slug: store.slug,
  kind: store.kind,
  env: store.env,
  currency: store.currency,
  status: store.status,
  prices_include_vat: store.prices_include_vat,
  domain: domain ?? '',
  branch_id: branch_id ?? '',
  warehouse_id: warehouse_id ?? '',
  notes: notes ?? '',
})

export type StoreRow = Omit<StoreForm, 'domain' | 'branch_id' | 'warehouse_id' | 'notes'> &
  Pick<EcomStore, 'domain' | 'branch_id' | 'warehouse_id' | 'notes'>

export const storeRowFromForm = ({ domain, branch_id, warehouse_id, notes, ...form }: StoreForm): StoreRow => ({
  ...form,
  domain: domain.trim() || null,
  branch_id: branch_id || null,
  warehouse_id: warehouse_id || null,
  notes: notes || null,
})

export type StoreError = 'name' | 'slug' | 'slug_taken' | 'domain' | 'currency' | 'kind'

type CheckedStore = { id?: string; kind?: string | null } & Pick<StoreRow, 'name' | 'slug' | 'domain' | 'currency'>

/** Why a store can't be saved beside the company's others, or null. */
export function validateStore(store: CheckedStore, stores: readonly Pick<EcomStore, 'id' | 'slug'>[]) {
  const { id, name, slug, domain, currency, kind } = store
  const checks: [StoreError, boolean][] = [
    ['name', name.trim() !== ''],
    ['slug', /^[a-z0-9][a-z0-9-]{1,39}$/.test(slug)],
    ['slug_taken', !stores.some(other => other.slug === slug && other.id !== id)],
    ['domain', !domain || /^[A-Za-z0-9.-]{3,120}$/.test(domain)],
    ['currency', /^[A-Z]{3}$/.test(currency)],
    ['kind', ['general', 'jewelry'].includes(kind || 'general')],
  ]
  return checks.find(([, fine]) => !fine)?.[0] ?? null
}

/** One that was revoked or ran out opens nothing any more. */
export const keyUsable = ({ active, expires_at }: Pick<EcomStoreKey, 'active' | 'expires_at'>, now = new Date()) =>
  active && (!expires_at || new Date(expires_at) > now)
