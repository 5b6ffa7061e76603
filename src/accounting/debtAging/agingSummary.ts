import { roundWhole } from '../../foundation/charts/chartSettings'
import { type RankedItem, topSharePercent } from '../../foundation/charts/series'
import type { Insight } from '../../foundation/dashboard/insights'
import { roundCents } from '../../foundation/text/numbers'
import type { AgingRow, CustomerDebts } from './jsonColumns'

type AgingInsight = Insight<'overdue' | 'old' | 'concentration' | 'rate' | 'collected30' | 'healthy'>

export type AgeBucket = keyof AgingRow['buckets']
const BUCKETS: AgeBucket[] = ['b0_30', 'b31_60', 'b61_90', 'b90plus']

const percent = (part: number, whole: number) => Math.round((part / whole) * 100)

/** What the debts of all customers come to, and what that means. */
export function agingSummary(debts: CustomerDebts) {
  const sums = sumsOf(debts)
  return { ...sums, insights: insightsOf(sums, debts.rows) }
}

const sumOf = (rows: readonly AgingRow[], amountOf: (row: AgingRow) => number) =>
  roundCents(rows.reduce((total, row) => total + amountOf(row), 0))

/** What is owed in all, and how long ago it was sold. */
export const debtSums = (rows: readonly AgingRow[]) => ({
  total: sumOf(rows, row => row.totalOutstanding),
  overdue: sumOf(rows, overdueOf),
  old: sumOf(rows, ({ buckets }) => buckets.b90plus),
  /** In whole riyals. */
  buckets: BUCKETS.map(name => ({ name, value: roundWhole(sumOf(rows, ({ buckets }) => buckets[name])) })),
})

function sumsOf({ rows, collected30 }: CustomerDebts) {
  const debts = debtSums(rows)
  const { total, overdue } = debts
  const invoiced = sumOf(rows, row => row.totalInvoiced)
  const collected = sumOf(rows, row => row.totalCollected)
  const ranked: RankedItem[] = rows
    .map(row => ({ name: row.customer, value: roundCents(row.totalOutstanding) }))
    .sort((a, b) => b.value - a.value)
  return {
    ...debts,
    invoiced,
    collected,
    collected30,
    ranked,
    overdueRatio: total ? percent(overdue, total) : 0,
    customers: rows.length,
    collectRate: invoiced ? percent(collected, invoiced) : null,
    topShare: topSharePercent(ranked),
  }
}

/** What a customer has owed for more than 30 days. */
export const overdueOf = ({ buckets }: AgingRow): number => buckets.b31_60 + buckets.b61_90 + buckets.b90plus

function insightsOf(sums: ReturnType<typeof sumsOf>, rows: AgingRow[]): AgingInsight[] {
  const { total, overdue, old, overdueRatio, ranked, topShare, collected, invoiced, collectRate, collected30 } = sums
  const insights: AgingInsight[] = []
  if (total > 0 && overdueRatio >= 25)
    insights.push({ id: 'overdue', tone: 'risk', params: { n: overdueRatio, v: overdue } })
  if (old > 0) {
    const oldest = rows.reduce((most, row) => (row.buckets.b90plus > most.buckets.b90plus ? row : most))
    insights.push({ id: 'old', tone: 'risk', params: { v: old, name: oldest.customer } })
  }
  if (ranked.length >= 3 && topShare >= 40)
    insights.push({ id: 'concentration', tone: 'warn', params: { name: ranked[0].name, n: topShare } })
  if (collectRate !== null)
    insights.push({ id: 'rate', tone: collected / invoiced < 0.5 ? 'warn' : 'good', params: { n: collectRate } })
  if (total > 0)
    insights.push({ id: 'collected30', tone: collected30 > 0 ? 'good' : 'warn', params: { v: collected30 } })
  if (total > 0 && overdueRatio < 25 && old === 0) insights.push({ id: 'healthy', tone: 'good' })
  return insights
}
