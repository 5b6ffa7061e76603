/*
 * Rates the risks of a project by probability times impact and checks what is typed in.
 * `riskScore` is the base for both the level of one risk and the sum over the open ones, so list
 * and summary can't disagree.
 */
import type { ProjectRisk } from '../../foundation/backend/schema'
import type { StatusTable } from '../../foundation/records/statuses'
import type { Bilingual } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'

type Rated = Pick<ProjectRisk, 'probability' | 'impact'>
type RiskLevel = 'high' | 'medium' | 'low'

export const RISK_LEVELS: StatusTable<RiskLevel> = {
  high: { ar: 'مرتفع', en: 'High', tone: 'risk' },
  medium: { ar: 'متوسط', en: 'Medium', tone: 'warn' },
  low: { ar: 'منخفض', en: 'Low', tone: 'good' },
}

export const riskScore = ({ probability, impact }: Rated): number => num(probability) * num(impact)

export function riskLevel(risk: Rated): RiskLevel {
  const score = riskScore(risk)
  // With ratings from 1 to 5, 3 × 5 is just high, 4 × 2 just medium and 2 × 3 low. The higher
  // limit has to be asked first.
  return score >= 15 ? 'high' : score >= 8 ? 'medium' : 'low'
}

/** What the open risks come to. */
export function riskSummary(risks: readonly (Rated & Pick<ProjectRisk, 'status'>)[]) {
  // Risks with another status count in none of the three figures.
  const open = risks.filter(({ status }) => status === 'open')
  return {
    open: open.length,
    high: open.filter(risk => riskLevel(risk) === 'high').length,
    exposure: open.reduce((sum, risk) => sum + riskScore(risk), 0),
  }
}

export const RISK_ISSUES = {
  title: { ar: 'أدخل وصف الخطر', en: 'Describe the risk' },
  range: { ar: 'الاحتمال والأثر من 1 إلى 5', en: 'Probability and impact are 1–5' },
} satisfies Record<string, Bilingual>

export function riskIssue({ title, probability, impact }: Rated & { title: string }) {
  if (!title.trim()) return 'title'
  // Halves such as 2.5 are refused, and so is a number that is still text.
  const isRating = (value: number) => Number.isInteger(value) && value >= 1 && value <= 5
  return isRating(probability) && isRating(impact) ? null : 'range'
}
