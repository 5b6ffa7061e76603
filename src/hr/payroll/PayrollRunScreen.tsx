import { useCallback, useState } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { MonthInput } from '../../foundation/forms/fields'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { ApprovedRun } from './ApprovedRun'
import { OpenRun } from './OpenRun'
import type { SharesByEmployee, TypedShares } from './payrollLines'

const NO_SHARES: SharesByEmployee = {}

/** A month of pay: to be approved, or as it was. */
export function PayrollRunScreen() {
  const { t } = useLanguage()
  const { actorName, navigation } = useWorkspace()
  const [month, setMonth] = useState(() => todayISO().slice(0, 7))
  const [another, setAnother] = useState(false)
  const { figures, failed, retry } = useFigures('payroll_month', { p_month: month })
  // Corrected shares of each run, which outlast a look at another month.
  const [shares, setShares] = useState<Record<string, SharesByEmployee>>({})
  const run = `${month} ${another ? figures?.runs.length : 0}`
  const correct = useCallback(
    (employee: string, changes: TypedShares) =>
      setShares(all => ({ ...all, [run]: { ...all[run], [employee]: { ...all[run]?.[employee], ...changes } } })),
    [run],
  )

  const picker = (
    <span data-stays>
      <MonthInput
        data-testid="payroll-month"
        aria-label={t('payroll_month')}
        title={t('payroll_month')}
        value={month}
        onChange={({ target }) => {
          setMonth(target.value)
          setAnother(false)
        }}
        className="w-28"
      />
    </span>
  )
  if (!figures && !failed) return <ScreenLoading />
  if (!figures) {
    return (
      <>
        {picker}
        <NotLoaded id="payroll" onRetry={retry} />
      </>
    )
  }
  const shared = { month, read: figures, picker, actor: actorName, onChanged: retry }
  return figures.runs.length > 0 && !another ? (
    <ApprovedRun key={month} {...shared} onAnother={() => setAnother(true)} />
  ) : (
    <OpenRun
      key={run}
      {...shared}
      typed={shares[run] ?? NO_SHARES}
      onType={correct}
      onGo={(tab, openId) => navigation.goTab('hr', { tab, openId })}
      onLeave={another ? () => setAnother(false) : undefined}
    />
  )
}
