import { supabase } from '../../foundation/backend/client'
import type { EcomSyncLogEntry } from '../../foundation/backend/schema'
import { useServerPage } from '../../foundation/backend/serverPages'
import { readyTenant } from '../../foundation/backend/tenantContext'

/** Stores that call all day leave thousands, of which the latest tell whether they are heard. */
const LATEST = 300

async function readLog(_: null, limit: number) {
  const entries = supabase
    .from('ecom_sync_log')
    .select('*')
    .eq('tenant_id', readyTenant() ?? '')
  const { data, error } = await entries.order('created_at', { ascending: false }).order('id').limit(limit)
  if (error) throw error
  const rows: EcomSyncLogEntry[] = data
  return { rows, count: rows.length, summary: null }
}

/** The latest calls of the company's stores. */
export const useSyncLog = () => useServerPage(readLog, null, { size: LATEST })
