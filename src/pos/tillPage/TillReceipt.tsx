import { Plus, Printer } from 'lucide-react'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { dialogBarCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { interruptedMessage } from '../offlineOutbox/messages'
import type { ReceiptModel } from '../offlineOutbox/receipt'
import { printPosReceipt } from '../offlineOutbox/receiptHtml'
import { POS_TOUCH_BUTTON } from '../pieces/tiles'
import { tillText } from './texts'

interface TillReceiptProps {
  model: ReceiptModel
  /** Its page died before anybody saw this, so the basket could be sold once more. */
  wasInterrupted?: boolean
  onClose: () => void
}

/** What the cashier needs between two customers: the change, and the receipt. */
export function TillReceipt({ model, wasInterrupted = false, onClose }: TillReceiptProps) {
  const { lang } = useLanguage()
  return (
    <Modal open title={tillText(lang, 'saved')} onClose={onClose}>
      <div data-testid="till-receipt">
        {wasInterrupted && (
          <Notice tone="warn" role="alert" className="mb-3">
            {interruptedMessage([model], lang)}
          </Notice>
        )}
        <p className="text-slate-700">
          {tillText(lang, 'provisional_no')}:{' '}
          <bdi dir="ltr" data-testid="till-prov" className="font-bold text-slate-900">
            {model.number}
          </bdi>
        </p>
        <p className="mt-3 flex flex-wrap items-baseline justify-between gap-x-3 font-bold text-slate-900">
          <span className="text-lg">{tillText(lang, 'total')}</span>
          <span className="text-4xl">{SAR(model.totals.total)}</span>
        </p>
        {model.change > 0 && (
          <p className="mt-3 flex flex-wrap items-baseline justify-between gap-x-3 rounded-xl bg-emerald-50 px-4 py-3 font-bold text-emerald-900">
            <span className="text-lg">{tillText(lang, 'change')}:</span>
            <span className="text-5xl">{SAR(model.change)}</span>
          </p>
        )}
        <p className="mt-3 text-slate-600 text-sm">{tillText(lang, 'official_later')}</p>
        <div className={dialogBarCls}>
          <button
            type="button"
            data-testid="till-print"
            onClick={() => printPosReceipt(model, { lang })}
            className={`${POS_TOUCH_BUTTON} min-h-14 border border-slate-300 bg-white text-slate-700 hover:bg-slate-50`}
          >
            <Printer aria-hidden className="size-5" />
            {tillText(lang, 'print')}
          </button>
          <button
            type="button"
            data-testid="till-new"
            // biome-ignore lint/a11y/noAutofocus: Enter goes on to the next customer
            autoFocus
            // The Enter that confirmed the payment may still be held down.
            onKeyDown={event => event.repeat && event.preventDefault()}
            onClick={onClose}
            className={`${POS_TOUCH_BUTTON} min-h-14 grow bg-brand text-white hover:bg-brand-dark`}
          >
            <Plus aria-hidden className="size-5" />
            {tillText(lang, 'new_sale')}
          </button>
        </div>
      </div>
    </Modal>
  )
}
