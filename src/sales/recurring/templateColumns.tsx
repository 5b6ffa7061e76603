import type { RecurringTemplate } from '../../foundation/backend/schema'
import { saveErrorText } from '../../foundation/forms/saveMessages'
import { TwoLines } from '../../foundation/kit/TwoLines'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { StatusBadge, statusColumn } from '../../foundation/records/statuses'
import { fillCounts } from '../../foundation/text/fillCounts'
import type { Lang } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import { pickLang } from '../../foundation/text/pickLang'
import { FREQUENCY_LABELS, MANAGED_STATUS_TEXT, MODE_TEXT, TEMPLATE_STATUS_TEXT } from './labels'
import { templateText } from './managerTexts'
import type { TemplateStatus } from './schedule'
import { isOpenEnded } from './templateChecks'

export interface ListedTemplate extends RecurringTemplate {
  state: TemplateStatus
  next: string | null
  invoice_total: number
}

type Column = ReportColumn<ListedTemplate>

const NAME: Column = {
  key: 'title',
  label: { ar: 'القالب', en: 'Template' },
  strong: true,
  text: ({ title, customer_name }) => `${title} — ${customer_name}`,
  render: ({ title, customer_name }) => <TwoLines main={title} more={customer_name} atLeast={12} />,
}
const ISSUED: Column = {
  key: 'runs_done',
  label: { ar: 'أُصدر', en: 'Issued' },
  ltr: true,
  text: ({ runs_done, max_runs }) => (max_runs === null ? runs_done : `${runs_done} / ${max_runs}`),
}

const frequencyOf = ({ frequency }: ListedTemplate, lang: Lang) => pickLang(FREQUENCY_LABELS[frequency], lang)
const worthOf = (template: ListedTemplate, lang: Lang) =>
  `${frequencyOf(template, lang)} · ${SAR(template.invoice_total)}`

/** Where templates aren't managed. */
export const basicColumns = (lang: Lang): Column[] => [
  NAME,
  {
    key: 'frequency',
    label: { ar: 'التكرار', en: 'Repeats' },
    text: template => frequencyOf(template, lang),
  },
  { key: 'invoice_total', label: { ar: 'قيمة الفاتورة', en: 'Invoice total' }, type: 'money' },
  ISSUED,
  { key: 'next', label: { ar: 'الإصدار القادم', en: 'Next' }, type: 'date', ltr: true },
  { ...statusColumn(TEMPLATE_STATUS_TEXT, lang, ({ state }: ListedTemplate) => state), key: 'state', card: 'plain' },
]

function endOf(template: ListedTemplate, lang: Lang): string {
  const { end_date, max_runs } = template
  if (end_date) return ltr(end_date)
  if (max_runs !== null) return fillCounts(templateText(lang, 'after'), { n: max_runs })
  return isOpenEnded(template) ? templateText(lang, 'open') : '—'
}

/** Why a template is paused, and until when. */
function Pause({ pause_reason, paused_until, lang }: ListedTemplate & { lang: Lang }) {
  const reason = saveErrorText(pause_reason ?? '', lang)
  return (
    <span className="mt-0.5 block text-slate-600 text-xs md:max-w-44">
      <span title={reason} className="block md:truncate">
        {reason}
      </span>
      {paused_until && <bdi dir="ltr">→ {paused_until}</bdi>}
    </span>
  )
}

export const managedColumns = (lang: Lang): Column[] => [
  NAME,
  {
    key: 'frequency',
    label: { ar: 'التكرار والقيمة', en: 'Repeats · value' },
    card: 'plain',
    text: template => worthOf(template, lang),
    render: template => (
      <>
        <span className="md:hidden">{worthOf(template, lang)}</span>
        <span className="max-md:hidden">
          <TwoLines main={frequencyOf(template, lang)} more={SAR(template.invoice_total)} />
        </span>
      </>
    ),
  },
  {
    key: 'mode',
    label: { ar: 'الوضع', en: 'Mode' },
    text: ({ mode }) => MODE_TEXT[mode ?? 'remind'][lang],
    render: ({ mode }) => <StatusBadge of={MODE_TEXT} status={mode ?? 'remind'} />,
  },
  ISSUED,
  { key: 'next', label: { ar: 'القادم', en: 'Next' }, type: 'date', ltr: true },
  {
    key: 'end_date',
    label: { ar: 'النهاية', en: 'Ends' },
    text: template => endOf(template, lang),
    render: template => (
      <span className={isOpenEnded(template) ? 'text-amber-800' : undefined}>{endOf(template, lang)}</span>
    ),
  },
  {
    key: 'state',
    label: { ar: 'الحالة', en: 'Status' },
    card: 'plain',
    text: ({ state }) => MANAGED_STATUS_TEXT[state][lang],
    render: template => (
      <>
        <StatusBadge of={MANAGED_STATUS_TEXT} status={template.state} />
        {template.state === 'paused' && <Pause {...template} lang={lang} />}
      </>
    ),
  },
]
