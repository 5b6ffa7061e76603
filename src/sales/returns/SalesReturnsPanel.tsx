import { Banknote, Clock, ListChecks } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { SalesReturn } from '../../foundation/backend/schema'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { failureReason, isOutage, tellFailure } from '../../foundation/forms/saveMessages'
import { StepNotice, type Told } from '../../foundation/kit/notices/StepNotice'
import { showToast } from '../../foundation/kit/notices/toasts'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import type { CrudField, FormValues } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { canMove, statusColumn } from '../../foundation/records/statuses'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { formatInt, num, SAR, textOf } from '../../foundation/text/numbers'
import { pickLang } from '../../foundation/text/pickLang'
import { uid } from '../../foundation/text/uid'
import { SQL_INVENTORY_RETURNS, stockFailure, stockOpError } from '../../inventory/stockOperations'
import { salesReturnErrors } from './salesReturnErrors'
import { completeReturn, decideReturn, findInvoice, requestReturn, returnableLines } from './salesReturnSteps'
import { RETURN_STATUS_TEXT, salesReturnText } from './texts'

interface SalesReturnsPanelProps {
  /** Who asks and decides. */
  user?: string
  /** Whether the user decides on returns. */
  canApprove: boolean
  /** Issues the credit note of a return. The cashier's screen also writes the refund into its shift. */
  complete?: typeof completeReturn
  /** The shift of the till that asks, whose register pays what is returned. */
  shiftId?: string | null
}

const CONDITIONS = {
  yes: { ar: 'سليمة وتعود للمخزون', en: 'Good — back to stock' },
  no: { ar: 'تالفة (لا تعود للمخزون)', en: 'Damaged — not restocked' },
}
const REASON = { ar: 'سبب الإرجاع', en: 'Reason' }
const CONDITION = { ar: 'حالة البضاعة', en: 'Goods condition' }

const linesOf = ({ lines }: FormValues): SalesReturn['lines'] => (Array.isArray(lines) ? lines : [])

