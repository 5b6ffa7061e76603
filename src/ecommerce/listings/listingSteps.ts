import { supabase } from '../../foundation/backend/client'
import type { EcomListing } from '../../foundation/backend/schema'
import { pagesOf } from '../../foundation/backend/serverPages'
import { tellFailure } from '../../foundation/forms/saveMessages'
import type { ListQuestion } from '../../foundation/lists/useRegisterPages'
import type { ListingRow } from '../listingForm'

export const listingPages = (store: string) =>
  pagesOf<'ecom_listings_page', ListQuestion>('ecom_listings_page', question => ({ ...question, p_store: store }))

/** Items that a store doesn't offer yet. */
export async function findUnlisted(store: string, text: string) {
  const { data, error } = await supabase.rpc('ecom_unlisted_items', { p_store: store, p_text: text })
  if (error) tellFailure(error)
  return data ?? []
}

const toldOf = ({ error }: { error: unknown }): boolean => {
  if (error) tellFailure(error)
  return !error
}

export const addListing = async (row: ListingRow) => toldOf(await supabase.from('ecom_listings').insert(row))

export const changeListing = async (id: string, change: Partial<ListingRow>) =>
  toldOf(await supabase.from('ecom_listings').update(change).eq('id', id))

export const publish = ({ id, published }: EcomListing) =>
  changeListing(id, { published: !published, updated_at: new Date().toISOString() })
