import { Award, Clock, GraduationCap, Users, Wallet } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { TrainingCourse } from '../../foundation/backend/schema'
import { useCompanySettings } from '../../foundation/backend/sharedTables'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { Notice } from '../../foundation/kit/notices/Notice'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { printHtmlWindow } from '../../foundation/paper/printWindow'
import { type Person, personSearch, usePeople } from '../../foundation/records/people'
import { type People, peopleFinder } from '../../foundation/records/peopleFinder'
import { statusColumn } from '../../foundation/records/statuses'
import { todayISO } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { useWorkspace } from '../../foundation/workspace'
import { EMPLOYEE_FIELD } from '../personnelRecords'
import {
  COURSE_STATUSES,
  canCompleteCourse,
  courseIssue,
  courseStats,
  trainingCertificatesHtml,
  trainingYearStats,
} from './courses'
import { COURSE_ISSUES, trainingText } from './texts'

/** Courses, who took part in them, and certificates for those who passed. */
export function TrainingTab() {
  const { lang } = useLanguage()
  const { actorName } = useWorkspace()
  const settings = useCompanySettings()
  const people = usePeople('employee')
  const { exists, rows, ...source } = useOptionalTenantTable('training_courses')
  const [nobodyPassed, setNobodyPassed] = useState(false)
  const today = todayISO()

  const year = useMemo(() => trainingYearStats(rows, today.slice(0, 4)), [rows, today])
  const fields = useMemo(() => courseFields(people), [people])
  const columns = useMemo(() => courseColumns(lang), [lang])
  const text = (key: Parameters<typeof trainingText>[1]) => trainingText(lang, key)

  function certify(course: TrainingCourse) {
    const certificates = trainingCertificatesHtml(course, settings, lang)
    setNobodyPassed(!certificates)
    if (certificates) printHtmlWindow(certificates)
  }

  return (
    <CrudListScreen
      id="hr-training"
      title={{ ar: 'التدريب والشهادات', en: 'Training & certificates' }}
      subtitle={{
        ar: 'خطّط للدورات وسجّل الحضور والنتيجة، ثم اطبع شهادات الحضور للناجحين. تُحسب ساعات وتكلفة التدريب لكل موظف.',
        en: 'Plan courses, record attendance and result, then print certificates for those who passed. Training hours and cost are tracked per employee.',
      }}
      newLabel={{ ar: 'دورة جديدة', en: 'New course' }}
      notEnabled={exists === false}
      sqlFile="20261014500000_commissions_performance_training.sql"
      {...listState(source)}
      banner={
        nobodyPassed && (
          <Notice tone="warn" testId="training-nobody">
            {text('nobody_passed')}
          </Notice>
        )
      }
      kpis={[
        { id: 'training-courses', icon: GraduationCap, label: text('courses'), value: formatInt(year.courses) },
        { id: 'training-people', icon: Users, label: text('participants'), value: formatInt(year.participants) },
        { id: 'training-hours', icon: Clock, label: text('hours'), value: formatInt(year.hours) },
        { id: 'training-cost', icon: Wallet, label: text('cost'), value: SAR(year.cost) },
      ]}
      fields={fields}
      prefill={() => ({ start_date: today })}
      validate={values => {
        const issue = courseIssue(values)
        return issue && COURSE_ISSUES[issue]
      }}
      rows={rows}
      columns={columns}
      searchKeys={['title', 'provider']}
      statusKey="status"
      statusOptions={optionsOf(COURSE_STATUSES)}
      exportName="training"
      emptyText={{ ar: 'لا توجد دورات.', en: 'No courses yet.' }}
      rowActions={[
        {
          key: 'complete',
          label: { ar: 'تأكيد التنفيذ', en: 'Mark completed' },
          show: canCompleteCourse,
          // Afterwards nobody changes what came of it.
          asks: course => courseStats(course).passed > 0 || text('nobody_yet'),
          onClick: async ({ id, title }) => {
            if (await source.updateRow(id, { status: 'completed' })) tellSaved(title)
          },
        },
        {
          key: 'certificates',
          label: { ar: 'الشهادات', en: 'Certificates' },
          icon: Award,
          onClick: certify,
          show: ({ status }) => status === 'completed',
        },
        { ...EDIT_ACTION, show: ({ status }) => status === 'planned' },
      ]}
      onSave={(entered, row) => {
        const course = {
          ...entered,
          cost_per_person: entered.cost_per_person ?? 0,
          attendees: (entered.attendees ?? [])
            .filter(({ employee_id }) => employee_id)
            .map(({ employee_id, name, passed }) => ({
              employee_id,
              name: peopleFinder(people).byId(employee_id)?.name ?? name ?? '',
              passed: String(passed) === 'true',
            })),
        }
        return row ? source.updateRow(row.id, course) : source.insertRow({ ...course, created_by: actorName })
      }}
      canDelete={({ status }) => status !== 'completed'}
      onDelete={({ id }) => source.deleteRow(id)}
    />
  )
}

function courseFields(people: People<Person>) {
  const search = personSearch(people)
  return [
    { key: 'title', label: { ar: 'اسم الدورة', en: 'Course' }, required: true },
    { key: 'provider', label: { ar: 'الجهة المنفّذة', en: 'Provider' } },
    { key: 'start_date', label: { ar: 'تاريخ البدء', en: 'Start' }, type: 'date', required: true },
    { key: 'end_date', label: { ar: 'تاريخ النهاية', en: 'End' }, type: 'date' },
    { key: 'hours', label: { ar: 'عدد الساعات', en: 'Hours' }, type: 'number', required: true },
    { key: 'cost_per_person', label: { ar: 'التكلفة للفرد', en: 'Cost per person' }, type: 'number' },
    { key: 'location', label: { ar: 'المكان', en: 'Location' } },
    {
      key: 'attendees',
      label: { ar: 'المشاركون', en: 'Attendees' },
      type: 'lines',
      cols: [
        { key: 'employee_id', label: EMPLOYEE_FIELD.label, find: search.find, nameOf: search.labelOf },
        {
          key: 'passed',
          label: { ar: 'اجتاز؟', en: 'Passed?' },
          type: 'select',
          options: [
            { v: 'false', l: { ar: 'لا', en: 'No' } },
            { v: 'true', l: { ar: 'نعم', en: 'Yes' } },
          ],
          default: 'false',
        },
      ],
    },
  ] satisfies CrudField<TrainingCourse>[]
}

const courseColumns = (lang: Lang): ReportColumn<TrainingCourse>[] => [
  { key: 'title', label: { ar: 'اسم الدورة', en: 'Course' }, strong: true },
  { key: 'provider', label: { ar: 'الجهة', en: 'Provider' } },
  { key: 'start_date', label: { ar: 'البدء', en: 'Start' }, type: 'date' },
  {
    key: 'attendees',
    label: { ar: 'المشاركون', en: 'Attendees' },
    ltr: true,
    text: course => `${courseStats(course).passed}/${courseStats(course).attendees}`,
  },
  {
    key: 'cost',
    label: { ar: 'التكلفة', en: 'Cost' },
    type: 'money',
    total: 'sum',
    card: 'figure',
    value: course => courseStats(course).cost,
  },
  statusColumn(COURSE_STATUSES, lang),
]
