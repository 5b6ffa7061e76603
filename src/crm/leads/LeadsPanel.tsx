/*
 * Lists leads, moves them through their stages and turns them into customers. Ordinary edits and
 * stage changes go straight to the table, while a conversion runs through the function passed in
 * and leaves an attempt behind. The notice above the list is derived from that attempt together
 * with the current row of the lead. If the customer existed before, the notice offers a second
 * conversion that links the lead to them. Once a lead has a customer, it can no longer be edited
 * or deleted here.
 */
import { CalendarClock, Percent, Target, TrendingUp } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Customer, Lead, MarketingCampaign } from '../../foundation/backend/schema'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { listState } from '../../foundation/backend/useTenantTable'
import { findAmong } from '../../foundation/forms/FindInput'
import { StepButton } from '../../foundation/forms/StepButton'
import { StepNotice, type Told } from '../../foundation/kit/notices/StepNotice'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { StatusBadge, statusColumn } from '../../foundation/records/statuses'
import { useStore } from '../../foundation/store'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { pickLang } from '../../foundation/text/pickLang'
import { campaignNames, useCampaigns } from '../../marketing/marketingTables'
import { CRM_LEAD_CONSTANTS } from './leadConstants'
import { leadSummary } from './leadFigures'
import { canConvertLead, isOpenLead, leadIssues, leadScore, nextLeadStatus } from './leadRules'
import { useLeads } from './leadTable'
import { leadText } from './texts'

interface LeadsPanelProps {
  today: string
  /** Who works: new leads are theirs. */
  user: string
  /** Fails when no customer was made; one that was there before leaves the lead without one, unless it is given. */
  onConvert: (lead: Lead, known?: Customer) => Promise<{ lead: Lead; customer: Customer }>
}

/**
 * Describes the latest conversion only. It is absent before the first one and while another is
 * running, and it is gone when the panel closes.
 */
interface Attempt {
  lead: Lead
  /** The customer that the lead became, or was before. */
  known?: Customer
  /** The lead was to be linked to a customer that was there before. */
  links: boolean
}

/** What the user knows a lead by. */
export const leadName = ({ company, name }: Pick<Lead, 'company' | 'name'>): string => company?.trim() || name

