import { createStore } from '../store'
import type { CostCentre } from './schema'

/** Null until the database was asked, then whether it has what the feature needs. */
export type FeatureFlag = boolean | null

export interface TenantContext {
  /** The company whose rows are read and written. */
  id: string | null
  /** The company of the signed-in staff login, and the login that it was read for. */
  staffCompany: string | null
  staffUid: string | null
  /** The database keeps companies apart; nothing is read or written before that is known. */
  scoped: FeatureFlag
  /** Announcements and the hub. */
  p4c: FeatureFlag
  /** The journal. */
  p5a: FeatureFlag
  /** The staff directory. */
  p5b: FeatureFlag
  /** Foreign currencies. */
  fx: FeatureFlag
  /** The request workflow, and the fulfilment of requests. */
  req: FeatureFlag
  reqf: FeatureFlag
  /** Requisitions and quotations of suppliers. */
  src: FeatureFlag
  /** Purchase bills know their order. */
  pol: FeatureFlag
  /** Payments to suppliers. */
  pay: FeatureFlag
  /** Sales orders and deliveries. */
  ord: FeatureFlag
  /** Sales targets, salespeople and price lists. */
  plan: FeatureFlag
  /** Branches and warehouses. */
  org: FeatureFlag
  /** Projects. */
  prj: FeatureFlag
  /** Cash vouchers. */
  vch: FeatureFlag
  /** Expenses with VAT that are paid later. */
  expx: FeatureFlag
  /** The server numbers documents. */
  numbering: FeatureFlag
  /** Whether a table that not every installation has is there. */
  opt: Record<string, boolean>
}

export type FeatureName = Exclude<keyof TenantContext, 'id' | 'staffCompany' | 'staffUid' | 'scoped' | 'opt'>

export const tenantContext = createStore<TenantContext>({
  id: null,
  staffCompany: null,
  staffUid: null,
  scoped: null,
  p4c: null,
  p5a: null,
  p5b: null,
  fx: null,
  req: null,
  reqf: null,
  src: null,
  pol: null,
  pay: null,
  ord: null,
  plan: null,
  org: null,
  prj: null,
  vch: null,
  expx: null,
  numbering: null,
  opt: {},
})

/** The cost centres that forms offer and lists name. */
export const costCentreCache = createStore<{ rows: CostCentre[] }>({ rows: [] })

/** A feature whose tables must be there before they are read; "t:" and a table's name for an optional table. */
export type Phase =
  '4c' | '5a' | 'fx' | 'req' | 'reqf' | 'src' | 'pay' | 'ord' | 'plan' | 'org' | 'prj' | 'vch' | `t:${string}`

function hasPhase(context: TenantContext, phase: Phase): boolean {
  switch (phase) {
    case '4c':
      return context.p4c === true
    case '5a':
      return context.p5a === true
    case 'fx':
    case 'req':
    case 'reqf':
    case 'src':
    case 'pay':
    case 'ord':
    case 'plan':
    case 'org':
    case 'prj':
    case 'vch':
      return context[phase] === true
    default:
      return context.opt[phase.slice('t:'.length)] === true
  }
}

/** The company whose rows may be read and written now; null while that, or the feature's tables, is unknown. */
export function readyTenant(phase?: Phase): string | null {
  const context = tenantContext.get()
  return context.scoped === true && (!phase || hasPhase(context, phase)) ? context.id : null
}
