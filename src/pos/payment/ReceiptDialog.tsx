import { Plus, Printer } from 'lucide-react'
import { useMemo } from 'react'
import { CheckField } from '../../foundation/forms/CheckField'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { dialogBarCls } from '../../foundation/kit/theme'
import { DOC_LABELS } from '../../foundation/tax/docLabels'
import { invoiceKind } from '../../foundation/tax/taxDataIssues'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import type { ReceiptModel } from '../offlineOutbox/receipt'
import { receiptCode } from '../offlineOutbox/receiptHtml'
import { POS_TOUCH_BUTTON } from '../pieces/tiles'
import { paymentText } from './texts'

const QR_SIZE = 92

interface ReceiptDialogProps {
  /** Of the sale that was just completed. */
  model: ReceiptModel | null | undefined
  autoPrint: boolean
  setAutoPrint: (on: boolean) => void
  onPrint: () => void
  onNew: () => void
  onClose: () => void
}

export function ReceiptDialog({ model, autoPrint, setAutoPrint, onPrint, onNew, onClose }: ReceiptDialogProps) {
  const { t, lang } = useLanguage()
  if (!model) return null
  return (
    <Modal open title={paymentText(lang, 'completed')} onClose={onClose}>
      <div data-testid="pos-receipt">
        {model.change > 0 && (
          // A long receipt scrolls, and this is counted out first.
          <p className="mb-3 flex flex-wrap items-baseline justify-between gap-x-3 rounded-xl bg-emerald-50 px-4 py-2 text-emerald-900">
            {paymentText(lang, 'change_due')}
            <strong className="text-5xl">{SAR(model.change)}</strong>
          </p>
        )}
        <ReceiptPreview model={model} />
        <CheckField
          label={paymentText(lang, 'auto_print')}
          checked={autoPrint}
          onChange={setAutoPrint}
          className="mt-3 min-h-11 items-center!"
        />
        <div className={dialogBarCls}>
          <button
            type="button"
            data-testid="receipt-print"
            onClick={onPrint}
            className={`${POS_TOUCH_BUTTON} border border-slate-300 bg-white text-slate-700 hover:bg-slate-50`}
          >
            <Printer aria-hidden className="size-5" />
            {t('print')}
          </button>
          <button
            type="button"
            data-testid="receipt-new"
            // biome-ignore lint/a11y/noAutofocus: Enter goes on to the next customer
            autoFocus
            // The Enter that completed the sale may still be held down.
            onKeyDown={event => event.repeat && event.preventDefault()}
            // So may the second half of a double click come only now.
            onClick={event => event.detail < 2 && onNew()}
            className={`${POS_TOUCH_BUTTON} grow bg-brand text-white hover:bg-brand-dark`}
          >
            <Plus aria-hidden className="size-5" />
            {paymentText(lang, 'new_sale')}
          </button>
        </div>
      </div>
    </Modal>
  )
}

const Rule = () => <hr className="my-2 border-slate-300 border-dashed" />

function ReceiptPreview({ model }: { model: ReceiptModel }) {
  const { lang } = useLanguage()
  const { company, number, lines, totals, change, provisional } = model
  const code = useMemo(() => receiptCode(model, QR_SIZE), [model])
  return (
    <div className="mx-auto w-75 max-w-full rounded-lg border border-slate-400 border-dashed bg-white p-4 text-sm text-slate-900">
      <div className="text-center">
        <p className="font-bold">
          <bdi>{company.name}</bdi>
        </p>
        {company.vat && (
          <p>
            {paymentText(lang, 'vat_number')}: <bdi dir="ltr">{company.vat}</bdi>
          </p>
        )}
        <p>{DOC_LABELS[lang][invoiceKind({ customer_tax_number: model.customerVat })]}</p>
        <p dir="ltr" data-testid="receipt-number" className="font-bold">
          {number}
        </p>
      </div>
      <Rule />
      {lines.map((line, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the lines of a receipt never change
        <div key={place} className="flex items-baseline justify-between gap-3">
          <span className="min-w-0 break-words">
            <bdi>{line.name}</bdi> <span className="text-slate-500">×{formatInt(line.qty)}</span>
          </span>
          <span className="shrink-0">{SAR(line.total)}</span>
        </div>
      ))}
      <Rule />
      <Sum label={paymentText(lang, 'vat')} amount={totals.vat} />
      <Sum label={paymentText(lang, 'total')} amount={totals.total} className="font-bold text-base" />
      {change > 0 && <Sum label={paymentText(lang, 'change')} amount={change} className="font-bold text-emerald-700" />}
      {code && (
        <img
          src={`data:image/svg+xml,${encodeURIComponent(code)}`}
          alt="QR"
          width={QR_SIZE}
          height={QR_SIZE}
          className="mx-auto mt-3"
        />
      )}
      {provisional && (
        <div data-testid="pos-receipt-provisional" className="mt-3 text-center text-amber-900">
          <p>{paymentText(lang, 'provisional')}</p>
          <p dir="ltr" className="font-bold">
            {number}
          </p>
        </div>
      )}
    </div>
  )
}

const Sum = ({ label, amount, className = '' }: { label: string; amount: number; className?: string }) => (
  <div className={`flex items-baseline justify-between gap-3 ${className}`}>
    <span>{label}</span>
    <span>{SAR(amount)}</span>
  </div>
)
