/*
 * Lists follow-ups with their state, the person to contact and the actions to finish, snooze or
 * edit them. Stored rows are first put into an order that holds while the screen is open, then
 * each gets a state worked out from today's date and a contact from the phone figures or the
 * leads. These additions exist for display only; writes send just the changed or entered fields.
 * Counts by state and the number of due leads are computed from the same rows, and a notice leads
 * over to the leads when any are due.
 */
import { CalendarCheck, CalendarClock, CalendarDays, CircleCheck } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Customer, FollowUp, Lead } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { Notice } from '../../foundation/kit/notices/Notice'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import type { People } from '../../foundation/records/peopleFinder'
import { statusColumn } from '../../foundation/records/statuses'
import { callLink } from '../../foundation/reference/phoneNumbers'
import { fillCounts } from '../../foundation/text/fillCounts'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { codeOrder } from '../../foundation/text/order'
import { pickLang } from '../../foundation/text/pickLang'
import {
  dueLeads,
  type FollowUpState,
  followUpCounts,
  followUpIssues,
  followUpState,
  snoozedDate,
  workingPlace,
} from './followUps'
import { leadName } from './LeadsPanel'
import { CRM_LEAD_CONSTANTS } from './leadConstants'
import { isOpenLead } from './leadRules'
import { useLeads } from './leadTable'
import { leadText } from './texts'

interface FollowUpsPanelProps {
  customers: People<Customer>
  today: string
  /** Who works: new follow-ups are theirs. */
  user: string
  /** Opens the leads. */
  onLeads: () => void
}

/**
 * State and contact are worked out on each pass and never saved, so they can't fall behind the
 * date, the lead or the phone number.
 */
interface ListedFollowUp extends FollowUp {
  state: FollowUpState
  /** Whom it is with, and where they answer. */
  contact?: Pick<Customer, 'name' | 'phone'>
}

