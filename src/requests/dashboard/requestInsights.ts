/*
 * Turns figures into insights by testing them in a fixed order, which is also the order of the
 * result; nothing is sorted afterwards.
 */
import type { Insight } from '../../foundation/dashboard/insights'
import type { RequestFigures } from '../answers'

type InsightId = 'overdue' | 'bottleneck' | 'avg' | 'rejects' | 'steady'

const SLOW_DAYS = 5
const FEW_APPROVED = 60

/** What the figures of the requests mean, the most pressing first. */
export function requestInsights(
  figures: Pick<RequestFigures, 'total' | 'overdue' | 'stuck' | 'avgDays' | 'approvalRate'>,
): Insight<InsightId>[] {
  const { total, overdue, stuck, avgDays, approvalRate } = figures
  const found: Insight<InsightId>[] = []
  if (overdue > 0) found.push({ id: 'overdue', tone: 'risk', params: { n: overdue } })
  const [first] = stuck
  // Only the first row is looked at. With an empty `stuck` the comparison with undefined is false.
  if (first?.value >= 2) found.push({ id: 'bottleneck', tone: 'warn', params: { name: first.name, n: first.value } })
  if (avgDays !== null) {
    found.push({ id: 'avg', tone: avgDays > SLOW_DAYS ? 'warn' : 'good', params: { n: avgDays } })
  }
  if (approvalRate !== null && approvalRate < FEW_APPROVED) {
    // An approval rate of 59 gives 41 rejected.
    found.push({ id: 'rejects', tone: 'warn', params: { n: 100 - approvalRate } })
  }
  // Even a good average keeps this one out.
  if (found.length === 0 && total > 0) found.push({ id: 'steady', tone: 'good' })
  return found
}
