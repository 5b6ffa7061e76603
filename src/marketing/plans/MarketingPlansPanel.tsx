import { CalendarRange, ClipboardCheck } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { MarketingPlan } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { Notice } from '../../foundation/kit/notices/Notice'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { Segments } from '../../foundation/kit/Segments'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { type CrudRowAction, EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import { type CrudField, YEAR } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { statusColumn } from '../../foundation/records/statuses'
import { type Bilingual, type Lang, useLanguage } from '../../foundation/text/language'
import { formatAmount, formatInt, num, textOf } from '../../foundation/text/numbers'
import { pickLang } from '../../foundation/text/pickLang'
import { useWorkspace } from '../../foundation/workspace'
import { SQL_MARKETING } from '../marketingTables'
import { ObjectivesList } from './ObjectivesList'
import { planProgress } from './planProgress'
import { PERIOD_TYPES, PLAN_STATUSES } from './planStatuses'

interface MarketingPlansPanelProps {
  today: string
  /** Who works: new plans are theirs. */
  user: string
}

interface ListedPlan extends MarketingPlan {
  progress: ReturnType<typeof planProgress>
}

const STEPS: [key: string, Bilingual, from: MarketingPlan['status'], to: MarketingPlan['status']][] = [
  ['submit', { ar: 'رفع للاعتماد', en: 'Submit' }, 'draft', 'submitted'],
  ['approve', { ar: 'اعتماد', en: 'Approve' }, 'submitted', 'approved'],
  ['return', { ar: 'إرجاع', en: 'Return' }, 'submitted', 'draft'],
  ['reopen', { ar: 'إعادة للتعديل', en: 'Reopen' }, 'approved', 'draft'],
  ['close', { ar: 'إغلاق', en: 'Close' }, 'approved', 'closed'],
]

const LISTS = [
  { key: 'plans', label: { ar: 'الخطط', en: 'Plans' } },
  { key: 'objectives', label: { ar: 'الأهداف', en: 'Objectives' } },
] as const

const isOpen = ({ status }: MarketingPlan) => status === 'draft' || status === 'submitted'

/** What marketing plans for a year, a quarter or a month, and how far it has come. */
export function MarketingPlansPanel({ today, user }: MarketingPlansPanelProps) {
  const { lang } = useLanguage()
  const { isAdmin } = useWorkspace()
  const { exists, rows: plans, ...source } = useOptionalTenantTable('marketing_plans')
  const objectives = useOptionalTenantTable('marketing_objectives')
  const [shown, setShown] = useState<'plans' | 'objectives'>('plans')
  const { figures } = useFigures('marketing_figures', exists ? {} : null)

  const listed = useMemo(
    () =>
      plans.map(
        (plan): ListedPlan => ({
          ...plan,
          progress: planProgress(plan, objectives.rows, figures?.campaigns ?? []),
        }),
      ),
    [plans, objectives.rows, figures],
  )
  const columns = useMemo(() => planColumns(lang), [lang])
  const fields = useMemo(() => planFields(today, user), [today, user])

  const steps = STEPS.map(
    ([key, label, from, to]): CrudRowAction<ListedPlan> => ({
      key,
      label,
      asks: key === 'close',
      show: ({ status }) => status === from && (to !== 'approved' || isAdmin),
      onClick: async ({ id, title }) => {
        if (!(await source.updateRow(id, { status: to }))) return
        tellSaved(title)
        // A reopened plan has another version.
        if (key === 'reopen') await source.refresh()
      },
    }),
  )
  const choice = (
    <Segments
      testId="plans-mode"
      options={LISTS.map(({ key, label }) => ({ key, label: pickLang(label, lang) }))}
      selected={shown}
      onSelect={setShown}
    />
  )
  if (exists && shown === 'objectives')
    return <ObjectivesList plans={listed} objectives={objectives} user={user} choice={choice} />
  return (
    <CrudListScreen<ListedPlan, (typeof fields)[number]>
      id="plans"
      title={{ ar: 'الخطط التسويقية', en: 'Marketing plans' }}
      subtitle={{
        ar: 'خطة سنوية أو ربعية أو شهرية بميزانية وأهداف قابلة للقياس. الخطة المعتمدة مقفلة؛ إعادتها للتعديل ترفع رقم النسخة.',
        en: 'Annual, quarterly or monthly plan with a budget and measurable objectives. An approved plan is locked; reopening it raises the version.',
      }}
      newLabel={{ ar: 'خطة جديدة', en: 'New plan' }}
      notEnabled={exists === false}
      sqlFile={SQL_MARKETING}
      {...listState(source)}
      banner={
        listed.some(({ progress }) => progress.overAllocated) && (
          <Notice tone="risk" testId="plan-over-alloc">
            {pickLang(
              {
                ar: 'ميزانيات الحملات تتجاوز ميزانية خطة واحدة على الأقل.',
                en: 'Campaign budgets exceed the budget of at least one plan.',
              },
              lang,
            )}
          </Notice>
        )
      }
      kpis={[
        {
          id: 'plans',
          icon: CalendarRange,
          label: pickLang({ ar: 'الخطط', en: 'Plans' }, lang),
          value: plans.length,
        },
        {
          id: 'submitted',
          icon: ClipboardCheck,
          label: pickLang({ ar: 'بانتظار الاعتماد', en: 'Awaiting approval' }, lang),
          value: formatInt(plans.filter(({ status }) => status === 'submitted').length),
        },
      ]}
      fields={fields}
      validate={({ start_date, end_date, budget, period_type, period_no }) => {
        if (start_date && end_date && textOf(end_date) < textOf(start_date)) {
          return { ar: 'النهاية قبل البداية', en: 'End is before start' }
        }
        if (num(budget) < 0) return { ar: 'الميزانية غير صحيحة', en: 'Invalid budget' }
        const last = { annual: 0, quarterly: 4, monthly: 12 }[textOf(period_type)] ?? 0
        return last === 0 || (num(period_no) >= 1 && num(period_no) <= last && Number.isInteger(num(period_no)))
          ? null
          : { ar: 'أدخل رقم الربع أو الشهر', en: 'Enter the quarter or month number' }
      }}
      rows={listed}
      columns={columns}
      searchKeys={['title', 'ref', 'owner_name']}
      statusKey="status"
      statusOptions={optionsOf(PLAN_STATUSES)}
      extraToolbar={choice}
      exportName="marketing-plans"
      emptyText={{ ar: 'لا توجد خطط بعد.', en: 'No plans yet.' }}
      rowActions={[{ ...EDIT_ACTION, show: isOpen }, ...steps]}
      onSave={(record, plan) => {
        const entered = {
          ...record,
          budget: record.budget ?? 0,
          period_no: record.period_type === 'annual' ? null : record.period_no,
        }
        return plan ? source.updateRow(plan.id, entered) : source.insertRow({ ...entered, created_by: user })
      }}
    />
  )
}

const planFields = (today: string, user: string) =>
  [
    { key: 'title', label: { ar: 'العنوان', en: 'Title' }, required: true },
    {
      key: 'period_type',
      label: { ar: 'الفترة', en: 'Period' },
      type: 'select',
      options: optionsOf(PERIOD_TYPES),
      required: true,
      default: 'annual',
    },
    {
      key: 'year',
      label: { ar: 'السنة', en: 'Year' },
      type: 'number',
      pattern: YEAR,
      required: true,
      default: Number(today.slice(0, 4)),
    },
    {
      key: 'period_no',
      label: { ar: 'رقم الربع / الشهر', en: 'Quarter / month number' },
      type: 'number',
      hidden: ({ period_type }) => period_type === 'annual',
    },
    { key: 'start_date', label: { ar: 'البداية', en: 'Start' }, type: 'date' },
    { key: 'end_date', label: { ar: 'النهاية', en: 'End' }, type: 'date' },
    { key: 'budget', label: { ar: 'ميزانية الخطة', en: 'Plan budget' }, type: 'number' },
    { key: 'owner_name', label: { ar: 'المسؤول', en: 'Owner' }, type: 'person', default: user },
    {
      key: 'target_audience',
      label: { ar: 'الجمهور المستهدف والشرائح', en: 'Target audience and segments' },
      type: 'textarea',
    },
    { key: 'summary', label: { ar: 'الملخص', en: 'Summary' }, type: 'textarea' },
  ] satisfies CrudField<ListedPlan>[]

const PERIOD_LETTERS = { annual: '', quarterly: ' Q', monthly: ' M' }

const planColumns = (lang: Lang): ReportColumn<ListedPlan>[] => [
  {
    key: 'ref',
    label: { ar: 'المرجع', en: 'Ref' },
    ltr: true,
    text: ({ ref, version }) => `${ref ?? '—'}${version > 1 ? ` v${version}` : ''}`,
  },
  { key: 'title', label: { ar: 'الخطة', en: 'Plan' }, strong: true },
  {
    key: 'year',
    label: { ar: 'الفترة', en: 'Period' },
    ltr: true,
    text: ({ year, period_type, period_no }) => `${year}${PERIOD_LETTERS[period_type]}${period_no ?? ''}`,
  },
  { key: 'budget', label: { ar: 'الميزانية', en: 'Budget' }, type: 'money', total: 'sum' },
  {
    key: 'allocated',
    label: { ar: 'موزّع على الحملات', en: 'Allocated' },
    type: 'money',
    total: 'sum',
    value: ({ progress }) => progress.allocated,
    render: ({ id, progress }) => (
      <span data-testid={`plan-allocated-${id}`} className={progress.overAllocated ? 'text-rose-700' : ''}>
        {formatAmount(progress.allocated)}
      </span>
    ),
  },
  {
    key: 'spent',
    label: { ar: 'المنصرف', en: 'Spent' },
    type: 'money',
    total: 'sum',
    value: ({ progress }) => progress.spent,
  },
  statusColumn(PLAN_STATUSES, lang),
]