/** Whoever may become a customer: what to hope of them, when to ask again, and the step that makes them one. */
export function LeadsPanel({ today, user, onConvert }: LeadsPanelProps) {
  const { lang } = useLanguage()
  const { exists, rows: leads, ...source } = useLeads()
  const { rows: campaigns } = useCampaigns()
  // The setting must be exactly true; while it is unknown, the form gets an empty list of
  // campaigns and leaves the field out.
  const takesCampaign = useStore(tenantContext, ({ leadCampaigns }) => leadCampaigns === true)
  const [attempt, setAttempt] = useState<Attempt>()

  const figures = useMemo(() => leadSummary(leads, today), [leads, today])
  const columns = useMemo(() => leadColumns(lang, today), [lang, today])
  const fields = useMemo(
    () => leadFields({ user, today, campaigns: takesCampaign ? campaigns : [] }),
    [user, today, takesCampaign, campaigns],
  )

  // Success is read from the row in the table, not from the answer to the conversion. If that
  // answer got lost but the row arrives with a customer, the notice still turns to success.
  // Without an attempt no id matches, and this is false.
  const isWon = leads.some(({ id, customer_id }) => id === attempt?.lead.id && customer_id !== null)
  const told = useMemo(() => attempt && conversionNotice(attempt, isWon, lang), [attempt, isWon, lang])

  // Does nothing when no stage follows, and confirms only after the update has succeeded.
  async function advance(lead: Lead) {
    const status = nextLeadStatus(lead.status)
    if (status && (await source.updateRow(lead.id, { status }))) tellSaved(leadName(lead))
  }

  // Runs both the first attempt and the linking. Without a customer the lead is simply to be
  // converted; with one, it is to be linked to that customer.
  async function convert(lead: Lead, customer?: Customer) {
    // Removes the notice of the last attempt, so that an old outcome doesn't stand there while the
    // new one is pending.
    setAttempt(undefined)
    let known: Customer | undefined
    // The table takes only a lead from this callback. The customer in the same answer would be
    // lost, so it is carried out through the outer variable.
    await source.changeRow(async () => {
      const answer = await onConvert(lead, customer)
      known = answer.customer
      return answer.lead
    })
    // The customer stays undefined if the conversion failed before answering, which is how the
    // notice tells a failure from a customer who was there before. The lead kept here is the one
    // from before the conversion; its id is enough to find the current row.
    setAttempt({ lead, known, links: customer !== undefined })
  }

  return (
    <CrudListScreen
      id="crm-leads"
      title={{ ar: 'العملاء المحتملون', en: 'Leads' }}
      subtitle={{
        ar: 'سجّل كل فرصة قبل أن تصبح عميلاً: المصدر والمرحلة والقيمة المتوقعة والمتابعة القادمة، ثم حوّلها بضغطة واحدة.',
        en: 'Capture every opportunity before it becomes a customer: source, stage, expected value and next follow-up, then convert it in one click.',
      }}
      newLabel={{ ar: 'عميل محتمل جديد', en: 'New lead' }}
      notEnabled={exists === false}
      sqlFile={CRM_LEAD_CONSTANTS.sqlFile}
      {...listState(source)}
      early={source.early}
      banner={
        <StepNotice
          testId="crm-leads-msg"
          told={told}
          action={
            !isWon &&
            attempt?.known && (
              <StepButton
                testId="crm-leads-link"
                onStep={() => convert(attempt.lead, attempt.known)}
                look={`${secondaryBtnCls} shrink-0`}
              >
                {leadText(lang, 'link')}
              </StepButton>
            )
          }
        />
      }
      kpis={[
        { id: 'open', icon: Target, label: leadText(lang, 'open_leads'), value: formatInt(figures.open) },
        { id: 'forecast', icon: TrendingUp, label: leadText(lang, 'weighted'), value: SAR(figures.forecast) },
        { id: 'conversion', icon: Percent, label: leadText(lang, 'win_rate'), value: `${figures.conversion}%` },
        {
          id: 'overdue',
          icon: CalendarClock,
          label: leadText(lang, 'late_follow_ups'),
          value: formatInt(figures.overdue),
          warn: figures.overdue > 0,
        },
      ]}
      fields={fields}
      validate={values => {
        // The fault's key picks the message; a lead without faults passes the empty result
        // through.
        const fault = leadIssues(values)
        return fault && CRM_LEAD_CONSTANTS.leadFaults[fault]
      }}
      rows={leads}
      columns={columns}
      searchKeys={['name', 'company', 'phone', 'assigned_to']}
      statusKey="status"
      statusOptions={optionsOf(CRM_LEAD_CONSTANTS.statuses)}
      exportName="leads"
      emptyText={{ ar: 'لا يوجد عملاء محتملون بعد.', en: 'No leads yet.' }}
      rowActions={[
        {
          key: 'next',
          label: { ar: 'المرحلة التالية', en: 'Next stage' },
          // The step that would lead to 'won' is hidden, because a lead is won by converting it
          // and not by a mere change of status.
          show: lead => isOpenLead(lead) && nextLeadStatus(lead.status) !== 'won',
          onClick: advance,
        },
        {
          key: 'convert',
          label: { ar: 'تحويل إلى عميل', en: 'Convert to customer' },
          show: canConvertLead,
          // Passes the lead alone. A second argument would be taken for a customer to link to.
          onClick: lead => convert(lead),
        },
        { ...EDIT_ACTION, show: ({ customer_id }) => !customer_id },
      ]}
      onSave={(record, lead) => {
        // A missing value is saved as 0, so that sums have a number to work with. The reason for a
        // loss is kept only with the status 'lost': a lead set from 'lost' back to 'new' has its
        // old reason cleared, even if the form still holds it.
        const entered = {
          ...record,
          est_value: record.est_value ?? 0,
          lost_reason: record.status === 'lost' ? record.lost_reason : null,
        }
        // An edit leaves the creator alone; only a new lead records who made it.
        if (lead) return source.updateRow(lead.id, entered)
        return source.insertRow({ ...entered, created_by: user })
      }}
      onDelete={({ id }) => source.deleteRow(id)}
      canDelete={({ customer_id }) => !customer_id}
    />
  )
}

/** What came of a conversion. An answer that was lost shows in the lead itself. */
function conversionNotice({ lead, known, links }: Attempt, isWon: boolean, lang: Lang): Told {
  // Suppose the customer existed before: the row has no customer yet but one is known, so the tone
  // is 'warn' and the link button shows. After linking, the row has a customer and links is true,
  // so the text is 'linked'. With neither a customer in the row nor a known one, the conversion
  // failed. The order matters, since a success has a known customer too.
  const name = apart(known?.name ?? leadName(lead))
  if (isWon) return { tone: 'good', text: fillTemplate(leadText(lang, links ? 'linked' : 'converted'), { name }) }
  if (known) return { tone: 'warn', text: fillTemplate(leadText(lang, 'customer_exists'), { name }) }
  return { tone: 'risk', text: leadText(lang, 'not_converted') }
}

interface LeadFieldsInput {
  user: string
  today: string
  campaigns: MarketingCampaign[]
}

/**
 * The campaign field appears only if there are campaigns to offer. The list passed in is empty
 * when the workspace doesn't use them for leads.
 */
