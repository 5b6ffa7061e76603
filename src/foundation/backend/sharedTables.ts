import { useEffect } from 'react'
import { branchScope } from '../access/scopes'
import { useStore } from '../store'
import type { CompanySettings } from './schema'
import { createTableSource, type RecordTable, type TableSourceHandle } from './tableSource'
import { costCentreCache } from './tenantContext'
import { shownNow, useFresh } from './useFresh'
import { type TableSource, useTable } from './useTenantTable'

/**
 * The tables that several screens share; newest first where nothing else is said.
 * None is read before a screen asks for it, and each is read once for all of them.
 */
export const sharedTables = {
  invoices: createTableSource('invoices'),
  supplier_evaluations: createTableSource('supplier_evaluations', { requirePhase: '5a' }),
  customer_activities: createTableSource('customer_activities', { requirePhase: '5a' }),
  exchange_rates: createTableSource('exchange_rates', { requirePhase: 'fx', orderBy: 'rate_date' }),
  announcements: createTableSource('announcements', { requirePhase: '4c' }),
  milestones: createTableSource('milestones', { requirePhase: '4c' }),
  hiring_requests: createTableSource('hiring_requests', { requirePhase: '4c', without: ['jd_pdf'] }),
  job_applications: createTableSource('job_applications', { requirePhase: '4c' }),
  meetings: createTableSource('meetings', { requirePhase: '4c' }),
  cost_centers: createTableSource('cost_centers', { ascending: true }),
  fixed_assets: createTableSource('fixed_assets'),
  petty_cash_custodies: createTableSource('petty_cash_custodies'),
  petty_cash_claims: createTableSource('petty_cash_claims'),
  crm_deals: createTableSource('crm_deals'),
  bank_accounts: createTableSource('bank_accounts'),
  expenses: createTableSource('expenses'),
  cashbox: createTableSource('cashbox'),
  inventory: createTableSource('inventory'),
  customers: createTableSource('customers'),
  suppliers: createTableSource('suppliers'),
  employees: createTableSource('employees', { without: ['photo'] }),
  settings: createTableSource('settings'),
  hr_requests: createTableSource('hr_requests'),
  invoice_notes: createTableSource('invoice_notes'),
  branches: createTableSource('branches', { requirePhase: 'org', ascending: true }),
  warehouses: createTableSource('warehouses', { requirePhase: 'org', ascending: true }),
  period_locks: createTableSource('period_locks'),
  supplier_payments: createTableSource('supplier_payments', { requirePhase: 'pay' }),
  purchase_requisitions: createTableSource('purchase_requisitions', { requirePhase: 'src' }),
  rfqs: createTableSource('rfqs', { requirePhase: 'src' }),
  rfq_quotes: createTableSource('rfq_quotes', { requirePhase: 'src' }),
  sales_targets: createTableSource('sales_targets', { requirePhase: 'plan' }),
  price_lists: createTableSource('price_lists', { requirePhase: 'plan' }),
  cash_vouchers: createTableSource('cash_vouchers', { requirePhase: 'vch' }),
  projects: createTableSource('projects', { requirePhase: 'prj' }),
  request_types: createTableSource('request_types', { requirePhase: 'req', ascending: true }),
}

export type SharedTable = keyof typeof sharedTables

const handles: { [Name in SharedTable]: TableSourceHandle<Name> } = sharedTables
/** By which each table that was asked for is opened and renewed. */
const opened = new Map<() => void, TableSourceHandle<SharedTable>['renew']>()

/**
 * A shared table for a screen: its rows, and the ways to change them. It is read once, then kept up to date. Until it is
 * `wanted` it holds only what was written here.
 */
export const useSharedTable = <Name extends SharedTable>(name: Name, wanted = true): TableSource<Name> =>
  useKeptTable(handles[name], wanted)

/** The same for a table that only one module keeps from one visit of its screen to the next. */
export function useKeptTable<Name extends RecordTable>(
  source: TableSourceHandle<Name>,
  wanted = true,
): TableSource<Name> {
  const { open, renew } = source
  useEffect(() => {
    if (!wanted || opened.has(open)) return
    opened.set(open, renew)
    // It follows the company for as long as the page is open.
    open()
  }, [open, renew, wanted])
  useFresh(renew)
  return useTable(source)
}

/** Shows what others changed in one of them, while nobody opens a screen that would read it. */
export const renewTable = (name: SharedTable): Promise<void> => handles[name].renew(0)

/** Shows what a step changed in many of them at once, and in the figures around. */
export async function renewTables(): Promise<void> {
  await Promise.all([...new Set([...opened.values(), ...shownNow])].map(renew => renew(0)))
}

const NOTHING_YET: Partial<CompanySettings> = {}

/** What the company says of itself: an empty record until it said something, null until that is known. */
export function useCompanySettings(): Partial<CompanySettings> | null {
  const { rows, loading, connected } = useSharedTable('settings')
  return rows.at(0) ?? (loading || !connected ? null : NOTHING_YET)
}

/** Whether a day is open in the company's books; undefined until that is known. */
export function useIsOpenDay(wanted = true): (day: string) => boolean | undefined {
  const { rows, known } = useSharedTable('period_locks', wanted)
  return day => (known ? day > (rows.at(0)?.locked_through ?? '') : undefined)
}

/** Keeps the cost centres at hand for forms and lists that name them; the mount of each such screen calls this. */
export function useCostCentres(): void {
  const { rows } = useSharedTable('cost_centers')
  const { rows: branches } = useSharedTable('branches')
  const { ids } = useStore(branchScope, scope => scope)
  useEffect(() => {
    const centre = ids.length === 1 && branches.find(({ id }) => id === ids[0])?.cost_center_id
    const isOpen = rows.some(({ id, status }) => id === centre && status !== 'closed')
    costCentreCache.set({ rows, own: centre && isOpen ? centre : '' })
  }, [rows, branches, ids])
}
