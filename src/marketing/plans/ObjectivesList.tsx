import { type ReactNode, useMemo } from 'react'
import type { MarketingObjective, MarketingPlan } from '../../foundation/backend/schema'
import type { OptionalTableSource } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, num } from '../../foundation/text/numbers'
import { pickLang } from '../../foundation/text/pickLang'
import { planLabel } from '../campaigns/campaignForm'
import { SQL_MARKETING } from '../marketingTables'
import { percentOrDash } from '../shownFigures'
import type { planProgress } from './planProgress'
import { OBJECTIVE_METRICS } from './planStatuses'

interface ObjectivesListProps {
  plans: (MarketingPlan & { progress: ReturnType<typeof planProgress> })[]
  objectives: OptionalTableSource<'marketing_objectives'>
  user: string
  /** The way back to the plans. */
  choice: ReactNode
}

interface ListedObjective extends MarketingObjective {
  plan: string
  actual: number | null
  pct: number | null
}

/** What the plans are to reach. All but the manual objectives are measured by the plans' campaigns. */
export function ObjectivesList({ plans, objectives, user, choice }: ObjectivesListProps) {
  const { lang } = useLanguage()
  const { exists, rows, ...source } = objectives
  const listed = useMemo(() => {
    const labels = new Map(plans.map(plan => [plan.id, planLabel(plan)]))
    const progress = new Map(plans.flatMap(plan => plan.progress.rows).map(row => [row.id, row]))
    return rows.map(
      (row): ListedObjective => ({
        ...row,
        plan: labels.get(row.plan_id) ?? '—',
        actual: progress.get(row.id)?.actual ?? null,
        pct: progress.get(row.id)?.pct ?? null,
      }),
    )
  }, [plans, rows])
  const columns = useMemo(() => objectiveColumns(lang), [lang])
  const fields = useMemo(() => objectiveFields(plans, user), [plans, user])

  return (
    <CrudListScreen<ListedObjective, (typeof fields)[number]>
      id="objectives"
      title={{ ar: 'الأهداف والنتائج الرئيسية', en: 'Objectives and key results' }}
      subtitle={{
        ar: 'هدف قابل للقياس لكل خطة. يُحسب المتحقق من حملات الخطة، إلا الهدف اليدوي فتكتبه بنفسك. الإيراد تقدير من قيمة العملاء المكسوبين، وليس فواتير.',
        en: 'A measurable target per plan. The actual is computed from the plan’s campaigns, except a manual objective where you type the actual. Revenue is an estimate from won lead values, not invoices.',
      }}
      newLabel={{ ar: 'هدف جديد', en: 'New objective' }}
      notEnabled={exists === false}
      sqlFile={SQL_MARKETING}
      {...listState(source)}
      canCreate={plans.length > 0}
      fields={fields}
      validate={({ target }) => (num(target) < 0 ? { ar: 'المستهدف غير صحيح', en: 'Invalid target' } : null)}
      rows={listed}
      columns={columns}
      searchKeys={['title', 'plan']}
      extraToolbar={choice}
      exportName="marketing-objectives"
      emptyText={{ ar: 'لا توجد أهداف بعد.', en: 'No objectives yet.' }}
      rowActions={[EDIT_ACTION]}
      onSave={(record, objective) => {
        const entered = { ...record, actual_manual: record.metric === 'manual' ? record.actual_manual : null }
        return objective ? source.updateRow(objective.id, entered) : source.insertRow({ ...entered, created_by: user })
      }}
      onDelete={({ id }) => source.deleteRow(id)}
    />
  )
}

const objectiveFields = (plans: readonly MarketingPlan[], user: string) =>
  [
    {
      key: 'plan_id',
      label: { ar: 'الخطة', en: 'Plan' },
      type: 'select',
      options: ({ plan_id }) =>
        plans
          .filter(({ id, status }) => status !== 'closed' || id === plan_id)
          .map(plan => ({ v: plan.id, l: planLabel(plan) })),
      required: true,
      readOnlyOnEdit: true,
    },
    { key: 'title', label: { ar: 'الهدف', en: 'Objective' }, required: true },
    {
      key: 'metric',
      label: { ar: 'يُقاس بـ', en: 'Measured by' },
      type: 'select',
      options: optionsOf(OBJECTIVE_METRICS),
      required: true,
      default: 'leads',
    },
    { key: 'target', label: { ar: 'المستهدف', en: 'Target' }, type: 'number', required: true },
    {
      key: 'actual_manual',
      label: { ar: 'المتحقق', en: 'Actual' },
      type: 'number',
      hidden: ({ metric }) => metric !== 'manual',
    },
    { key: 'unit', label: { ar: 'الوحدة', en: 'Unit' } },
    { key: 'owner_name', label: { ar: 'المسؤول', en: 'Owner' }, type: 'person', default: user },
    { key: 'due_date', label: { ar: 'الاستحقاق', en: 'Due' }, type: 'date' },
  ] satisfies CrudField<ListedObjective>[]

const TYPED = { ar: 'مُدخل يدويًا', en: 'typed' }

const objectiveColumns = (lang: Lang): ReportColumn<ListedObjective>[] => [
  { key: 'title', label: { ar: 'الهدف', en: 'Objective' }, strong: true },
  { key: 'plan', label: { ar: 'الخطة', en: 'Plan' } },
  {
    key: 'metric',
    label: { ar: 'المقياس', en: 'Metric' },
    text: ({ metric }) => pickLang(OBJECTIVE_METRICS[metric], lang),
  },
  {
    key: 'target',
    label: { ar: 'المستهدف', en: 'Target' },
    text: ({ target, unit }) => [formatInt(target), unit].filter(Boolean).join(' '),
  },
  {
    key: 'actual',
    label: { ar: 'المتحقق', en: 'Actual' },
    type: 'num',
    value: ({ actual }) => actual,
    render: ({ id, actual, metric }) => (
      <span dir="auto" data-testid={`obj-actual-${id}`}>
        {actual === null ? '—' : formatInt(actual)}
        {actual !== null && metric === 'manual' && (
          <span className="text-slate-600 text-xs"> ({pickLang(TYPED, lang)})</span>
        )}
      </span>
    ),
  },
  {
    key: 'pct',
    label: { ar: 'الإنجاز', en: 'Progress' },
    type: 'pct',
    value: ({ pct }) => pct,
    render: ({ id, pct }) => <span data-testid={`obj-pct-${id}`}>{percentOrDash(pct)}</span>,
  },
]