/** Goods that customers bring back: asked for, approved, and given back by a credit note. */
export function SalesReturnsPanel(props: SalesReturnsPanelProps) {
  const { user = 'admin', canApprove, complete = completeReturn, shiftId = null } = props
  const { lang } = useLanguage()
  const { exists, rows, ...source } = useOptionalTenantTable('sales_returns')
  const [told, setTold] = useState<Told>()
  const [fields] = useState(requestFields)
  const columns = useMemo(() => returnColumns(lang), [lang])
  const details = useMemo(() => returnDetails(lang), [lang])

  const count = (wanted: SalesReturn['status']) => rows.filter(({ status }) => status === wanted).length
  const completed = rows.filter(({ status }) => status === 'completed')
  const decide = (row: SalesReturn, approved: boolean) => source.changeRow(() => decideReturn(row, approved, user))

  async function issue(row: SalesReturn) {
    try {
      const { returned, note, paidBy, lacks } = await complete(row, user)
      source.takeRows([returned])
      const values = { number: ltr(note.number ?? ''), cashier: apart(paidBy ?? ''), lacks: SAR(lacks) }
      const outcome = lacks > 0 ? 'drawer_short' : paidBy ? 'drawer_pays' : 'issued'
      setTold({ tone: lacks > 0 ? 'warn' : 'good', text: fillTemplate(salesReturnText(lang, outcome), values) })
    } catch (error) {
      // A notice above the list would move it under the finger that tries again.
      if (isOutage(error)) return tellFailure(error)
      // Somebody else may have been first.
      source.refresh()
      setTold({ tone: 'risk', text: `${salesReturnText(lang, 'not_issued')} ${stockFailure(error, lang)}` })
    }
  }

  return (
    <CrudListScreen
      id="sreturns"
      title={{ ar: 'مرتجعات المبيعات', en: 'Sales returns' }}
      subtitle={{
        ar: 'طلب إرجاع من عميل ← موافقة ← إصدار إشعار دائن تلقائيًا (يعيد المخزون ويعكس الأثر المالي).',
        en: 'Customer return request → approval → credit note issued automatically (restocks and reverses the financial effect).',
      }}
      newLabel={{ ar: 'طلب مرتجع', en: 'New return' }}
      notEnabled={exists === false}
      sqlFile={SQL_INVENTORY_RETURNS}
      {...listState(source)}
      banner={<StepNotice told={told} testId="sreturns-msg" />}
      kpis={[
        { id: 'requested', icon: Clock, label: salesReturnText(lang, 'awaiting'), value: count('requested') },
        { id: 'approved', icon: ListChecks, label: salesReturnText(lang, 'approved_ones'), value: count('approved') },
        {
          id: 'value',
          icon: Banknote,
          label: salesReturnText(lang, 'returned_value'),
          value: SAR(completed.reduce((sum, { total }) => sum + (total ?? 0), 0)),
        },
      ]}
      fields={fields}
      prefill={() => ({ id: uid() })}
      validate={values =>
        salesReturnErrors(linesOf(values))
          .map(key => stockOpError(key, lang))
          .join('، ')
      }
      rows={rows}
      columns={columns}
      details={details}
      searchKeys={['number', 'invoice_number', 'customer_name']}
      statusKey="status"
      statusOptions={optionsOf(RETURN_STATUS_TEXT)}
      exportName="sales-returns"
      emptyText={{ ar: 'لا توجد طلبات مرتجع.', en: 'No return requests.' }}
      rowActions={[
        {
          key: 'approve',
          label: { ar: 'موافقة', en: 'Approve' },
          show: ({ status }) => canApprove && canMove(RETURN_STATUS_TEXT, status, 'approved'),
          onClick: row => decide(row, true),
        },
        {
          key: 'reject',
          label: { ar: 'رفض', en: 'Reject' },
          show: ({ status }) => canApprove && canMove(RETURN_STATUS_TEXT, status, 'rejected'),
          onClick: row => decide(row, false),
        },
        {
          key: 'issue',
          label: { ar: 'إصدار الإشعار الدائن', en: 'Issue credit note' },
          show: ({ status }) => canApprove && canMove(RETURN_STATUS_TEXT, status, 'completed'),
          onClick: issue,
        },
      ]}
      onSave={(record, _, { id }) => {
        const asked = { id: textOf(id), number: '', status: 'requested', created_by: user, shift_id: shiftId } as const
        return source.insertRow({ ...record, ...asked, lines: record.lines ?? [] }, requestReturn)
      }}
      onDelete={row => source.deleteRow(row.id)}
      canDelete={({ status }) => status === 'requested' || status === 'rejected'}
    />
  )
}

function requestFields() {
  let invoice: unknown
  return [
    {
      key: 'invoice_id',
      label: { ar: 'الفاتورة', en: 'Invoice' },
      required: true,
      find: findInvoice,
      onChange(chosen, fill) {
        invoice = chosen
        fill({ lines: [] })
        if (chosen === '') return
        returnableLines(String(chosen)).then(
          // Another invoice may have been chosen meanwhile.
          lines => invoice === chosen && fill({ lines: lines.map(line => ({ ...line, qty: '' })) }),
          error => showToast(failureReason(error)),
        )
      },
    },
    { key: 'reason', label: REASON, required: true },
    {
      key: 'restock',
      label: CONDITION,
      type: 'select',
      required: true,
      default: 'yes',
      options: optionsOf(CONDITIONS),
    },
    {
      key: 'lines',
      label: { ar: 'البنود', en: 'Lines' },
      type: 'lines',
      fixed: true,
      hidden: values => !values.invoice_id,
      cols: [
        { key: 'description', label: { ar: 'البند', en: 'Line' }, readOnly: true },
        { key: 'max', label: { ar: 'المتاح للإرجاع', en: 'Returnable' }, type: 'number', readOnly: true },
        { key: 'qty', label: { ar: 'الكمية المرتجعة', en: 'Return qty' }, type: 'number' },
      ],
    },
  ] satisfies CrudField<SalesReturn>[]
}

const returnColumns = (lang: Lang): ReportColumn<SalesReturn>[] => [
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
const returnDetails = (lang: Lang): ReportColumn<SalesReturn>[] => [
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
