import { ChartPie, Check, Target, Trophy } from 'lucide-react'
import { useMemo } from 'react'
import type { PerformanceGoal } from '../../foundation/backend/schema'
import type { OptionalTableSource } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { PercentBar } from '../../foundation/dashboard/PercentBar'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatInt, num } from '../../foundation/text/numbers'
import { EMPLOYEE_COLUMN, EMPLOYEE_FIELD } from '../personnelRecords'
import { GOAL_STATUSES, goalProgress, goalsAttainment } from './performance'
import { performanceText } from './texts'

interface GoalsListProps {
  source: OptionalTableSource<'performance_goals'>
  /** Who sets a goal. */
  user: string
}

export function GoalsList({ source: { exists, rows, ...source }, user }: GoalsListProps) {
  const { lang } = useLanguage()
  const { count, attainment, achieved } = useMemo(() => goalsAttainment(rows), [rows])
  return (
    <CrudListScreen
      id="perf-goals"
      title={{ ar: 'الأهداف الوظيفية', en: 'Performance goals' }}
      subtitle={{
        ar: 'أهداف قابلة للقياس لكل موظف مع وزن لكل هدف ونسبة إنجاز محسوبة.',
        en: 'Measurable goals per employee with a weight and a computed completion rate.',
      }}
      newLabel={{ ar: 'هدف جديد', en: 'New goal' }}
      notEnabled={exists === false}
      sqlFile="20261014500000_commissions_performance_training.sql"
      {...listState(source)}
      kpis={[
        { id: 'goals-count', icon: Target, label: performanceText(lang, 'goals'), value: formatInt(count) },
        { id: 'goals-avg', icon: ChartPie, label: performanceText(lang, 'attainment'), value: `${attainment}%` },
        { id: 'goals-done', icon: Trophy, label: performanceText(lang, 'achieved'), value: formatInt(achieved) },
      ]}
      fields={GOAL_FIELDS}
      validate={({ target_value }) =>
        num(target_value) > 0
          ? null
          : { ar: 'القيمة المستهدفة يجب أن تكون أكبر من صفر', en: 'Target must be above zero' }
      }
      rows={rows}
      columns={GOAL_COLUMNS}
      searchKeys={['employee_name', 'title', 'period']}
      statusKey="status"
      statusOptions={optionsOf(GOAL_STATUSES)}
      exportName="goals"
      emptyText={{ ar: 'لا توجد أهداف.', en: 'No goals yet.' }}
      rowActions={[
        { ...EDIT_ACTION, label: { ar: 'تحديث', en: 'Update' } },
        {
          key: 'done',
          label: { ar: 'تم', en: 'Done' },
          icon: Check,
          show: ({ status }) => status === 'active',
          onClick: async ({ id, title }) => {
            if (await source.updateRow(id, { status: 'done' })) tellSaved(title)
          },
        },
      ]}
      onSave={(entered, row) => {
        const goal = { ...entered, current_value: entered.current_value ?? 0, weight: entered.weight || 1 }
        return row ? source.updateRow(row.id, goal) : source.insertRow({ ...goal, created_by: user })
      }}
      onDelete={({ id }) => source.deleteRow(id)}
    />
  )
}

const GOAL_FIELDS = [
  EMPLOYEE_FIELD,
  { key: 'title', label: { ar: 'الهدف', en: 'Goal' }, required: true },
  { key: 'period', label: { ar: `الفترة (مثال ${ltr('2026-Q4')})`, en: 'Period (e.g. 2026-Q4)' } },
  { key: 'unit', label: { ar: 'وحدة القياس', en: 'Unit' } },
  { key: 'target_value', label: { ar: 'القيمة المستهدفة', en: 'Target' }, type: 'number', required: true },
  { key: 'current_value', label: { ar: 'القيمة الحالية', en: 'Current' }, type: 'number' },
  { key: 'weight', label: { ar: 'الوزن', en: 'Weight' }, type: 'number', default: 1 },
] satisfies CrudField<PerformanceGoal>[]

const GOAL_COLUMNS: ReportColumn<PerformanceGoal>[] = [
  EMPLOYEE_COLUMN,
  { key: 'title', label: { ar: 'الهدف', en: 'Goal' } },
  { key: 'period', label: { ar: 'الفترة', en: 'Period' }, ltr: true },
  {
    key: 'progress',
    label: { ar: 'الإنجاز', en: 'Progress' },
    text: goal => `${goalProgress(goal)}%`,
    render: goal => <PercentBar percent={goalProgress(goal)} />,
  },
]
