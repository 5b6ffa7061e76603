import { useMemo } from 'react'
import { useKeptTable } from '../foundation/backend/sharedTables'
import { createTableSource } from '../foundation/backend/tableSource'
import { useFigures } from '../foundation/backend/useFigures'
import { textOrder } from '../foundation/text/order'
import { useWorkspace } from '../foundation/workspace'
import { stakeholderSettings } from './settings'

/** The migration that brings partners and their accounts. */
export const SQL_STAKEHOLDERS = 'supabase/migrations/20261027200000_stakeholders.sql'

/** Without these no tab of the partners works; the others belong to the links between companies. */
export const CORE_TABLES = [
  'stk_parties',
  'stk_shares',
  'stk_bank_accounts',
  'stk_ledger',
  'stk_periods',
  'stk_assets',
  'stk_contracts',
  'stk_documents',
  'stk_settings',
]
export const LINK_TABLES = ['stk_links', 'stk_mirror', 'stk_mirror_people']

// Several tabs read the same ones, and each opens at once when somebody comes back to it.
const parties = createTableSource('stk_parties', {
  orderBy: 'name',
  ascending: true,
  requirePhase: 't:stk_parties',
})
const shares = createTableSource('stk_shares', {
  orderBy: 'effective_from',
  ascending: true,
  requirePhase: 't:stk_shares',
})
const banks = createTableSource('stk_bank_accounts', { requirePhase: 't:stk_bank_accounts' })
const periods = createTableSource('stk_periods', { orderBy: 'date_from', requirePhase: 't:stk_periods' })
const assets = createTableSource('stk_assets', { requirePhase: 't:stk_assets' })
const contracts = createTableSource('stk_contracts', { requirePhase: 't:stk_contracts' })
const documents = createTableSource('stk_documents', { requirePhase: 't:stk_documents' })
const settings = createTableSource('stk_settings', { requirePhase: 't:stk_settings' })

/** In one order, also while a new one isn't read again: the odd halala of a profit goes by it. */
export function useParties() {
  const table = useKeptTable(parties)
  const rows = useMemo(
    () => table.rows.toSorted((a, b) => textOrder.compare(a.name, b.name) || textOrder.compare(a.id, b.id)),
    [table.rows],
  )
  return { ...table, rows }
}
export const useShares = () => useKeptTable(shares)
export const useBanks = () => useKeptTable(banks)
export const usePeriods = () => useKeptTable(periods)
export const useAssets = () => useKeptTable(assets)
export const useContracts = () => useKeptTable(contracts)
export const useDocuments = () => useKeptTable(documents)
export const useSettings = () => useKeptTable(settings)

export const useRules = () => stakeholderSettings(useSettings().rows.at(0))

/** What all accounts come to; the movements themselves are too many for a page. */
export const useAccounts = (range: { from?: string; to?: string } = {}) =>
  useFigures('stk_accounts', { p_from: range.from || null, p_to: range.to || null })

/** Whether the user changes anything here. Whoever has the view reads all of it, and records movements. */
export function useCanEdit(): boolean {
  const { isAdmin, access } = useWorkspace()
  return isAdmin || access.approvals.includes('finance')
}
