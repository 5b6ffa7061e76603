import type { ProfitPeriod, Stakeholder, StakeholderShare } from '../../foundation/backend/schema'
import { type DateRange, periodRange } from '../../foundation/lists/filters/periods'
import { toHalalas } from '../../foundation/tax/invoiceMaths'
import type { Lang } from '../../foundation/text/language'
import type { BookedAccount, ProfitShare } from '../jsonColumns'
import { partiesOn } from '../shares'

/** What the company earned by its books, whose years count as if none had been closed. */
export function booksProfit(accounts: readonly BookedAccount[]) {
  const sum = (digit: string) =>
    accounts
      .filter(({ account }) => account.startsWith(digit))
      .reduce((total, { debit, credit }) => total + toHalalas(credit) - toHalalas(debit), 0)
  const [revenue, expenses] = [sum('4'), 0 - sum('5')]
  return {
    revenue: revenue / 100,
    expenses: expenses / 100,
    profit: (revenue - expenses) / 100,
    hasData: accounts.length > 0,
  }
}

interface Split {
  profit: number
  adjustment?: number
  reservePct?: number
  parties: readonly Stakeholder[]
  shares: readonly StakeholderShare[]
  /** The last day of the period. */
  date: string
}

/** Divides a profit by the percentages of a day, to the halala. */
export function splitProfit({ profit, adjustment = 0, reservePct = 0, parties, shares, date }: Split) {
  const net = toHalalas(profit) + toHalalas(adjustment)
  const reserve = net > 0 ? Math.round((net * reservePct) / 100) : 0
  const distributable = Math.max(0, net - reserve)
  const eligible = partiesOn(parties, shares, date).filter(entry => entry.profit > 0)
  const total = eligible.reduce((sum, entry) => sum + entry.profit, 0)
  // Less than 100 % leaves the rest with the company; more is divided in proportion.
  const allocated = total === 0 ? 0 : total >= 100 ? distributable : Math.round((distributable * total) / 100)

  const exact = eligible.map(entry => (allocated * entry.profit) / (total || 1))
  const amounts = exact.map(Math.floor)
  const missing = allocated - amounts.reduce((sum, amount) => sum + amount, 0)
  const byFraction = exact.map((share, at) => ({ at, fraction: share - amounts[at] }))
  byFraction.sort((a, b) => b.fraction - a.fraction)
  for (const { at } of byFraction.slice(0, missing)) amounts[at]++

  return {
    net: net / 100,
    reserve: reserve / 100,
    distributable: distributable / 100,
    unallocated: (distributable - allocated) / 100,
    /** What of the adjustment reaches nobody's share: it only makes a loss smaller or larger. */
    unused: (toHalalas(adjustment) - Math.max(0, net) + Math.max(0, toHalalas(profit))) / 100,
    rows: eligible.map(
      ({ party, profit: pct }, at): ProfitShare => ({
        party_id: party.id,
        name: party.name,
        pct,
        amount: amounts[at] / 100,
      }),
    ),
  }
}

type PeriodKind = ProfitPeriod['kind']

/** The month, the quarter or the year that a day lies in. */
export const periodBounds = (kind: Exclude<PeriodKind, 'custom'>, date: string): DateRange =>
  periodRange(kind, { today: date })

const PERIOD_NAMES = {
  year: { ar: 'سنة {y}', en: 'Year {y}' },
  quarter: { ar: 'الربع {q} - {y}', en: 'Q{q} {y}' },
  month: { ar: '{m}/{y}', en: '{y}-{m}' },
}

/** What a period is called, whoever saved it. */
export function periodLabel(kind: PeriodKind, { from, to }: DateRange, lang: Lang): string {
  if (kind === 'custom') return `${from} → ${to}`
  const [year, month] = from.split('-')
  return PERIOD_NAMES[kind][lang]
    .replace('{y}', year)
    .replace('{m}', month)
    .replace('{q}', String(Math.ceil(Number(month) / 3)))
}
