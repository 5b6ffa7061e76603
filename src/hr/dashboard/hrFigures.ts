import type { RankedItem } from '../../foundation/charts/series'
import type { Insight } from '../../foundation/dashboard/insights'

/** The figures of today, as the server counts them. */
export interface HrFigures {
  today: string
  total: number
  newThisMonth: number
  /** Their ids. */
  joined: string[]
  present: number
  absent: number
  /** Without those who came all the same. */
  onLeave: number
  /** The ids of all who have leave today. */
  away: string[]
  /** The six largest. */
  departments: RankedItem[]
  iqama: number
  passport: number
  kafala: number
  missingHireDate: number
  pendingHiring: number
  openRequests: number
  leaveApprovals: number
  /** Those that departments decide on, as far as they wait for the user. */
  departmental: number
  anniversaries: { id: string; name: string; department: string; years: number; days: number }[]
  recent: {
    id: string
    requester_name: string
    type_code: string
    type: { ar: string; en: string } | null
    status: 'in_progress' | 'approved' | 'rejected' | 'cancelled'
  }[]
}

export const expiringDocs = ({ iqama, passport, kafala }: HrFigures) => iqama + passport + kafala

/** Whoever is neither there nor excused, nor marked as absent. */
export const notRecorded = ({ total, present, absent, onLeave }: HrFigures) =>
  Math.max(total - present - absent - onLeave, 0)

/** What the figures mean, the urgent things first. */
export function hrInsights(figures: HrFigures): Insight<'docs' | 'leave' | 'hire' | 'att' | 'new' | 'steady'>[] {
  const { total, present, absent, leaveApprovals, missingHireDate, newThisMonth } = figures
  const docs = expiringDocs(figures)
  const share = total > 0 ? Math.round((present / total) * 100) : 0
  const insights: ReturnType<typeof hrInsights> = []
  if (docs > 0) insights.push({ id: 'docs', tone: 'risk', params: { n: docs } })
  if (leaveApprovals > 0) insights.push({ id: 'leave', tone: 'warn', params: { n: leaveApprovals } })
  if (missingHireDate > 0) insights.push({ id: 'hire', tone: 'warn', params: { n: missingHireDate } })
  if (present + absent > 0) insights.push({ id: 'att', tone: share < 70 ? 'warn' : 'good', params: { n: share } })
  if (newThisMonth > 0) insights.push({ id: 'new', tone: 'info', params: { n: newThisMonth } })
  if (insights.length === 0 && total > 0) insights.push({ id: 'steady', tone: 'good' })
  return insights
}
