import { Printer } from 'lucide-react'
import { useMemo } from 'react'
import type { PosSale } from '../../foundation/backend/schema'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { receiptMinute } from '../offlineOutbox/receipt'
import { shiftText } from './texts'

interface ShiftSalesDialogProps {
  /** Of the open shift, the newest first. */
  sales: PosSale[]
  onReprint: (sale: PosSale) => void
  onClose: () => void
}

const salesColumns = (lang: Lang, onReprint: ShiftSalesDialogProps['onReprint']): ReportColumn<PosSale>[] => [
  {
    key: 'invoice_number',
    label: shiftText(lang, 'invoice'),
    // The customer's receipt can bear the number of a device that had no network.
    text: ({ invoice_number, provisional_no }) => [invoice_number, provisional_no].filter(Boolean).join(' · '),
    ltr: true,
  },
  {
    key: 'created_at',
    label: shiftText(lang, 'time'),
    text: ({ created_at }) => receiptMinute(created_at).slice(-5),
    ltr: true,
  },
  { key: 'customer_name', label: shiftText(lang, 'customer') },
  { key: 'cash_amount', label: shiftText(lang, 'cash'), type: 'money' },
  { key: 'card_amount', label: shiftText(lang, 'card'), type: 'money' },
  { key: 'total', label: shiftText(lang, 'total'), type: 'money', strong: true },
  {
    key: 'receipt',
    label: '',
    noExport: true,
    card: 'plain',
    render: sale =>
      sale.receipt && (
        <button
          type="button"
          data-testid={`reprint-${sale.invoice_number}`}
          onClick={() => onReprint(sale)}
          className={`${secondaryBtnCls} ${compactBtnCls}`}
        >
          <Printer aria-hidden className="size-3.5" />
          {shiftText(lang, 'receipt')}
        </button>
      ),
  },
]

/** What the open shift has sold, each with its receipt to print again. */
export function ShiftSalesDialog({ sales, onReprint, onClose }: ShiftSalesDialogProps) {
  const { lang } = useLanguage()
  const columns = useMemo(() => salesColumns(lang, onReprint), [lang, onReprint])
  return (
    <Modal open wide title={shiftText(lang, 'sales_title')} onClose={onClose}>
      <div data-testid="pos-shift-sales" className="-my-5 -ms-5 -me-(--page-end)">
        <DataTable noSort cols={columns} rows={sales} empty={shiftText(lang, 'no_sales')} />
      </div>
    </Modal>
  )
}
