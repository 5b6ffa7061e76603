/*
 * Tracks internal requests for creative work and shows how the open ones are spread over people.
 * CrudListScreen gets the stored rows directly, with fields and columns built for the current
 * language, and its callbacks write to the tenant table. One rule for what is open, taken from the
 * records module, underlies the open tile, the late tile, the row colour and the workload card, so
 * these cannot disagree about a request. The card below the list is fed by the same rows and
 * follows each change to them.
 */
import { CalendarClock, Palette } from 'lucide-react'
import { useMemo } from 'react'
import type { MarketingCreativeRequest } from '../../foundation/backend/schema'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { BarList } from '../../foundation/dashboard/BarList'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { statusColumn } from '../../foundation/records/statuses'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { pickLang } from '../../foundation/text/pickLang'
import { SQL_MARKETING, useCampaignNames } from '../marketingTables'
import { CREATIVE_KINDS, CREATIVE_PRIORITIES, CREATIVE_STATUSES, isOpenRequest, openWorkload } from './records'

interface CreativeRequestsPanelProps {
  /**
   * Compared as text with due_date, so both need the year-first form in which text order is date
   * order.
   */
  today: string
  /**
   * Default requester of a new request, and its created_by on insert.
   */
  user: string
}

/** What designers, writers and photographers are asked for, who does it, and what is late. */
export function CreativeRequestsPanel({ today, user }: CreativeRequestsPanelProps) {
  const { lang } = useLanguage()
  // updateRow, insertRow and deleteRow remain in source, along with what listState needs to
  // describe the state of the list.
  const { exists, rows, ...source } = useOptionalTenantTable('marketing_creative_requests')
  // Only the form field is taken. The table has no campaign column, so the rows need no joined
  // names and go to the list unchanged.
  const { field } = useCampaignNames()
  const columns = useMemo(() => requestColumns(lang), [lang])
  // Rebuilt when the acting user changes, because the name is captured as the default requester.
  const fields = useMemo(() => requestFields(field, user), [field, user])

  // Late needs all three: still open, a due date, and that date before today. A request in review
  // with yesterday's date is late; one due today is not, nor is a finished or rejected one,
  // however old its date. The same test colours the rows of the list, so the tile counts exactly
  // the requests that can appear in rose.
  const isLate = (request: MarketingCreativeRequest) =>
    isOpenRequest(request) && request.due_date !== null && request.due_date < today
  const late = rows.filter(isLate).length
  // Requests without an assignee are gathered under this label, which is translated here because
  // openWorkload knows no language. Open requests for "Studio", " Studio " and nobody give Studio
  // 2 and Unassigned 1, since names are trimmed before they are grouped. Done and rejected
  // requests add nothing, so somebody with only those has no bar.
  const workload = openWorkload(rows, pickLang({ ar: 'غير مسند', en: 'Unassigned' }, lang))
  // The workload card is drawn only if at least one request is open. Its bars count all open
  // requests of the table, whatever the list above is filtered to.
  return (
    <div className="grid grid-cols-1 gap-3">
      <CrudListScreen<MarketingCreativeRequest, (typeof fields)[number]>
        id="creative"
        title={{ ar: 'طلبات التصميم', en: 'Creative requests' }}
        subtitle={{
          ar: 'طلبات داخلية للتصميم والفيديو وكتابة المحتوى والتصوير بأولوية وموعد ومسؤول، مع المتأخر وتوزيع العمل.',
          en: 'Internal requests for design, video, copywriting and photography with priority, deadline and assignee, plus overdue and workload reporting.',
        }}
        newLabel={{ ar: 'طلب جديد', en: 'New request' }}
        notEnabled={exists === false}
        sqlFile={SQL_MARKETING}
        {...listState(source)}
        kpis={[
          {
            id: 'open',
            icon: Palette,
            value: formatInt(rows.filter(isOpenRequest).length),
            label: pickLang({ ar: 'طلبات مفتوحة', en: 'Open requests' }, lang),
          },
          {
            id: 'late',
            icon: CalendarClock,
            value: formatInt(late),
            warn: late > 0,
            label: pickLang({ ar: 'متأخرة', en: 'Overdue' }, lang),
          },
        ]}
        fields={fields}
        rows={rows}
        columns={columns}
        rowClass={request => (isLate(request) ? 'bg-rose-50' : undefined)}
        searchKeys={['title', 'assignee', 'requester']}
        statusKey="status"
        statusOptions={optionsOf(CREATIVE_STATUSES)}
        exportName="creative-requests"
        emptyText={{ ar: 'لا توجد طلبات بعد.', en: 'No requests yet.' }}
        rowActions={[EDIT_ACTION]}
        onSave={(record, request) =>
          request ? source.updateRow(request.id, record) : source.insertRow({ ...record, created_by: user })
        }
        onDelete={({ id }) => source.deleteRow(id)}
      />
      {workload.length > 0 && (
        <DashCard testId="creative-load" title={pickLang({ ar: 'العمل المفتوح', en: 'Open workload' }, lang)}>
          <BarList rows={workload} fmt={formatInt} />
        </DashCard>
      )}
    </div>
  )
}

