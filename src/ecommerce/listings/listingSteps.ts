import { supabase } from '../../foundation/backend/client'
import type { EcomListing } from '../../foundation/backend/schema'
import { pagesOf } from '../../foundation/backend/serverPages'
import { createTableSource } from '../../foundation/backend/tableSource'
import { tellFailure } from '../../foundation/forms/saveMessages'
import type { ListQuestion } from '../../foundation/lists/pages/useRegisterPages'

export const listingPages = (store: string) =>
  pagesOf<'ecom_listings_page', ListQuestion>('ecom_listings_page', question => ({ ...question, p_store: store }))

/** Items that a store doesn't offer yet. */
export async function findUnlisted(store: string, text: string) {
  const { data, error } = await supabase.rpc('ecom_unlisted_items', { p_store: store, p_text: text })
  if (error) tellFailure(error)
  return data ?? []
}

/** Whether there are items for what is typed, offered or not. */
export async function isItem(p_text: string): Promise<boolean> {
  const { data } = await supabase.rpc('find_items', { p_text, p_limit: 1 })
  return (data ?? []).length > 0
}

/** Writes what a store offers. It is read in pages. */
export const { insertRow: addListing, updateRow: changeListing } = createTableSource('ecom_listings').actions

export const publish = ({ id, published }: EcomListing) =>
  changeListing(id, { published: !published, updated_at: new Date().toISOString() })