/** What was promised to leads and customers, by the day on which it is due. */
export function FollowUpsPanel({ customers, today, user, onLeads }: FollowUpsPanelProps) {
  const { t, lang } = useLanguage()
  const { exists, rows: followUps, ...source } = useOptionalTenantTable('crm_tasks')
  const { rows: leads } = useLeads()

  // The parameter is null until the follow-ups table is known to exist, and an empty object from
  // then on.
  const phones = useFigures('follow_up_phones', exists ? {} : null)
  // While the phone numbers aren't there, an empty record stands in: customers show by name
  // without a number, and leads are complete already.
  const contacts = useMemo(() => contactsOf(phones.figures ?? {}, leads), [phones.figures, leads])
  const rows = useWorkingOrder(followUps)
  // Adds the derived fields to copies, which leaves the table's own rows untouched.
  const listed = useMemo(
    () => rows.map(one => ({ ...one, state: followUpState(one, today), contact: contacts(one) })),
    [rows, today, contacts],
  )
  const counts = useMemo(() => followUpCounts(followUps, today), [followUps, today])
  // The follow-ups go in along with the leads, so saving one can change how many leads the notice
  // counts.
  const due = useMemo(() => dueLeads(leads, followUps, today).length, [leads, followUps, today])
  const columns = useMemo(() => followUpColumns(lang), [lang])
  const fields = useMemo(() => followUpFields({ customers, leads, today, user }), [customers, leads, today, user])

  // Confirms only after the update has succeeded. The title is the one the row had when the action
  // was clicked.
  async function change({ id, title }: FollowUp, changes: Partial<FollowUp>) {
    if (await source.updateRow(id, changes)) tellSaved(title)
  }

  // Goes by the stored status, not by the derived state. An overdue follow-up is still open and
  // keeps its actions; one marked done loses all three.
  const isOpen = ({ status }: FollowUp) => status === 'open'
  const figure = (state: FollowUpState, icon: typeof CalendarClock) => ({
    id: state,
    icon,
    value: counts[state],
    warn: state === 'overdue' && counts[state] > 0,
    label: pickLang(CRM_LEAD_CONSTANTS.followUpStates[state], lang),
  })

  return (
    <CrudListScreen
      id="crm-tasks"
      title={{ ar: 'المتابعات والمهام', en: 'Follow-ups & tasks' }}
      subtitle={{
        ar: 'اتصالات وزيارات ورسائل واتساب واجتماعات: لا تخسر صفقة بسبب متابعة منسية. المتأخرة تظهر بالأحمر.',
        en: 'Calls, visits, WhatsApp or meetings: never lose a deal to a forgotten follow-up. Overdue items show in red.',
      }}
      newLabel={{ ar: 'متابعة جديدة', en: 'New follow-up' }}
      notEnabled={exists === false}
      sqlFile={CRM_LEAD_CONSTANTS.sqlFile}
      {...listState(source)}
      banner={
        due > 0 && (
          <Notice
            tone="info"
            testId="crm-tasks-leads"
            action={
              <button type="button" onClick={onLeads} className={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}>
                {t('view')}
              </button>
            }
          >
            {fillCounts(leadText(lang, 'leads_due'), { n: formatInt(due) })}
          </Notice>
        )
      }
      kpis={[
        figure('overdue', CalendarClock),
        figure('today', CalendarCheck),
        figure('upcoming', CalendarDays),
        figure('done', CircleCheck),
      ]}
      fields={fields}
      validate={values => {
        // Yields the key of a fault, which picks the message to show. Without a fault the empty
        // result is passed on as it is.
        const fault = followUpIssues(values)
        return fault && CRM_LEAD_CONSTANTS.followUpFaults[fault]
      }}
      rows={listed}
      columns={columns}
      rowClass={({ state }) => (state === 'overdue' ? 'bg-rose-50' : undefined)}
      searchKeys={['title', 'customer_name', 'assigned_to']}
      statusKey="state"
      statusOptions={optionsOf(CRM_LEAD_CONSTANTS.followUpStates)}
      exportName="followups"
      emptyText={{ ar: 'لا توجد متابعات.', en: 'No follow-ups.' }}
      rowActions={[
        {
          key: 'done',
          label: { ar: 'تم', en: 'Done' },
          show: isOpen,
          // Status and time of completion go in one update, so that neither is saved without the
          // other. The time is a full UTC timestamp, unlike the plain due date.
          onClick: one => change(one, { status: 'done', done_at: new Date().toISOString() }),
        },
        {
          key: 'snooze',
          label: { ar: 'تأجيل أسبوع', en: 'Snooze 1 week' },
          show: isOpen,
          // Both the old due date and today go in, since a follow-up may be long overdue when it
          // is snoozed.
          onClick: one => change(one, { due_date: snoozedDate(one.due_date, today) }),
        },
        { ...EDIT_ACTION, show: isOpen },
      ]}
      onSave={async (record, followUp) => {
        // An edit sends only the form's fields, so status and creator stay as they were. A new one
        // starts open under the worker's name; these two come after the spread and would win over
        // fields of the same name.
        const saved = await (followUp
          ? source.updateRow(followUp.id, record)
          : source.insertRow({ ...record, status: 'open', created_by: user }))
        // It may be with a customer whom nobody followed up before.
        if (saved && record.customer_name) phones.retry()
        return saved
      }}
      onDelete={({ id }) => source.deleteRow(id)}
      canDelete={({ status }) => status !== 'done'}
    />
  )
}

/**
 * What is due longest first. Whatever becomes of a follow-up meanwhile, it keeps its place until the screen opens again,
 * so that no other one comes under the finger that closes it.
 */
function useWorkingOrder(followUps: FollowUp[]): FollowUp[] {
  // A map kept in state but changed in place: filling it causes no further render, and the initial
  // function makes just one for each time the screen is mounted.
  const [places] = useState(() => new Map<string, string>())
  // A follow-up gets its sort key when first seen, and later versions of the same id reuse it. One
  // that is snoozed by a week thus still sorts by the key made from its earlier data, while a
  // newly added one gets a key on arrival.
  return useMemo(() => {
    const placeOf = (one: FollowUp) => {
      const place = places.get(one.id) ?? workingPlace(one)
      places.set(one.id, place)
      return place
    }
    // The first map makes a new array, so sorting doesn't reorder the array that belongs to the
    // table.
    return followUps
      .map(one => ({ one, place: placeOf(one) }))
      .sort((a, b) => codeOrder(a.place, b.place))
      .map(({ one }) => one)
  }, [followUps, places])
}

