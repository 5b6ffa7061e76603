import { DataTable } from '../foundation/kit/DataTable'
import { EmptyState } from '../foundation/kit/EmptyState'
import { NotLoaded } from '../foundation/kit/NotLoaded'
import { SortableTable } from '../foundation/kit/SortableTable'
import { cardCls, stackedTableCls, tableCls } from '../foundation/kit/theme'
import { showToast } from '../foundation/kit/toasts'
import type { ReportColumn } from '../foundation/reports/columns'
import { useLanguage } from '../foundation/text/language'
import { SAR } from '../foundation/text/numbers'
import { Sample } from './Sample'
import { type SampleInvoice, sampleInvoices } from './samples'

export const INVOICE_COLUMNS: ReportColumn<SampleInvoice>[] = [
  { key: 'number', label: { ar: 'الرقم', en: 'Number' }, ltr: true },
  { key: 'customer', label: { ar: 'العميل', en: 'Customer' } },
  { key: 'city', label: { ar: 'المدينة', en: 'City' } },
  { key: 'date', label: { ar: 'التاريخ', en: 'Date' }, ltr: true },
  { key: 'total', label: { ar: 'الإجمالي', en: 'Total' }, type: 'money', total: 'sum' },
  { key: 'balance', label: { ar: 'المتبقي', en: 'Balance' }, type: 'money', total: 'sum' },
]

const few = sampleInvoices(6)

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
              <tr key={row.id}>
                <td className={tableCls.cell}>
                  <bdi dir="ltr">{row.number}</bdi>
                </td>
                <td className={tableCls.cell}>
                  <bdi>{row.customer}</bdi>
                </td>
                <td className={tableCls.cell}>{row.city}</td>
                <td className={tableCls.cell}>{row.date}</td>
                <td className={`${tableCls.cell} ${tableCls.number}`}>{SAR(row.total)}</td>
              </tr>
            )}
          </SortableTable>
        </div>
      </Sample>
      <Sample ar="جدول يصبح بطاقات على الهاتف" en="Table that turns into cards on a phone">
        <table className={stackedTableCls.table}>
          <thead className={stackedTableCls.head}>
            <tr>
              {INVOICE_COLUMNS.slice(0, 4).map(({ key, label }) => (
                <th key={key} scope="col" className={`${tableCls.heading} text-start`}>
                  {typeof label === 'string' ? label : label[lang]}
                </th>
              ))}
            </tr>
          </thead>
          <tbody className={stackedTableCls.body}>
            {few.slice(1, 4).map(row => (
              <tr key={row.id} className={stackedTableCls.row}>
                {INVOICE_COLUMNS.slice(0, 4).map(({ key, label }) => (
                  <td
                    key={key}
                    data-label={typeof label === 'string' ? label : label[lang]}
                    className={stackedTableCls.cell}
                  >
                    <bdi>{Reflect.get(row, key) ?? '—'}</bdi>
                  </td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </Sample>
      <div className="grid gap-6 sm:grid-cols-2">
        <Sample ar="بلا سجلات" en="No records">
          <div className={cardCls}>
            <DataTable cols={INVOICE_COLUMNS} rows={[]} empty={none} />
          </div>
        </Sample>
        <Sample ar="قائمة فارغة" en="Empty list">
          <div className={cardCls}>
            <EmptyState text={none} />
          </div>
        </Sample>
        <Sample ar="قائمة لم تُقرأ" en="List that could not be read">
          <NotLoaded id="kit-list" onRetry={() => showToast(t('ss_loading'), 'info')} />
        </Sample>
      </div>
    </>
  )
}
