import { ClipboardList, Star } from 'lucide-react'
import type { PerformanceReview } from '../../foundation/backend/schema'
import type { OptionalTableSource } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { statusColumn } from '../../foundation/records/statuses'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatInt, num, oneDecimal } from '../../foundation/text/numbers'
import { EMPLOYEE_COLUMN, EMPLOYEE_FIELD } from '../personnelRecords'
import { CRITERIA, RATING_BANDS, REVIEW_CRITERIA, reviewIssue } from './performance'
import { performanceText, REVIEW_ISSUES } from './texts'

interface ReviewsListProps {
  source: OptionalTableSource<'performance_reviews'>
  /** Who reviews. */
  user: string
}

export function ReviewsList({ source: { exists, rows, ...source }, user }: ReviewsListProps) {
  const { lang } = useLanguage()
  const sum = rows.reduce((scores, { overall }) => scores + num(overall), 0)
  const average = rows.length > 0 ? oneDecimal(sum / rows.length) : 0
  return (
    <CrudListScreen
      id="perf-reviews"
      title={{ ar: 'تقييمات الأداء', en: 'Performance reviews' }}
      subtitle={{
        ar: 'قيّم الموظف من 1 إلى 5 على خمسة معايير؛ يُحسب المعدل والتصنيف تلقائيًا.',
        en: 'Score each employee 1–5 on five criteria; the average and rating are computed.',
      }}
      newLabel={{ ar: 'تقييم جديد', en: 'New review' }}
      isSecond
      notEnabled={exists === false}
      sqlFile="20261014500000_commissions_performance_training.sql"
      {...listState(source)}
      kpis={[
        {
          id: 'reviews-count',
          icon: ClipboardList,
          label: performanceText(lang, 'reviews'),
          value: formatInt(rows.length),
        },
        { id: 'reviews-avg', icon: Star, label: performanceText(lang, 'average'), value: average || '—' },
      ]}
      fields={REVIEW_FIELDS}
      validate={values => {
        const issue = reviewIssue(values)
        return issue && REVIEW_ISSUES[issue]
      }}
      rows={rows}
      columns={reviewColumns(lang)}
      searchKeys={['employee_name', 'period']}
      exportName="reviews"
      emptyText={{ ar: 'لا توجد تقييمات.', en: 'No reviews yet.' }}
      rowActions={[EDIT_ACTION]}
      onSave={(entered, row) => {
        const { quality, productivity, teamwork, attendance, initiative } = entered
        const review = {
          ...entered,
          quality: quality ?? 0,
          productivity: productivity ?? 0,
          teamwork: teamwork ?? 0,
          attendance: attendance ?? 0,
          initiative: initiative ?? 0,
          reviewer: user,
        }
        return row ? source.updateRow(row.id, review) : source.insertRow({ ...review, created_by: user })
      }}
      onDelete={({ id }) => source.deleteRow(id)}
    />
  )
}

const REVIEW_FIELDS = [
  EMPLOYEE_FIELD,
  {
    key: 'period',
    label: { ar: `فترة التقييم (مثال ${ltr('2026-H2')})`, en: 'Review period (e.g. 2026-H2)' },
    required: true,
  },
  ...CRITERIA.map(key => ({
    key,
    label: { ar: `${REVIEW_CRITERIA[key].ar} (1-5)`, en: `${REVIEW_CRITERIA[key].en} (1-5)` },
    type: 'number' as const,
  })),
  { key: 'strengths', label: { ar: 'نقاط القوة', en: 'Strengths' }, type: 'textarea' },
  { key: 'improvements', label: { ar: 'مجالات التحسين', en: 'Areas to improve' }, type: 'textarea' },
] satisfies CrudField<PerformanceReview>[]

const reviewColumns = (lang: Lang): ReportColumn<PerformanceReview>[] => [
  EMPLOYEE_COLUMN,
  { key: 'period', label: { ar: 'الفترة', en: 'Period' }, ltr: true },
  {
    key: 'overall',
    label: { ar: 'المعدل', en: 'Score' },
    type: 'num',
    value: ({ overall }) => num(overall),
    render: ({ overall }) => overall,
  },
  {
    ...statusColumn<PerformanceReview['rating'], PerformanceReview>(RATING_BANDS, lang, ({ rating }) => rating),
    key: 'rating',
    label: { ar: 'التصنيف', en: 'Rating' },
  },
]
