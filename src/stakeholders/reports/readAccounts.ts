import { supabase } from '../../foundation/backend/client'
import { readAllRows } from '../../foundation/backend/readAllRows'
import type { ProfitPeriod, Stakeholder, StakeholderMovement, StakeholderShare } from '../../foundation/backend/schema'
import type { DateRange } from '../../foundation/lists/filters/periods'
import { stakeholderSummaries } from '../accounts/accounts'
import { booksProfit } from '../profits/profit'
import { reportedPeriod } from './reportedPeriod'
import type { AccountPeriod } from './statements'

/** The posted movements of a period, of one stakeholder or of all, the oldest first. */
export async function readMovements(
  { from, to }: DateRange,
  partyId: string | null,
  only: Partial<Pick<StakeholderMovement, 'kind'>> = {},
): Promise<StakeholderMovement[]> {
  const movements = () =>
    supabase
      .from('stk_ledger')
      .select()
      .match({ status: 'posted', ...only, ...(partyId && { party_id: partyId }) })
      .gte('entry_date', from || '0001-01-01')
      .lte('entry_date', to || '9999-12-31')
  const { rows } = await readAllRows<StakeholderMovement>(movements, {
    orderBy: ['entry_date', 'created_at'],
    ascending: true,
  })
  return rows
}

/** What the accounts come to in a period. */
export async function readSums({ from, to }: DateRange) {
  const { data } = await supabase.rpc('stk_accounts', { p_from: from || null, p_to: to || null }).throwOnError()
  return data
}

/** What the company earned in a period, also where a share of it was worked out from typed figures. */
export async function readEarned(range: DateRange) {
  const { from, to } = range
  const within = () => supabase.from('stk_periods').select().gte('date_from', from).lte('date_to', to)
  const [{ data }, { rows }] = await Promise.all([
    supabase.rpc('stk_books', { p_from: from, p_to: to, p_but_typed: true }).throwOnError(),
    readAllRows<ProfitPeriod>(within, { orderBy: ['date_from'] }),
  ])
  return reportedPeriod(rows, range, booksProfit(data))
}

/** The accounts of some stakeholders over a period, ready to be printed. */
export async function readAccounts(
  parties: readonly Stakeholder[],
  shares: readonly StakeholderShare[],
  range: DateRange,
): Promise<AccountPeriod[]> {
  const alone = parties.length === 1 ? parties[0].id : null
  const [movements, sums] = await Promise.all([readMovements(range, alone), readSums(range)])
  const summaries = stakeholderSummaries(parties, sums, shares, range.to)
  return parties.map(party => ({
    party,
    movements,
    ...range,
    opening: sums.find(({ party_id }) => party_id === party.id)?.opening ?? 0,
    summary: summaries.find(({ id }) => id === party.id),
  }))
}
