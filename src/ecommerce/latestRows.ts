import type { SupabaseClient } from '@supabase/supabase-js'
import { supabase } from '../foundation/backend/client'
import type { Tables } from '../foundation/backend/schema'
import type { RecordTable } from '../foundation/backend/tableSource'
import { readyTenant } from '../foundation/backend/tenantContext'

const backend: SupabaseClient = supabase

/** Reads the latest rows of a table that grows without end, for `useServerPage`. */
export const latestRowsOf =
  <Name extends RecordTable>(table: Name) =>
  async (_: null, limit: number) => {
    const own = backend
      .from(table)
      .select('*')
      .eq('tenant_id', readyTenant() ?? '')
    const { data } = await own.order('created_at', { ascending: false }).order('id').limit(limit).throwOnError()
    const rows: Tables[Name][] = data
    return { rows, count: rows.length, summary: null }
  }
