import type { SupabaseClient } from '@supabase/supabase-js'
import { useEffect, useState } from 'react'
import { useStore } from '../store'
import { supabase } from './client'
import type { RecordTable } from './tableSource'
import { readyTenant, tenantContext } from './tenantContext'

/**
 * Whether the company has at least so many rows of a table, which is then read in pages and never whole. Null until that
 * is known, or while nobody wants to know.
 */
export function useHasMany(table: RecordTable, rows: number, wanted = true): boolean | null {
  const company = useStore(tenantContext, () => readyTenant())
  const [known, setKnown] = useState<{ company: string; many: boolean }>()
  useEffect(() => {
    if (!company || !wanted) return
    let latest = true
    const backend: SupabaseClient = supabase
    const newest = backend.from(table).select('id').eq('tenant_id', company).order('created_at', { ascending: false })
    newest.range(rows - 1, rows - 1).then(({ data }) => {
      if (latest) setKnown({ company, many: Boolean(data?.length) })
    })
    return () => {
      latest = false
    }
  }, [company, table, rows, wanted])
  return known && known.company === company ? known.many : null
}
