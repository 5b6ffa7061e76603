/*
 * Turns the check codes of one penalty into a row of warning badges, blockers ahead of warnings
 * and each worded in the user's language, and renders nothing when both lists are empty.
 */
import { Badge } from '../../foundation/kit/Badge'
import { useLanguage } from '../../foundation/text/language'
import { PENALTY_CHECK_TEXTS, type PenaltyChecks } from './penaltyRules'

/** What the law still asks for, and what should be looked at. */
export function CheckBadges({ checks, testId }: { checks: PenaltyChecks; testId?: string }) {
  const { lang } = useLanguage()
  const codes = [...checks.blockers, ...checks.warnings]
  if (codes.length === 0) return null
  return (
    <span data-testid={testId} className="flex flex-wrap gap-1 *:whitespace-normal!">
      {codes.map(code => (
        <Badge key={code} tone="warn" text={PENALTY_CHECK_TEXTS[code][lang]} />
      ))}
    </span>
  )
}
