import { useMemo } from 'react'
import { supabase } from '../foundation/backend/client'
import { readAllRows } from '../foundation/backend/readAllRows'
import type { InventoryItem } from '../foundation/backend/schema'
import { useSharedTable } from '../foundation/backend/sharedTables'
import { readyTenant, tenantContext } from '../foundation/backend/tenantContext'
import { useHasMany } from '../foundation/backend/useHasMany'
import { lastTyped } from '../foundation/forms/lastTyped'
import { tellFailure } from '../foundation/forms/saveMessages'
import { comparableCode } from '../foundation/reference/recordCodes'
import { useStore } from '../foundation/store'
import { type ItemFinder, type Items, suggested } from './itemSearch'

/** So many are read at once, and found without asking again. */
const FEW_ITEMS = 1000

/** The items that lines of a document are chosen from: all where they are few, else those that the server finds. */
export function useItems(enabled = true): Items {
  const company = useStore(tenantContext, () => readyTenant())
  const many = useHasMany('inventory', FEW_ITEMS + 1)
  const { rows } = useSharedTable('inventory', enabled && many === false)
  // What was found in one company is nothing in another.
  const finder = useMemo(() => (many && company ? itemsOnServer() : null), [many, company])
  return finder ?? rows
}

/** All items, for what takes every one of them. */
export async function everyItem(): Promise<InventoryItem[]> {
  const company = readyTenant()
  if (!company) return []
  const items = () => supabase.from('inventory').select().eq('tenant_id', company)
  return (await readAllRows<InventoryItem>(items)).rows
}

type Answer = PromiseLike<{ data: InventoryItem[] | null; error: unknown }>

/** Finds items by asking for them, and knows those that were found. */
export function itemsOnServer(): ItemFinder {
  const byKey = new Map<string, InventoryItem>()
  const byBarcode = new Map<string, InventoryItem>()

  async function read(answer: Answer): Promise<InventoryItem[]> {
    const { data, error } = await answer
    if (error) tellFailure(error)
    for (const item of data ?? []) {
      byKey.set(comparableCode(item.id), item)
      if (item.code?.trim()) byKey.set(comparableCode(item.code), item)
      if (item.barcode?.trim()) byBarcode.set(item.barcode.trim(), item)
    }
    return data ?? []
  }

  const search = lastTyped(text => read(supabase.rpc('find_items', { p_text: text })))
  return {
    byCode: text => (text.trim() ? byKey.get(comparableCode(text)) : undefined),
    byBarcode: text => byBarcode.get(text.trim()),
    suggest: async text => (await search(text)).map(suggested),
    async learn(codes) {
      await read(supabase.rpc('items_coded', { p_codes: codes }))
    },
  }
}
