import { percentChange, percentOf } from '../../foundation/charts/series'
import { type DateRange, periodRange } from '../../foundation/lists/filters/periods'
import { addMonths } from '../../foundation/text/dates'
import { roundCents } from '../../foundation/text/numbers'
import type { TradeKind, TradeSums } from './jsonColumns'

export const TRADE_PERIODS = ['this', 'last', 'q', 'y', 'all'] as const
type TradePeriod = (typeof TRADE_PERIODS)[number]

/** The days of a preset period; both ends are empty for the last twelve months. */
export function tradePeriodRange(period: TradePeriod, today: string): DateRange {
  const preset = { this: 'month', last: 'month', q: 'quarter', y: 'year', all: 'all' }[period]
  const day = period === 'last' ? addMonths(today, -1) : today
  return periodRange(preset, { today: day ?? today })
}

/** Sales have notes; of purchases only some went back. */
export const isAdjusted = (kind: TradeKind, { months }: Pick<TradeSums, 'months'>): boolean =>
  kind === 'sales' || months.some(({ adj }) => adj !== 0)

export type TradeReport = ReturnType<typeof aggregateTradeDocs>
export type TradeMonth = TradeReport['months'][number]
export type TradeParty = TradeReport['parties'][number]

/** What the documents of a period come to, and how that compares. */
export function aggregateTradeDocs(sums: TradeSums) {
  const months = sums.months.map(month => ({ ...month, after: roundCents(month.total + month.adj) }))
  const sum = (key: 'count' | 'net' | 'vat' | 'total' | 'adj' | 'after') =>
    roundCents(months.reduce((total, month) => total + month[key], 0))
  const [count, total] = [sum('count'), sum('total')]
  const active = months.filter(month => month.count > 0)
  return {
    ...sums,
    months,
    parties: sums.parties.map(party => ({
      ...party,
      share: percentOf(party.total, total) ?? 0,
      avg: roundCents(party.total / party.count),
    })),
    totals: {
      count,
      total,
      net: sum('net'),
      vat: sum('vat'),
      adj: sum('adj'),
      after: sum('after'),
      avg: count ? roundCents(total / count) : 0,
    },
    // The earlier one of equals.
    best: active.length ? active.reduce((best, month) => (month.total > best.total ? month : best)) : null,
    prev: sums.prev && { ...sums.prev, changePct: percentChange(total, sums.prev.total) },
  }
}
