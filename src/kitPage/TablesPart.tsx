/*
 * Shows the kit's tables with records and without them, and the notices that take the place of a
 * list. One set of columns describes the invoices for the data table, the sortable table and the
 * table without rows. The data table gets its cells from the columns alone, while the sortable
 * table is handed a function that writes each row itself. The retry button of the unread list only
 * raises a toast.
 */
import { Plus } from 'lucide-react'
import { EmptyState } from '../foundation/kit/notices/EmptyState'
import { showToast } from '../foundation/kit/notices/toasts'
import { NotLoaded } from '../foundation/kit/screens/NotLoaded'
import { cardCls, secondaryBtnCls, stackedTableCls, tableCls } from '../foundation/kit/theme'
import type { ReportColumn } from '../foundation/lists/table/columns'
import { DataTable } from '../foundation/lists/table/DataTable'
import { SortableTable } from '../foundation/lists/table/SortableTable'
import { useLanguage } from '../foundation/text/language'
import { SAR } from '../foundation/text/numbers'
import { Sample } from './Sample'
import { type SampleInvoice, sampleInvoices } from './samples'

/**
 * The order matters beyond this constant: the sortable table takes the first five entries, and its
 * handwritten cells follow the same order. Moving or inserting a column here means changing those
 * cells too, or figures end up under the wrong heading. Balance stays last, so the slice leaves it
 * out.
 */
export const INVOICE_COLUMNS: ReportColumn<SampleInvoice>[] = [
  { key: 'number', label: { ar: 'الرقم', en: 'Number' }, ltr: true, card: 'plain' },
  { key: 'customer', label: { ar: 'العميل', en: 'Customer' }, card: 'name' },
  { key: 'city', label: { ar: 'المدينة', en: 'City' }, card: 'none' },
  { key: 'date', label: { ar: 'التاريخ', en: 'Date' }, ltr: true, card: 'plain' },
  { key: 'total', label: { ar: 'الإجمالي', en: 'Total' }, type: 'money', total: 'sum', strong: true },
  { key: 'balance', label: { ar: 'المتبقي', en: 'Balance' }, type: 'money', total: 'sum' },
]

/**
 * Six rows bring in each sample customer once, including the one without a city. Their totals add
 * up to 119,478 and their balances to 95,490, as two of the six are paid.
 */
const few = sampleInvoices(6)

/**
 * Rows of the sortable table repeat by hand what the columns would give: the stacked classes, the
 * city's `data-label` and the figure's `data-part`. The `bdi` elements keep Arabic and Latin names
 * from reordering the text around them.
 */
export function TablesPart() {
  const { t, lang } = useLanguage()
  const none = lang === 'en' ? 'No invoices yet' : 'لا توجد فواتير بعد'
  return (
    <>
      <Sample ar="جدول البيانات" en="Data table">
        <div className={cardCls}>
          <DataTable cols={INVOICE_COLUMNS} rows={few} empty={none} />
        </div>
      </Sample>
      <Sample ar="جدول بصفوف خاصة" en="Table with rows of its own">
        <div className={cardCls}>
          <SortableTable columns={INVOICE_COLUMNS.slice(0, 5)} rows={few.slice(0, 3)} testId="kit-sortable">
            {row => (
              <tr key={row.id} className={stackedTableCls.row}>
                <td className={stackedTableCls.cell}>
                  <bdi dir="ltr">{row.number}</bdi>
                </td>
                <td className={stackedTableCls.cell}>
                  <bdi>{row.customer}</bdi>
                </td>
                <td data-label={lang === 'en' ? 'City' : 'المدينة'} className={stackedTableCls.cell}>
                  {row.city}
                </td>
                <td className={stackedTableCls.cell}>{row.date}</td>
                <td data-part="figure" className={`${stackedTableCls.cell} ${tableCls.number}`}>
                  {SAR(row.total)}
                </td>
              </tr>
            )}
          </SortableTable>
        </div>
      </Sample>
      <div className="grid gap-6 sm:grid-cols-2">
        <Sample ar="بلا سجلات" en="No records">
          <div className={cardCls}>
            <DataTable cols={INVOICE_COLUMNS} rows={[]} empty={none} />
          </div>
        </Sample>
        <Sample ar="قائمة فارغة" en="Empty list">
          <div className={cardCls}>
            <EmptyState
              text={none}
              hint={lang === 'en' ? 'What you sell is invoiced here.' : 'هنا تُصدر فواتير ما تبيعه.'}
              action={
                <button type="button" className={secondaryBtnCls}>
                  <Plus aria-hidden className="size-4" />
                  {t('new_invoice')}
                </button>
              }
            />
          </div>
        </Sample>
        <Sample ar="قائمة لم تُقرأ" en="List that could not be read">
          <NotLoaded id="kit-list" onRetry={() => showToast(t('ss_loading'), 'info')} />
        </Sample>
      </div>
    </>
  )
}
