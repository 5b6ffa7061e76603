import { useMemo } from 'react'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { PageBody } from '../../foundation/kit/screens/PageHeading'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { useWorkspace } from '../../foundation/workspace'
import { EMPLOYEE_FIELD } from '../personnelRecords'
import { GoalsList } from './GoalsList'
import { employeePerformanceRows, type PerformanceRow } from './performance'
import { ReviewsList } from './ReviewsList'
import { performanceText } from './texts'

/** What employees are to reach, and how they are judged. */
export function PerformanceTab() {
  const { lang } = useLanguage()
  const { actorName } = useWorkspace()
  const { rows: employees } = useSharedTable('employees')
  const goals = useOptionalTenantTable('performance_goals')
  const reviews = useOptionalTenantTable('performance_reviews')
  const summary = useMemo(
    () => employeePerformanceRows(employees, goals.rows, reviews.rows),
    [employees, goals.rows, reviews.rows],
  )
  return (
    <div data-testid="hr-performance" className="grid grid-cols-1 gap-6">
      <GoalsList source={goals} user={actorName} />
      <PageBody>
        <ReviewsList source={reviews} user={actorName} />
      </PageBody>
      {summary.length > 0 && goals.rows.length + reviews.rows.length > 0 && (
        <DashCard testId="perf-summary" title={performanceText(lang, 'summary')}>
          <DataTable cols={SUMMARY_COLUMNS} rows={summary} />
        </DashCard>
      )}
    </div>
  )
}

const SUMMARY_COLUMNS: ReportColumn<PerformanceRow>[] = [
  { key: 'name', label: EMPLOYEE_FIELD.label, strong: true },
  { key: 'goals', label: { ar: 'الأهداف', en: 'Goals' }, type: 'num' },
  {
    key: 'attainment',
    label: { ar: 'الإنجاز', en: 'Attainment' },
    text: ({ goals, attainment }) => (goals > 0 ? ltr(`${attainment}%`) : '—'),
  },
  {
    key: 'lastScore',
    label: { ar: 'آخر تقييم', en: 'Last score' },
    text: ({ lastScore, lastPeriod }) =>
      lastScore === null ? '—' : ltr(lastPeriod ? `${lastScore} (${lastPeriod})` : String(lastScore)),
  },
]