/**
 * Returns a lookup instead of a result, so that the index of leads is built once for all rows. A
 * customer's name takes precedence over a lead, with a null phone if none is known for the id.
 * Without a customer the lead itself serves as contact; if that isn't found either, the result is
 * undefined and the cell shows a dash.
 */
function contactsOf(phones: Record<string, string>, leads: Lead[]) {
  const leadOf = new Map(leads.map(lead => [lead.id, lead]))
  return ({ customer_id, customer_name, lead_id }: FollowUp): ListedFollowUp['contact'] =>
    customer_name ? { name: customer_name, phone: phones[customer_id ?? ''] ?? null } : leadOf.get(lead_id ?? '')
}

/**
 * The form needs what the panel needs, except for the way to the leads, plus the leads to choose
 * from.
 */
interface FollowUpFieldsInput extends Omit<FollowUpsPanelProps, 'onLeads'> {
  leads: Lead[]
}

/**
 * Title, type and due date are required. The lead and the customer are each optional here, so any
 * rule about the two together has to come from followUpIssues. Choosing a customer fills two
 * fields: the id, and the name under nameKey.
 */
function followUpFields({ customers, leads, today, user }: FollowUpFieldsInput) {
  return [
    { key: 'title', label: { ar: 'المطلوب', en: 'What to do' }, required: true },
    {
      key: 'kind',
      label: { ar: 'النوع', en: 'Type' },
      type: 'select',
      options: optionsOf(CRM_LEAD_CONSTANTS.followUpKinds),
      required: true,
      default: 'call',
    },
    {
      key: 'due_date',
      label: { ar: 'تاريخ الاستحقاق', en: 'Due date' },
      type: 'date',
      required: true,
      default: today,
    },
    { key: 'assigned_to', label: { ar: 'المسؤول', en: 'Assigned to' }, type: 'person', default: user },
    {
      key: 'lead_id',
      label: { ar: 'العميل المحتمل', en: 'Lead' },
      type: 'select',
      // An older follow-up keeps the lead that it was made for.
      options: ({ lead_id }) =>
        leads.filter(lead => isOpenLead(lead) || lead.id === lead_id).map(lead => ({ v: lead.id, l: leadName(lead) })),
    },
    {
      key: 'customer_id',
      label: { ar: 'أو عميل حالي', en: 'Or existing customer' },
      type: 'customer',
      nameKey: 'customer_name',
      among: customers,
    },
    { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
  ] satisfies CrudField<ListedFollowUp>[]
}

function followUpColumns(lang: Lang): ReportColumn<ListedFollowUp>[] {
  const { followUpKinds, followUpStates } = CRM_LEAD_CONSTANTS
  return [
    { key: 'title', label: { ar: 'المتابعة', en: 'Follow-up' }, strong: true },
    {
      key: 'kind',
      label: { ar: 'النوع', en: 'Type' },
      text: ({ kind }) => pickLang(followUpKinds[kind], lang),
      card: 'plain',
    },
    {
      key: 'customer_name',
      label: { ar: 'مع', en: 'With' },
      card: 'plain',
      // The cell as plain text. Missing parts are dropped before joining, so a contact without a
      // phone gives just the name and no contact gives an empty text.
      text: ({ contact }) => [contact?.name, contact?.phone].filter(Boolean).join(' '),
      render: ({ contact }) => (contact ? <Contact {...contact} /> : '—'),
    },
    { key: 'due_date', label: { ar: 'الاستحقاق', en: 'Due' }, ltr: true, card: 'plain' },
    { ...statusColumn(followUpStates, lang, ({ state }: ListedFollowUp) => state), card: 'figure' },
  ]
}

/** A tap on the number calls it. */
const Contact = ({ name, phone }: Pick<Customer, 'name' | 'phone'>) => (
  <>
    <bdi className="max-md:me-2 md:block md:w-fit">{name}</bdi>
    {phone && (
      <a
        href={callLink(phone)}
        dir="ltr"
        className="inline-block text-brand text-xs underline max-md:py-1.5 max-md:text-sm"
      >
        {phone}
      </a>
    )}
  </>
)
