import { Printer } from 'lucide-react'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { dialogBarCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { interruptedMessage } from '../offlineOutbox/messages'
import type { ReceiptModel } from '../offlineOutbox/receipt'
import { printPosReceipt } from '../offlineOutbox/receiptHtml'
import { screenText } from './texts'

interface InterruptedSalesProps {
  receipts: ReceiptModel[]
  logo?: string | null
  onClose: () => void
}

/** Sales whose page died before their receipt came up. Nobody may sell the same basket again. */
export function InterruptedSales({ receipts, logo, onClose }: InterruptedSalesProps) {
  const { lang } = useLanguage()
  return (
    <Modal open title={screenText(lang, 'interrupted')} onClose={onClose}>
      <div data-testid="pos-interrupted">
        <p className="text-slate-800 leading-7">{interruptedMessage(receipts, lang)}</p>
        <ul className="mt-3 divide-y divide-slate-100">
          {receipts.map(receipt => (
            <li key={receipt.number} className="flex items-center justify-between gap-3 py-2">
              <span>
                <bdi dir="ltr">{receipt.number}</bdi>
                <b className="block text-lg">{SAR(receipt.totals.total)}</b>
              </span>
              <button
                type="button"
                onClick={() => printPosReceipt(receipt, { lang, logo })}
                className={secondaryBtnCls}
              >
                <Printer aria-hidden className="size-4" />
                {screenText(lang, 'print')}
              </button>
            </li>
          ))}
        </ul>
        <div className={dialogBarCls}>
          <button type="button" data-testid="pos-interrupted-close" onClick={onClose} className={primaryBtnCls}>
            {screenText(lang, 'go_on')}
          </button>
        </div>
      </div>
    </Modal>
  )
}
