import type { SupabaseClient } from '@supabase/supabase-js'
import { supabase } from '../../foundation/backend/client'
import type { EcomMetalPrice, EcomMetalSettings } from '../../foundation/backend/schema'
import { useServerPage } from '../../foundation/backend/serverPages'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { createTableSource } from '../../foundation/backend/tableSource'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { useWorkspace } from '../../foundation/workspace'
import { latestRowsOf } from '../latestRows'
import type { METAL_PURITIES } from '../metalPrices'
import { metalPriceTable } from '../storeTables'

export type Metal = keyof typeof METAL_PURITIES

const settingsTable = createTableSource('ecom_metal_settings')
const readRequests = latestRowsOf('ecom_price_requests')
const readHistory = latestRowsOf('ecom_metal_prices')
const backend: SupabaseClient = supabase

export type MetalSettings = Pick<EcomMetalSettings, 'sar_peg' | 'premium_pct' | 'max_jump_pct' | 'feed_enabled'>

/** What holds as long as a company has set nothing. */
const USUAL: MetalSettings = { sar_peg: 3.75, premium_pct: 0, max_jump_pct: 15, feed_enabled: false }

export const useMetalSettings = (): MetalSettings => useKeptTable(settingsTable).rows.at(0) ?? USUAL

/** Saves what was changed, and nothing else. */
export async function saveMetalSettings(change: Partial<MetalSettings>): Promise<boolean> {
  const { error } = await backend.from('ecom_metal_settings').upsert(change, { onConflict: 'tenant_id' })
  if (error) tellFailure(error)
  else await settingsTable.actions.refresh()
  return !error
}

/** The latest requests for other prices, decided or not. */
export const usePriceRequests = () => useServerPage(readRequests, null, { size: 60 })

export const usePriceHistory = () => useServerPage(readHistory, null, { size: 160 })

export const reloadMetalPrices = (): Promise<void> => metalPriceTable.actions.refresh()

/** Prices follow the settings by themselves, so that accounting has them. */
export const useIsAccounting = (): boolean => useWorkspace().access.approvals.includes('finance')

/** The prices of a metal by purity. */
export const pricesOf = (prices: EcomMetalPrice[], metal: Metal): Record<string, number> =>
  Object.fromEntries(prices.filter(price => price.metal === metal).map(one => [one.purity, one.price_per_gram]))