/**
 * The panel passes no validate function, so required marks and option lists are all that this form
 * states about valid input. The assignee has no default, unlike the requester: until somebody is
 * chosen, a new request counts as unassigned in the workload.
 */
const requestFields = (campaign: ReturnType<typeof useCampaignNames>['field'], user: string) =>
  [
    { key: 'title', label: { ar: 'العنوان', en: 'Title' }, required: true },
    {
      key: 'kind',
      label: { ar: 'النوع', en: 'Kind' },
      type: 'select',
      options: optionsOf(CREATIVE_KINDS),
      required: true,
      default: 'graphic',
    },
    campaign,
    { key: 'requester', label: { ar: 'مقدم الطلب', en: 'Requester' }, type: 'person', default: user },
    { key: 'assignee', label: { ar: 'المسؤول', en: 'Assignee' }, type: 'person' },
    {
      key: 'priority',
      label: { ar: 'الأولوية', en: 'Priority' },
      type: 'select',
      options: optionsOf(CREATIVE_PRIORITIES),
      required: true,
      default: 'normal',
    },
    { key: 'due_date', label: { ar: 'الاستحقاق', en: 'Due' }, type: 'date' },
    {
      key: 'status',
      label: { ar: 'الحالة', en: 'Status' },
      type: 'select',
      options: optionsOf(CREATIVE_STATUSES),
      required: true,
      default: 'new',
    },
    { key: 'deliverables', label: { ar: 'المطلوب تسليمه', en: 'Deliverables' }, type: 'textarea' },
    { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
  ] satisfies CrudField<MarketingCreativeRequest>[]

/**
 * Labels carry both languages, but lang is still needed for the texts that are looked up while a
 * cell is made: kind, priority and status.
 */
const requestColumns = (lang: Lang): ReportColumn<MarketingCreativeRequest>[] => [
  {
    key: 'title',
    label: { ar: 'الطلب', en: 'Request' },
    strong: true,
    // Title and kind on one line, where render puts the kind below the title. A video request
    // called Launch reads "Launch — Video" in English.
    text: ({ title, kind }) => `${title} — ${pickLang(CREATIVE_KINDS[kind], lang)}`,
    render: ({ title, kind }) => (
      <>
        <span className="block w-fit">{title}</span>
        <span className="font-normal text-slate-500 text-xs">{pickLang(CREATIVE_KINDS[kind], lang)}</span>
      </>
    ),
  },
  { key: 'assignee', label: { ar: 'المسؤول', en: 'Assignee' }, text: ({ assignee }) => assignee ?? '—' },
  {
    key: 'priority',
    label: { ar: 'الأولوية', en: 'Priority' },
    // The stored priority is a key such as high, so it is turned into its label before it is
    // shown.
    text: ({ priority }) => pickLang(CREATIVE_PRIORITIES[priority], lang),
  },
  { key: 'due_date', label: { ar: 'الاستحقاق', en: 'Due' }, ltr: true, text: row => row.due_date ?? '—' },
  statusColumn(CREATIVE_STATUSES, lang),
]