function leadFields({ user, today, campaigns }: LeadFieldsInput) {
  const { statuses, sources, lossReasons } = CRM_LEAD_CONSTANTS
  // Takes 'won' out of the stages on offer, which leaves conversion as the way to win a lead.
  const { won, ...chosenByHand } = statuses
  const names = campaignNames(campaigns)
  const campaign = {
    key: 'campaign_id',
    label: { ar: 'الحملة التسويقية', en: 'Marketing campaign' },
    find: findAmong(
      campaigns
        .filter(({ status }) => status !== 'cancelled')
        .map(({ id, name }) => ({ value: id, label: names.get(id) ?? name })),
    ),
    // Names come from all campaigns, but the search offers only those not cancelled. A lead that
    // was tied to a campaign before its cancellation thus still shows the name.
    nameOf: (id: string) => names.get(id),
  } satisfies CrudField<Lead>
  return [
    { key: 'name', label: { ar: 'اسم جهة الاتصال', en: 'Contact name' }, required: true },
    { key: 'company', label: { ar: 'الشركة / المنشأة', en: 'Company' } },
    { key: 'phone', label: { ar: 'الجوال', en: 'Phone' }, type: 'tel' },
    { key: 'email', label: { ar: 'البريد الإلكتروني', en: 'Email' }, type: 'email' },
    { key: 'city', label: { ar: 'المدينة', en: 'City' } },
    {
      key: 'source',
      label: { ar: 'المصدر', en: 'Source' },
      type: 'select',
      options: optionsOf(sources),
      default: 'other',
    },
    {
      key: 'status',
      label: { ar: 'المرحلة', en: 'Stage' },
      type: 'select',
      options: optionsOf(chosenByHand),
      required: true,
      default: 'new',
    },
    { key: 'est_value', label: { ar: 'القيمة المتوقعة', en: 'Expected value' }, type: 'number' },
    { key: 'assigned_to', label: { ar: 'المسؤول', en: 'Owner' }, type: 'person', default: user },
    { key: 'next_follow_up', label: { ar: 'المتابعة القادمة', en: 'Next follow-up' }, type: 'date', default: today },
    {
      key: 'lost_reason',
      label: { ar: 'سبب الخسارة (عند الخسارة)', en: 'Loss reason (if lost)' },
      type: 'select',
      options: optionsOf(lossReasons),
    },
    ...(campaigns.length > 0 ? [campaign] : []),
    { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
  ] satisfies CrudField<Lead>[]
}

function leadColumns(lang: Lang, today: string): ReportColumn<Lead>[] {
  const { statuses, sources, heat } = CRM_LEAD_CONSTANTS
  // The dates are compared as text, which is right for year-month-day order. A follow-up due
  // yesterday is late, one due today isn't, and neither a closed lead nor one without a date ever
  // is.
  const isLate = (lead: Lead) => isOpenLead(lead) && lead.next_follow_up !== null && lead.next_follow_up < today
  return [
    {
      key: 'company',
      label: { ar: 'العميل المحتمل', en: 'Lead' },
      strong: true,
      text: leadName,
      // The contact's name gets a line of its own only where the company took the first one.
      // Without a company the two are equal and the name appears once.
      render: lead => (
        <>
          <span className="block w-fit">{leadName(lead)}</span>
          {leadName(lead) !== lead.name && <bdi className="font-normal text-slate-500 text-xs">{lead.name}</bdi>}
        </>
      ),
    },
    {
      key: 'source',
      label: { ar: 'المصدر', en: 'Source' },
      // A lead without a source is shown as 'other', which is also the form's default.
      text: ({ source }) => pickLang(sources[source ?? 'other'], lang),
    },
    { key: 'est_value', label: { ar: 'القيمة', en: 'Value' }, type: 'money', total: 'sum' },
    {
      key: 'next_follow_up',
      label: { ar: 'المتابعة', en: 'Follow-up' },
      ltr: true,
      text: lead => lead.next_follow_up,
      // Marks a late date in red and shows a dash where there is none; the plain text above stays
      // null in that case.
      render: lead => (
        <span className={isLate(lead) ? 'font-semibold text-rose-700' : ''}>{lead.next_follow_up ?? '—'}</span>
      ),
    },
    {
      key: 'heat',
      label: { ar: 'الحرارة', en: 'Heat' },
      // The column's value is the numeric score, while the cell shows the temperature that comes
      // with it. A closed lead has a dash in place of a badge.
      value: lead => leadScore(lead, today).score,
      render: lead => {
        const { temp } = leadScore(lead, today)
        return temp === 'closed' ? '—' : <StatusBadge of={heat} status={temp} />
      },
    },
    { ...statusColumn(statuses, lang), label: { ar: 'المرحلة', en: 'Stage' } },
  ]
}
