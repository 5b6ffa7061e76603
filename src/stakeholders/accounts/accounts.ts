import type {
  Stakeholder,
  StakeholderMovement,
  StakeholderSettings,
  StakeholderShare,
} from '../../foundation/backend/schema'
import { toHalalas } from '../../foundation/tax/invoiceMaths'
import { num } from '../../foundation/text/numbers'
import { oldestFirst } from '../../foundation/text/order'
import type { AccountSums, WithdrawalBasis } from '../jsonColumns'
import { type PartyShare, partiesOn } from '../shares'

/** Less than half a halala is nothing. */
export const SETTLED = 0.004

type AccountLine = Pick<
  StakeholderMovement,
  'party_id' | 'entry_date' | 'created_at' | 'amount' | 'direction' | 'status'
>

interface StatementRange {
  from?: string
  to?: string
  /** Owed to him before the first of the given movements. */
  opening?: number
  includePending?: boolean
}

/** An account over a period: each movement with its signed amount and the balance after it. */
export function ledgerStatement<Movement extends AccountLine>(
  ledger: readonly Movement[],
  partyId: string,
  { from = '', to = '9999', opening = 0, includePending = false }: StatementRange = {},
) {
  const dayOf = ({ entry_date }: Movement) => entry_date.slice(0, 10)
  const order = (movement: Movement) => dayOf(movement) + movement.created_at
  const counted = ledger
    .filter(
      ({ party_id, status }) =>
        party_id === partyId && (status === 'posted' || (includePending && status === 'pending')),
    )
    .sort((a, b) => oldestFirst(order(a), order(b)))

  const sums = { opening: toHalalas(opening), credit: 0, debit: 0 }
  const rows: (Movement & { signed: number; balance: number })[] = []
  for (const movement of counted) {
    const amount = toHalalas(movement.amount)
    const signed = movement.direction === 'credit' ? amount : -amount
    if (dayOf(movement) < from) {
      sums.opening += signed
      continue
    }
    if (dayOf(movement) > to) continue
    sums[movement.direction] += amount
    const balance = sums.opening + sums.credit - sums.debit
    rows.push({ ...movement, signed: signed / 100, balance: balance / 100 })
  }
  return {
    opening: sums.opening / 100,
    credit: sums.credit / 100,
    debit: sums.debit / 100,
    closing: (sums.opening + sums.credit - sums.debit) / 100,
    rows,
  }
}

export interface StakeholderSummary extends PartyShare, Pick<Stakeholder, 'id' | 'name' | 'kind'> {
  contributions: number
  withdrawals: number
  profit_share: number
  opening: number
  balance: number
  pending: number
}

/** What each of those who take part on a date holds, and what his account comes to. */
export function stakeholderSummaries(
  parties: readonly Stakeholder[],
  accounts: readonly AccountSums[],
  shares: readonly StakeholderShare[],
  date: string,
): StakeholderSummary[] {
  const byParty = new Map(accounts.map(account => [account.party_id, account]))
  return partiesOn(parties, shares, date).map(entry => {
    const { id, name, kind } = entry.party
    const account = byParty.get(id)
    const { contributions = 0, withdrawals = 0, profit_share = 0, opening = 0, pending = 0 } = account ?? {}
    const balance = (toHalalas(opening) + toHalalas(account?.credit) - toHalalas(account?.debit)) / 100
    return { ...entry, id, name, kind, contributions, withdrawals, profit_share, opening, balance, pending }
  })
}

/** Whether a withdrawal takes more than somebody earned in the year, and what he owes afterwards. */
export function withdrawalCheck(basis: WithdrawalBasis, amount: number) {
  const drawn = toHalalas(basis.drawn) + toHalalas(amount)
  const allowed = toHalalas(basis.allowed)
  const over = drawn > allowed
  const balanceAfter = (toHalalas(basis.balance) - toHalalas(amount)) / 100
  return {
    drawn: drawn / 100,
    entitled: num(basis.earned),
    over,
    excess: over ? (drawn - allowed) / 100 : 0,
    balanceAfter,
    negative: balanceAfter < -SETTLED,
  }
}

/** Whether somebody else has to approve a withdrawal. */
export const needsDualApproval = (
  amount: number,
  { dual_approval_amount: threshold }: Pick<StakeholderSettings, 'dual_approval_amount'>,
): boolean => threshold > 0 && amount >= threshold
