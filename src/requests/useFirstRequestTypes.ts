import { useEffect, useRef } from 'react'
import { supabase } from '../foundation/backend/client'
import { useSharedTable } from '../foundation/backend/sharedTables'
import { tenantContext } from '../foundation/backend/tenantContext'
import { useStore } from '../foundation/store'

/** Gives a company that has no kinds of request its first ones, as soon as an administrator comes. */
export function useFirstRequestTypes(isAdmin: boolean): void {
  const company = useStore(tenantContext, context => (context.req === true ? context.id : null))
  const { rows, loading, connected, refresh } = useSharedTable('request_types', isAdmin)
  const tried = useRef<string>(null)
  const lacking = isAdmin && connected && !loading && rows.length === 0
  useEffect(() => {
    if (!lacking || !company || tried.current === company) return
    tried.current = company
    supabase.rpc('ensure_default_request_types').then(({ error }) => {
      if (!error) refresh()
    })
  }, [lacking, company, refresh])
}
