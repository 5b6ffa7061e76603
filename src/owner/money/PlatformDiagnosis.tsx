/*
 * Lets the operator pick a month and shows what changed since the month before it. Two requests
 * run in turn: platform_months gives the months to choose from, and once a month is settled
 * platform_flows loads it together with its predecessor. The rows are summed separately for the
 * two months, and diagnosePlatformMonth turns both sums into the findings that DiagnosisPanel
 * shows.
 */
import { useState } from 'react'
import { defaultDiagnosisMonth, previousMonth } from '../../foundation/charts/monthChanges'
import { DiagnosisPanel } from '../../foundation/dashboard/DiagnosisPanel'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { useOperatorFigures } from '../useOperatorFigures'
import { diagnosePlatformMonth } from './diagnosePlatformMonth'
import { sumPlatformFlows } from './platformFlows'
import { cockpitText } from './texts'

/**
 * One shared object for all renders: platform_months is asked without any arguments.
 */
const EVERYTHING = {}

/** Why the operator earned more or less in a month than in the one before, whatever year the cockpit shows. */
export function PlatformDiagnosis() {
  const { lang } = useLanguage()
  const [picked, setPicked] = useState('')
  const months = useOperatorFigures('platform_months', EVERYTHING)
  const known = months.figures ?? undefined
  // The choice counts only while the loaded list contains it. At first, when picked is empty, and
  // whenever the list no longer has that month, the default month takes its place.
  const month = known?.includes(picked) ? picked : defaultDiagnosisMonth(known ?? [], todayISO())
  const prevKey = month && previousMonth(month)
  // Null stands for no period yet, as long as no month is settled. The range starts at the
  // previous month, so one request brings both sides of the comparison. p_payers is set here and
  // not in the year view, because the diagnosis compares payingTenants.
  const flows = useOperatorFigures(
    'platform_flows',
    month && prevKey ? { p_from: prevKey, p_to: month, p_payers: true } : null,
  )
  // The rows of both months arrive in one list, so each sum filters for its own key. A month
  // without rows becomes a sum of zeros, which the diagnosis reads as a month without data.
  const comparison =
    month && prevKey && flows.figures
      ? {
          key: month,
          prevKey,
          cur: sumPlatformFlows(flows.figures, one => one === month),
          prev: sumPlatformFlows(flows.figures, one => one === prevKey),
        }
      : null
  // The retry of the month list goes first, since the flows can't be asked for until that list has
  // given a month.
  return (
    <DiagnosisPanel
      texts={{
        title: cockpitText(lang, 'diag_title'),
        basis: cockpitText(lang, 'diag_basis'),
        empty: cockpitText(lang, 'diag_empty'),
        drivers: cockpitText(lang, 'diag_drivers'),
        net: cockpitText(lang, 'net'),
      }}
      months={known}
      month={month}
      onMonth={setPicked}
      comparison={comparison}
      stale={false}
      onRetry={months.onRetry ?? flows.onRetry}
      diagnose={({ cur, prev }) => diagnosePlatformMonth(cur, prev, lang)}
    />
  )
}
