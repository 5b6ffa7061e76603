import { supabase } from '../../foundation/backend/client'
import { readServerPages, type ServerPage, useServerPage } from '../../foundation/backend/serverPages'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useStore } from '../../foundation/store'
import { MatchPanel } from './MatchPanel'
import { type MatchResult, matchPurchaseOrder } from './purchaseMatch'

const PAGE_SIZE = 50
const ALL_ORDERS = {}

async function readPage(_: object, p_limit: number, p_offset: number): Promise<ServerPage<MatchResult, null>> {
  const { data, error } = await supabase.rpc('billed_orders', { p_limit, p_offset })
  if (error) throw error
  return { count: data.count, rows: data.rows.map(order => matchPurchaseOrder(order)), summary: null }
}

export function MatchMount() {
  const linkReady = useStore(tenantContext, ({ pol }) => pol !== false)
  const matches = useServerPage(readPage, ALL_ORDERS, { size: PAGE_SIZE })
  return (
    <MatchPanel
      matches={matches}
      pageSize={PAGE_SIZE}
      readAll={() => readServerPages(readPage, ALL_ORDERS)}
      linkReady={linkReady}
    />
  )
}
