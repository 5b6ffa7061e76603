import { createStore } from '../store'
import type { CostCentre } from './schema'

/** Null until the database was asked, then whether it has what the feature needs. */
export type FeatureFlag = boolean | null

/** What not every installation's database has; `probes.ts` says how to find out. */
const FEATURES = {
  /** Announcements and the hub. */
  p4c: null,
  /** The journal. */
  p5a: null,
  /** The staff directory. */
  p5b: null,
  /** Foreign currencies. */
  fx: null,
  /** The request workflow, and the fulfilment of requests. */
  req: null,
  reqf: null,
  /** Requisitions and quotations of suppliers. */
  src: null,
  /** Purchase bills know their order. */
  pol: null,
  /** Payments to suppliers. */
  pay: null,
  /** Sales orders and deliveries. */
  ord: null,
  /** Sales targets, salespeople and price lists. */
  plan: null,
  /** Branches and warehouses. */
  org: null,
  /** Another branch confirms what was sent to it. */
  trf: null,
  /** Leads name the campaign that brought them. */
  leadCampaigns: null,
  /** Templates of invoices name their cost centre. */
  templateCentres: null,
  /** Projects. */
  prj: null,
  /** Cash vouchers. */
  vch: null,
  /** Expenses with VAT that are paid later. */
  expx: null,
  /** The server numbers documents. */
  numbering: null,
}

export type FeatureName = keyof typeof FEATURES

export interface TenantContext extends Record<FeatureName, FeatureFlag> {
  /** The company whose rows are read and written. */
  id: string | null
  /** The company of the signed-in staff login, and the login that it was read for. */
  staffCompany: string | null
  staffUid: string | null
  /** The database keeps companies apart; nothing is read or written before that is known. */
  scoped: FeatureFlag
  /** Whether a table that not every installation has is there. */
  opt: Record<string, boolean>
}

export const tenantContext = createStore<TenantContext>({
  id: null,
  staffCompany: null,
  staffUid: null,
  scoped: null,
  ...FEATURES,
  opt: {},
})

/** The cost centres that forms offer and lists name. */
export const costCentreCache = createStore<{
  rows: CostCentre[]
  /** That of the one branch for which the user works; empty for whoever works for several. */
  own: string
}>({ rows: [], own: '' })

/** A feature whose tables must be there before they are read; "t:" and a table's name for an optional table. */
export type Phase = '4c' | '5a' | Exclude<FeatureName, 'p4c' | 'p5a' | 'p5b'> | `t:${string}`

const isTable = (phase: Phase): phase is `t:${string}` => phase.startsWith('t:')

function hasPhase(context: TenantContext, phase: Phase): boolean {
  if (isTable(phase)) return context.opt[phase.slice('t:'.length)] === true
  return context[phase === '4c' || phase === '5a' ? (`p${phase}` as const) : phase] === true
}

/** Where this tab keeps the id of the employee who unlocked a sign-in that several people share. */
export const ACTIVE_STAFF_KEY = 'erp_active_staff_id'

/** The company whose rows may be read and written now; null while that, or the feature's tables, is unknown. */
export function readyTenant(phase?: Phase): string | null {
  const context = tenantContext.get()
  return context.scoped === true && (!phase || hasPhase(context, phase)) ? context.id : null
}
