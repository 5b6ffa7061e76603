import type { EcomListing } from '../foundation/backend/schema'
import { num } from '../foundation/text/numbers'
import type { PricedListing } from './listingPrice'
import { METAL_PURITIES } from './metalPrices'

type Entry = number | string

/** What somebody enters of a listing. Figures of the ways of pricing that aren't chosen stay until it is saved. */
export interface ListingForm
  extends Pick<
    EcomListing,
    'store_id' | 'inventory_id' | 'published' | 'pricing_mode' | 'adjust_kind' | 'making_kind'
  > {
  id?: string
  title: string
  image_url: string
  metal: 'gold' | 'silver'
  fixed_price: Entry
  adjust_value: Entry
  purity: Entry
  weight_g: Entry
  making_value: Entry
  stone_value: Entry
  qty_cap: Entry
}

export const newListingForm = (storeId: string): ListingForm => ({
  store_id: storeId,
  inventory_id: '',
  title: '',
  published: false,
  image_url: '',
  qty_cap: '',
  pricing_mode: 'fixed',
  fixed_price: '',
  adjust_kind: 'percent',
  adjust_value: 0,
  metal: 'gold',
  purity: '',
  weight_g: '',
  making_kind: 'none',
  making_value: 0,
  stone_value: 0,
})

export const listingFormOf = (listing: EcomListing): ListingForm => ({
  id: listing.id,
  store_id: listing.store_id,
  inventory_id: listing.inventory_id,
  published: listing.published,
  pricing_mode: listing.pricing_mode,
  adjust_kind: listing.adjust_kind,
  making_kind: listing.making_kind,
  adjust_value: listing.adjust_value,
  making_value: listing.making_value,
  stone_value: listing.stone_value,
  title: listing.title ?? '',
  image_url: listing.image_url ?? '',
  metal: listing.metal ?? 'gold',
  fixed_price: listing.fixed_price ?? '',
  purity: listing.purity ?? '',
  weight_g: listing.weight_mg ? listing.weight_mg / 1000 : '',
  qty_cap: listing.qty_cap ?? '',
})

export type ListingRow = PricedListing &
  Pick<EcomListing, 'store_id' | 'inventory_id' | 'title' | 'published' | 'qty_cap' | 'image_url' | 'updated_at'>

/** The row of a form, with the figures of its own way of pricing alone. */
export function listingRowFromForm(form: ListingForm, now = new Date()): ListingRow {
  const { pricing_mode } = form
  const isMarkup = pricing_mode === 'markup'
  const isMetal = pricing_mode === 'metal'
  return {
    store_id: form.store_id,
    inventory_id: form.inventory_id,
    pricing_mode,
    published: form.published,
    title: form.title || null,
    image_url: form.image_url || null,
    updated_at: now.toISOString(),
    fixed_price: pricing_mode === 'fixed' && form.fixed_price !== '' ? Number(form.fixed_price) : null,
    adjust_kind: isMarkup ? form.adjust_kind : 'none',
    adjust_value: isMarkup ? num(form.adjust_value) : 0,
    metal: isMetal ? form.metal : null,
    purity: (isMetal && Number(form.purity)) || null,
    weight_mg: isMetal && form.weight_g !== '' ? Math.round(Number(form.weight_g) * 1000) : null,
    making_kind: isMetal ? form.making_kind : 'none',
    making_value: isMetal ? num(form.making_value) : 0,
    stone_value: isMetal ? num(form.stone_value) : 0,
    qty_cap: form.qty_cap === '' ? null : Number(form.qty_cap),
  }
}

export type ListingError =
  'product' | 'image' | 'metal' | 'karat' | 'weight' | 'making_value' | 'stone_value' | 'adjust' | 'price'

/** Why a row can't be saved, or null. */
export function validateListing(row: ListingRow): ListingError | null {
  const { image_url, metal, purity, fixed_price } = row
  if (!row.store_id || !row.inventory_id) return 'product'
  if (image_url && !(/^https:\/\/\S+$/i.test(image_url) && image_url.length <= 500)) return 'image'
  if (row.pricing_mode === 'metal') {
    if (!metal || !Object.hasOwn(METAL_PURITIES, metal)) return 'metal'
    const purities: readonly number[] = METAL_PURITIES[metal]
    if (!purity || !purities.includes(purity)) return 'karat'
    if (!(num(row.weight_mg) > 0)) return 'weight'
    if (row.making_value < 0) return 'making_value'
    return row.stone_value < 0 ? 'stone_value' : null
  }
  if (row.pricing_mode === 'markup') {
    const isKnown = ['none', 'percent', 'amount'].includes(row.adjust_kind)
    return isKnown && Number.isFinite(row.adjust_value) ? null : 'adjust'
  }
  return fixed_price === null || fixed_price >= 0 ? null : 'price'
}
