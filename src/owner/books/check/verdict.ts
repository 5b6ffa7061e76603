import { fillCounts } from '../../../foundation/text/fillCounts'
import type { Lang } from '../../../foundation/text/language'
import type { CheckFinding } from './jsonColumns'
import { checkText } from './texts'

/** A check that found nothing is fine, however grave its faults are. */
export const stateOf = ({ n, severity }: CheckFinding) => (n > 0 ? severity : 'ok')

export const countIn = (findings: CheckFinding[], state: CheckFinding['severity']): number =>
  findings.filter(finding => stateOf(finding) === state).length

/** What all checks come to, in one line. */
export function verdictOf(findings: CheckFinding[], lang: Lang) {
  const [errors, reviews] = [countIn(findings, 'error'), countIn(findings, 'warn')]
  if (errors) return { tone: 'risk', text: fillCounts(checkText(lang, 'errors_found'), { n: `${errors}` }) } as const
  if (reviews) return { tone: 'warn', text: fillCounts(checkText(lang, 'reviews_found'), { n: `${reviews}` }) } as const
  return { tone: 'good', text: checkText(lang, 'all_passed') } as const
}
