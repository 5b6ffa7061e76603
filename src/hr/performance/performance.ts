import type { Employee, PerformanceGoal, PerformanceReview } from '../../foundation/backend/schema'
import { groupBy } from '../../foundation/perList'
import { CANCELLED } from '../../foundation/records/cancelled'
import type { StatusTable } from '../../foundation/records/statuses'
import { num, textOf } from '../../foundation/text/numbers'

export const GOAL_STATUSES: StatusTable<PerformanceGoal['status']> = {
  active: { ar: 'نشط', en: 'Active', tone: 'info' },
  done: { ar: 'منجز', en: 'Done', tone: 'good' },
  cancelled: CANCELLED,
}

export const REVIEW_CRITERIA = {
  quality: { ar: 'جودة العمل', en: 'Quality' },
  productivity: { ar: 'الإنتاجية', en: 'Productivity' },
  teamwork: { ar: 'العمل الجماعي', en: 'Teamwork' },
  attendance: { ar: 'الالتزام والحضور', en: 'Attendance' },
  initiative: { ar: 'المبادرة', en: 'Initiative' },
}
type Criterion = keyof typeof REVIEW_CRITERIA
export const CRITERIA = Object.keys(REVIEW_CRITERIA) as Criterion[]

export const RATING_BANDS: StatusTable<PerformanceReview['rating']> = {
  outstanding: { ar: 'متميز', en: 'Outstanding', tone: 'good' },
  exceeds: { ar: 'يفوق المتوقع', en: 'Exceeds', tone: 'info' },
  meets: { ar: 'يحقق المتوقع', en: 'Meets', tone: 'none' },
  below: { ar: 'يحتاج تحسينًا', en: 'Needs improvement', tone: 'risk' },
  none: { ar: '—', en: '—', tone: 'off' },
}

type Goal = Pick<PerformanceGoal, 'employee_id' | 'target_value' | 'current_value' | 'weight' | 'status'>

/** How far a goal is, in whole percent. */
export const goalProgress = ({ target_value, current_value }: Pick<Goal, 'target_value' | 'current_value'>): number =>
  num(target_value) > 0 ? Math.min(Math.round((num(current_value) / num(target_value)) * 100), 100) : 0

/** How far all goals are, or those of one employee, each by its weight. */
export function goalsAttainment(goals: readonly Goal[], employeeId?: string) {
  const counted = goals
    .filter(({ employee_id, status }) => status !== 'cancelled' && (!employeeId || employee_id === employeeId))
    .map(goal => ({ progress: goalProgress(goal), weight: num(goal.weight) || 1 }))
  const weights = counted.reduce((sum, { weight }) => sum + weight, 0)
  const reached = counted.reduce((sum, { progress, weight }) => sum + progress * weight, 0)
  return {
    count: counted.length,
    achieved: counted.filter(({ progress }) => progress === 100).length,
    attainment: weights > 0 ? Math.round(reached / weights) : 0,
  }
}

/** What keeps a review from being saved. */
export function reviewIssue(review: Record<string, unknown>): 'employee' | 'period' | 'range' | 'empty' | null {
  if (!textOf(review.employee_id)) return 'employee'
  if (!textOf(review.period).trim()) return 'period'
  const scores = CRITERIA.map(key => num(review[key]))
  if (scores.some(score => score < 0 || score > 5 || !Number.isInteger(score))) return 'range'
  return scores.some(score => score > 0) ? null : 'empty'
}

/** How everybody does who works there: his goals, and his latest review. */
export function employeePerformanceRows(
  employees: readonly Employee[],
  goals: readonly Goal[],
  reviews: readonly Pick<PerformanceReview, 'employee_id' | 'period' | 'overall'>[],
) {
  const goalsOf = groupBy(goals, goal => goal.employee_id)
  const latest = new Map<string, (typeof reviews)[number]>()
  for (const review of reviews) {
    const known = latest.get(review.employee_id)
    if (!known || review.period > known.period) latest.set(review.employee_id, review)
  }
  return employees
    .filter(({ active }) => active !== false)
    .map(({ id, name }) => {
      const { count, attainment } = goalsAttainment(goalsOf.get(id) ?? [])
      const review = latest.get(id)
      return {
        id,
        name,
        goals: count,
        attainment,
        lastScore: review ? num(review.overall) : null,
        lastPeriod: review?.period ?? '',
      }
    })
}

export type PerformanceRow = ReturnType<typeof employeePerformanceRows>[number]
