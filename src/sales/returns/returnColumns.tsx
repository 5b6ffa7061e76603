import type { SalesReturn } from '../../foundation/backend/schema'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { statusColumn } from '../../foundation/records/statuses'
import type { Lang } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { formatInt, num } from '../../foundation/text/numbers'
import { pickLang } from '../../foundation/text/pickLang'
import { RETURN_STATUS_TEXT } from './texts'

export const CONDITIONS = {
  yes: { ar: 'سليمة وتعود للمخزون', en: 'Good — back to stock' },
  no: { ar: 'تالفة (لا تعود للمخزون)', en: 'Damaged — not restocked' },
}

export const REASON = { ar: 'سبب الإرجاع', en: 'Reason' }
export const CONDITION = { ar: 'حالة البضاعة', en: 'Goods condition' }

export const returnColumns = (lang: Lang): ReportColumn<SalesReturn>[] => [
  { key: 'number', label: { ar: 'الرقم', en: 'No.' }, strong: true, ltr: true },
  { key: 'invoice_number', label: { ar: 'الفاتورة', en: 'Invoice' }, ltr: true },
  { key: 'customer_name', label: { ar: 'العميل', en: 'Customer' } },
  { key: 'total', label: { ar: 'المبلغ', en: 'Amount' }, type: 'money' },
  {
    key: 'credit_note_number',
    label: { ar: 'الإشعار الدائن', en: 'Credit note' },
    ltr: true,
    text: row => row.credit_note_number || '—',
  },
  statusColumn(RETURN_STATUS_TEXT, lang),
]

const textOfLine = ({ qty, description }: SalesReturn['lines'][number]) =>
  apart(`${description} ×${formatInt(num(qty))}`)

/** What an approver gives money back for. */
export const returnDetails = (lang: Lang): ReportColumn<SalesReturn>[] => [
  {
    key: 'lines',
    label: { ar: 'البنود', en: 'Lines' },
    text: ({ lines }) => lines.map(textOfLine).join('، '),
    // As one text they stand where their line begins, in whatever language they are written.
    render: ({ lines }) => <span className="whitespace-pre-line">{lines.map(textOfLine).join('\n')}</span>,
  },
  { key: 'reason', label: REASON },
  { key: 'restock', label: CONDITION, text: ({ restock }) => pickLang(CONDITIONS[restock ?? 'yes'], lang) },
  { key: 'created_by', label: { ar: 'طلبه', en: 'Requested by' } },
  { key: 'decided_by', label: { ar: 'صاحب القرار', en: 'Decided by' } },
]
