import { supabase } from '../../foundation/backend/client'
import type { MarketRate, MarketStatus } from './marketRates'

/** What the world's prices are, and how their providers did. They are the same for all companies. */
export async function readMarket() {
  const [rates, status] = await Promise.all([
    supabase.from('ecom_market_latest').select('*').order('symbol').throwOnError(),
    supabase.from('ecom_market_status').select('*').throwOnError(),
  ])
  const rows: MarketRate[] = rates.data
  const summary: MarketStatus[] = status.data
  return { rows, count: rows.length, summary }
}
