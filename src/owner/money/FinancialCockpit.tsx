/*
 * Shows a year of the operator's money by category and by month, with a diagnosis of one month
 * below it. The chosen year is state here and sets the period of the platform_flows request; the
 * rows go to YearFlows, which sums them once for the whole year and once for each month.
 * PlatformDiagnosis gets no props and loads its own rows, so it stays on screen while a year is
 * loading or has failed.
 */
import { useState } from 'react'
import { MoneyFlows } from '../../foundation/dashboard/MoneyFlows'
import { YearStepper } from '../../foundation/forms/YearStepper'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { MONTH_NAMES, todayISO } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import type { MonthFlow } from '../jsonColumns'
import { useOperatorFigures } from '../useOperatorFigures'
import { PlatformDiagnosis } from './PlatformDiagnosis'
import { COCKPIT_CATEGORIES, sumPlatformFlows } from './platformFlows'
import { cockpitText, flowText } from './texts'

/** What the operator earned in a year, and why the last month differs from the one before. */
export function FinancialCockpit() {
  const { lang } = useLanguage()
  // Takes the first four characters of the date, so 2026-03-15 starts at 2026. The function runs
  // only at mount: a page left open over New Year stays on the old year until the stepper is used.
  const [year, setYear] = useState(() => Number(todayISO().slice(0, 4)))
  const { figures, onRetry } = useOperatorFigures('platform_flows', { p_from: `${year}-01`, p_to: `${year}-12` })
  // Figures are looked at before onRetry, so rows that are there stay on screen even if a retry is
  // offered as well. With neither of them the request counts as still running.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeading title={cockpitText(lang, 'title')} actions={<YearStepper year={year} onYear={setYear} />} />
      {figures ? (
        <YearFlows year={year} flows={figures} />
      ) : onRetry ? (
        <NotLoaded id="cockpit" onRetry={onRetry} />
      ) : (
        <ScreenLoading />
      )}
      <PlatformDiagnosis />
    </div>
  )
}

function YearFlows({ year, flows }: { year: number; flows: MonthFlow[] }) {
  const { lang } = useLanguage()
  // Only the money and the row counts are read from this yearly total. Its payingTenants would
  // count a subscriber again for each month paid.
  const total = sumPlatformFlows(flows, () => true)
  const months = MONTH_NAMES[lang].map((label, at) => {
    // Rows carry their month as YYYY-MM, so position 0 in 2026 has to become 2026-01. Without the
    // padding, January to September would match no row and come out as zero.
    const key = `${year}-${String(at + 1).padStart(2, '0')}`
    const sums = sumPlatformFlows(flows, month => month === key)
    // The amounts carry no key of their own, so they must keep the order of COCKPIT_CATEGORIES,
    // which the kinds below follow too.
    const amounts = COCKPIT_CATEGORIES.map(category => sums[category.key])
    // A month with nothing in any category gets null instead of 0. That keeps it apart from a
    // month that broke even: revenue of 100 and opex of 100 give a net of 0, which is a real
    // figure.
    return { label, amounts, netPlot: amounts.some(amount => amount !== 0) ? sums.net : null }
  })
  return (
    <>
      <MoneyFlows
        title={cockpitText(lang, 'flows')}
        netTitle={cockpitText(lang, 'net')}
        kinds={COCKPIT_CATEGORIES.map(({ key, icon, colour }) => ({
          key,
          colour,
          total: total[key],
          name: `${icon} ${flowText(lang, key)}`,
        }))}
        periods={months}
      />
      {total.negativeRows > 0 && (
        <Notice tone="warn" testId="dq-negative">
          {fillCounts(cockpitText(lang, 'negative'), { n: formatInt(total.negativeRows) })}
        </Notice>
      )}
      {total.unknownRows > 0 && (
        <Notice tone="info" testId="dq-unknown">
          {fillCounts(cockpitText(lang, 'unknown'), { n: formatInt(total.unknownRows) })}
        </Notice>
      )}
      <p className="text-slate-600 text-xs leading-5">{cockpitText(lang, 'net_formula')}</p>
    </>
  )
}
