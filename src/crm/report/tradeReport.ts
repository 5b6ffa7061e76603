/*
 * Turns the sums from the server into the report that the screen, the paper and the file share,
 * and the preset periods into days. Everything here is computed from its arguments alone. Two
 * readings of a month run side by side: `after` counts notes in the month they were written,
 * `worth` counts them against the documents they belong to. Shares, averages, the best month and
 * the comparison rest on worth.
 */
import { percentChange, percentOf } from '../../foundation/charts/series'
import { type DateRange, periodRange } from '../../foundation/lists/filters/periods'
import { addMonths } from '../../foundation/text/dates'
import { roundCents } from '../../foundation/text/numbers'
import type { TradeKind, TradeSums } from './jsonColumns'

/**
 * The panel draws its buttons in this order and looks up a label 'p_' plus the name for each, so a
 * new preset needs a text and an entry in the map below.
 */
export const TRADE_PERIODS = ['this', 'last', 'q', 'y', 'all'] as const
type TradePeriod = (typeof TRADE_PERIODS)[number]

/** The days of a preset period; both ends are empty for the last twelve months. */
export function tradePeriodRange(period: TradePeriod, today: string): DateRange {
  const preset = { this: 'month', last: 'month', q: 'quarter', y: 'year', all: 'all' }[period]
  // Any day of the wanted month will do: 2026-01-15 becomes a day in December 2025, and
  // periodRange widens it to the whole month.
  const day = period === 'last' ? addMonths(today, -1) : today
  return periodRange(preset, { today: day ?? today })
}

/** Sales have notes; of purchases only some went back. */
export const isAdjusted = (kind: TradeKind, { months }: Pick<TradeSums, 'months'>): boolean =>
  kind === 'sales' || months.some(({ adj }) => adj !== 0)

/**
 * Derived from what the function returns, so a field added there can be used as a column at once.
 */
export type TradeReport = ReturnType<typeof aggregateTradeDocs>
export type TradeMonth = TradeReport['months'][number]
export type TradeParty = TradeReport['parties'][number]

/** What the documents of a period come to, and how that compares. */
export function aggregateTradeDocs(sums: TradeSums) {
  // If a January invoice of 100 is taken back in February, January has after 100 and worth 0, and
  // February has after -100. The ?? keeps a worth of 0 and falls back to the total only where none
  // was sent.
  const months = sums.months.map(month => ({
    ...month,
    after: roundCents(month.total + month.adj),
    worth: month.worth ?? month.total,
  }))
  // Rounds once at the end, which clears the tiny errors of adding decimals.
  const sum = (key: 'count' | 'net' | 'vat' | 'total' | 'adj' | 'after' | 'worth') =>
    roundCents(months.reduce((total, month) => total + month[key], 0))
  const worth = sum('worth')
  /** Without those that were cancelled. */
  const documents = sums.parties.reduce((total, { count }) => total + count, 0)
  // A month whose documents were all cancelled can't be the best one.
  const active = months.filter(month => month.worth > 0)
  return {
    ...sums,
    months,
    parties: sums.parties.map(party => ({
      ...party,
      share: percentOf(party.total, worth) ?? 0,
      avg: party.count ? roundCents(party.total / party.count) : 0,
    })),
    totals: {
      count: sum('count'),
      total: sum('total'),
      net: sum('net'),
      vat: sum('vat'),
      adj: sum('adj'),
      after: sum('after'),
      worth,
      avg: documents ? roundCents(worth / documents) : 0,
    },
    // The earlier one of equals.
    best: active.length ? active.reduce((best, month) => (month.worth > best.worth ? month : best)) : null,
    prev: sums.prev && { ...sums.prev, changePct: percentChange(worth, sums.prev.total) },
  }
}
