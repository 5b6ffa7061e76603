import { monthsUpTo } from '../../foundation/charts/series'
import type { Insight } from '../../foundation/dashboard/insights'
import type { PayablesAging, SupplierAgingRow } from '../jsonColumns'
import { PO_STATUS_FLOW } from '../purchasing/purchaseRules'
import type { ProcurementSums } from './jsonColumns'

export type ProcurementInsight = Insight<
  'spendUp' | 'spendDown' | 'forecast' | 'concentration' | 'late' | 'ontime' | 'cycle' | 'steady' | 'apOver'
>

/** What the dashboard of purchasing shows, from the sums that the database answers. */
export function procurementFigures(sums: ProcurementSums) {
  const figures = plainFigures(sums)
  return { ...figures, insights: insightsOf(figures, sums.bills) }
}

function plainFigures({ today, months, year, orders, ...counts }: ProcurementSums) {
  const { received, cancelled, ...open } = orders.flow
  return {
    ...monthsUpTo(today, months),
    yearSpend: year.spend,
    yearSuppliers: year.suppliers,
    ranked: year.ranked,
    topShare: year.spend ? Math.round((year.ranked[0].value / year.spend) * 100) : 0,
    // Two orders tell nothing yet about how punctual suppliers are.
    onTimeRate: orders.judged >= 3 ? Math.round((orders.onTime / orders.judged) * 100) : null,
    cycleDays: orders.cycleDays,
    weekdays: counts.weekdays,
    payMix: year.payMix,
    poFlow: PO_STATUS_FLOW.map(name => ({ name, value: orders.flow[name] ?? 0 })),
    suppliers: counts.suppliers,
    openPOs: Object.values(open).reduce((sum, count) => sum + count, 0),
    latePOs: orders.late,
    pendingRequisitions: counts.pendingRequisitions,
    openRfqs: counts.openRfqs,
    recentPOs: orders.latest,
  }
}

/** What the figures mean for whoever buys. */
function insightsOf(figures: ReturnType<typeof plainFigures>, bills: number): ProcurementInsight[] {
  const { thisMonth, lastMonth, monthChange, paceChange, forecast, topShare, latePOs, onTimeRate, cycleDays } = figures
  const insights: ProcurementInsight[] = []
  if (thisMonth > 0 && monthChange !== null) {
    if (monthChange >= 25) insights.push({ id: 'spendUp', tone: 'warn', params: { n: monthChange } })
    if (paceChange !== null && paceChange <= -25)
      insights.push({ id: 'spendDown', tone: 'info', params: { n: -paceChange } })
  }
  if (forecast !== null && thisMonth > 0)
    insights.push({ id: 'forecast', tone: 'info', params: { v: forecast, p: lastMonth } })
  if (figures.yearSuppliers >= 3 && topShare >= 40)
    insights.push({ id: 'concentration', tone: 'warn', params: { name: figures.ranked[0].name, n: topShare } })
  if (latePOs > 0) insights.push({ id: 'late', tone: 'risk', params: { n: latePOs } })
  if (onTimeRate !== null)
    insights.push({ id: 'ontime', tone: onTimeRate < 70 ? 'warn' : 'good', params: { n: onTimeRate } })
  if (cycleDays !== null) insights.push({ id: 'cycle', tone: 'info', params: { n: cycleDays } })
  if (insights.length === 0 && bills > 0) insights.push({ id: 'steady', tone: 'good' })
  return insights
}

/** What is owed to all suppliers by its age, in whole riyals. */
export function payablesBuckets({ rows }: Pick<PayablesAging, 'rows'>) {
  const sum = (...ages: (keyof SupplierAgingRow['buckets'])[]) =>
    Math.round(rows.reduce((total, { buckets }) => ages.reduce((sum, age) => sum + buckets[age], total), 0))
  return [
    { name: 'current', value: sum('current') },
    { name: 'd1_30', value: sum('d1_30') },
    { name: 'd31_60', value: sum('d31_60') },
    { name: 'd61plus', value: sum('d61_90', 'd90plus') },
  ] as const
}
