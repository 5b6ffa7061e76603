import type { BranchObligation, BranchObligationPayment } from '../../foundation/backend/schema'
import { daysUntil } from '../../foundation/records/validity'
import { sumMoney, toHalalas } from '../../foundation/tax/invoiceMaths'

export const EXPIRY_WINDOW_DAYS = 30

export type ExpiryState = { key: 'none'; days: null } | { key: 'expired' | 'soon' | 'ok'; days: number }

/** How a paper stands; its last day still counts. */
export function expiryState(date: string | null, today: string, window = EXPIRY_WINDOW_DAYS): ExpiryState {
  const days = daysUntil(date, today)
  if (days === null) return { key: 'none', days }
  return { key: days < 0 ? 'expired' : days <= window ? 'soon' : 'ok', days }
}

export type ObligationState = { key: 'inactive' | 'ended' } | { key: 'overdue' | 'due' | 'upcoming'; days: number }

type DueObligation = Pick<BranchObligation, 'active' | 'next_due' | 'end_date' | 'remind_days'>

export function obligationState(
  { active, next_due, end_date, remind_days }: DueObligation,
  today: string,
): ObligationState {
  if (!active) return { key: 'inactive' }
  if (end_date && next_due > end_date) return { key: 'ended' }
  const days = daysUntil(next_due, today) ?? 0
  return { key: days < 0 ? 'overdue' : days <= remind_days ? 'due' : 'upcoming', days }
}

export const FREQUENCY_MONTHS = { monthly: 1, quarterly: 3, semiannual: 6, yearly: 12 }

/** What the obligations come to: what waits, what a month costs, and what was paid this year. */
export function obligationSummary(
  obligations: readonly BranchObligation[],
  payments: readonly BranchObligationPayment[],
  today: string,
  year = today.slice(0, 4),
) {
  const rows = obligations.map(obligation => ({ ...obligation, state: obligationState(obligation, today) }))
  const running = rows.filter(({ state }) => 'days' in state)
  const ofYear = payments.filter(({ paid_on, taken_back_at }) => !taken_back_at && paid_on.startsWith(year))
  return {
    rows,
    overdue: rows.filter(({ state }) => state.key === 'overdue'),
    due: rows.filter(({ state }) => state.key === 'due'),
    paidYear: sumMoney(ofYear, ({ amount }) => amount),
    monthlyLoad:
      running.reduce(
        (sum, { amount, frequency }) => sum + Math.round(toHalalas(amount) / FREQUENCY_MONTHS[frequency]),
        0,
      ) / 100,
  }
}

export type ListedObligation = ReturnType<typeof obligationSummary>['rows'][number]
