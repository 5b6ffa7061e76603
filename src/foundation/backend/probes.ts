import type { SupabaseClient } from '@supabase/supabase-js'
import { useEffect } from 'react'
import { useStore } from '../store'
import { supabase } from './client'
import { isNotEnabled } from './notEnabled'
import type { Procedures, TableName, Tables } from './schema'
import { noteMoment } from './tableChanges'
import { type FeatureFlag, type FeatureName, tenantContext } from './tenantContext'

/** Columns to look for, by table. */
type Columns = { [Name in TableName]?: keyof Tables[Name] | (keyof Tables[Name])[] }
type Answer = boolean | null

const has = (columns: Columns) => () => probeColumns(columns)

/** What the database must have for a feature to be on. */
const PROBES: Record<FeatureName, () => Promise<Answer>> = {
  p4c: has({ announcements: 'tenant_id' }),
  p5a: has({ journal_entries: 'tenant_id' }),
  p5b: has({ employees: 'directory_visible' }),
  fx: has({ exchange_rates: 'tenant_id', invoices: 'currency_code' }),
  expx: has({ expenses: ['vat_amount', 'paid'] }),
  req: has({ requests: 'tenant_id', request_approvals: 'tenant_id' }),
  reqf: has({ request_fulfillments: 'tenant_id' }),
  src: has({ rfqs: 'tenant_id' }),
  pol: has({ purchases: 'po_number' }),
  pay: has({ supplier_payments: 'tenant_id', purchases: 'due_date' }),
  ord: has({ sales_deliveries: 'tenant_id' }),
  plan: has({ sales_targets: 'tenant_id', invoices: 'salesperson', customers: 'price_list_id' }),
  vch: has({ cash_vouchers: 'tenant_id' }),
  org: has({ warehouses: 'tenant_id' }),
  trf: has({ inventory_transfers: 'status' }),
  leadCampaigns: has({ crm_leads: 'campaign_id' }),
  templateCentres: has({ recurring_invoices: 'cost_center_id' }),
  prj: has({ project_tasks: 'tenant_id' }),
  numbering: serverNumbersDocuments,
}

const FEATURE_NAMES = Object.keys(PROBES) as FeatureName[]

const ASK_AGAIN_MS = 10_000

type Features = Procedures['database_features']['Returns']
let features: Promise<Features | null> | null = null

/** All that the database has, in one answer. Null where it is too old to tell, or didn't answer. */
function databaseFeatures(): Promise<Features | null> {
  features ??= (async () => {
    const { data, error } = await supabase.rpc('database_features')
    if (data) noteMoment(data.moment)
    else if (!isNotEnabled(error)) features = null
    return data
  })()
  return features
}

/** The columns of a table, where the database tells. */
export async function columnsOf(table: TableName): Promise<string[] | undefined> {
  const known = (await databaseFeatures())?.columns
  return known?.[table]
}

/** Whether the database has these columns; null when it didn't say, because the network failed or the like. */
export async function probeColumns(columns: Record<string, string | string[] | undefined>): Promise<Answer> {
  const known = (await databaseFeatures())?.columns
  const wanted = Object.entries(columns)
  if (known && wanted.every(([table, names = []]) => [names].flat().every(name => known[table]?.includes(name)))) {
    return true
  }
  // What was missing may have been added since.
  const backend: SupabaseClient = supabase
  for (const [table, names] of wanted) {
    const { error } = await backend.from(table).select(String(names)).limit(1)
    if (error) return isNotEnabled(error) ? false : null
  }
  return true
}

async function serverNumbersDocuments(): Promise<Answer> {
  if ((await databaseFeatures())?.numbering) return true
  const { data, error } = await supabase.rpc('document_numbering_enabled')
  return error && !isNotEnabled(error) ? null : data === true
}

function setFlag(name: FeatureName | 'scoped', flag: FeatureFlag): void {
  const changes: Partial<Record<FeatureName | 'scoped', FeatureFlag>> = {}
  changes[name] = flag
  tenantContext.set(changes)
}

/** Asks until there is an answer for the flag, or until the returned function is called. */
function keepAsking(name: FeatureName | 'scoped', ask: () => Promise<Answer>): () => void {
  let timer: ReturnType<typeof setTimeout>
  let wanted = true
  async function attempt() {
    const answer = await ask()
    if (!wanted) return
    if (answer === null) timer = setTimeout(attempt, ASK_AGAIN_MS)
    else setFlag(name, answer)
  }
  attempt()
  return () => {
    wanted = false
    clearTimeout(timer)
  }
}

/** Finds out for the signed-in user which features the database has. Nothing is known while nobody is signed in. */
export function useFeatureProbes(userId: string | null): void {
  const scoped = useStore(tenantContext, context => context.scoped)

  useEffect(() => {
    features = null
    if (userId) return keepAsking('scoped', has({ settings: 'tenant_id' }))
    setFlag('scoped', null)
  }, [userId])

  useEffect(() => {
    if (!userId || scoped !== true) {
      for (const name of FEATURE_NAMES) setFlag(name, null)
      return
    }
    const stops = FEATURE_NAMES.map(name => keepAsking(name, PROBES[name]))
    return () => {
      for (const stop of stops) stop()
    }
  }, [userId, scoped])
}
