import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { RowConfirmButton } from '../../foundation/forms/RowConfirmButton'
import { StepButton } from '../../foundation/forms/StepButton'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { OneLine } from '../../foundation/kit/OneLine'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import { shownName } from '../../foundation/text/storedNames'
import { cartTotals, type PosCart } from '../offlineOutbox/cart'
import { POS_TOUCH_BUTTON } from '../pieces/tiles'
import { cartText } from './texts'

/** A sale that waits for its customer. */
export interface HeldSale {
  id: string
  /** The local time of day at which it was held, "HH:MM". */
  at: string
  cart: PosCart
  /** The cashier who held it, where that is known. */
  by?: string
}

interface HeldSalesDialogProps {
  held: readonly HeldSale[]
  onClose: () => void
  /** Nothing else can be pressed until what these give is over. */
  onRecall: (sale: HeldSale) => unknown
  onDrop: (sale: HeldSale) => unknown
}

export function HeldSalesDialog({ held, onClose, onRecall, onDrop }: HeldSalesDialogProps) {
  const { t, lang } = useLanguage()
  const [busy, setBusy] = useState(false)

  async function run(action: (sale: HeldSale) => unknown, sale: HeldSale) {
    setBusy(true)
    try {
      await action(sale)
    } finally {
      setBusy(false)
    }
  }

  return (
    <Modal open title={cartText(lang, 'held_sales')} onClose={onClose}>
      <div data-testid="pos-held">
        {held.length === 0 && <EmptyNote text={cartText(lang, 'none_held')} />}
        <ul className="divide-y divide-slate-100">
          {held.map(sale => (
            <li key={sale.id} className="flex flex-wrap items-center justify-end gap-2 py-2">
              <div className="min-w-0 grow basis-36">
                <OneLine text={shownName(sale.cart.customer, lang)} className="font-semibold text-slate-900" />
                <p className="text-slate-600 text-sm">
                  {fillCounts(cartText(lang, 'lines'), { n: sale.cart.lines.length })} ·{' '}
                  {SAR(cartTotals(sale.cart).total)} · {ltr(sale.at)}
                </p>
              </div>
              <StepButton
                testId={`held-recall-${sale.id}`}
                disabled={busy}
                onStep={() => run(onRecall, sale)}
                look={`${POS_TOUCH_BUTTON} bg-brand text-white not-disabled:hover:bg-brand-dark`}
              >
                {cartText(lang, 'recall')}
              </StepButton>
              <RowConfirmButton
                testId={`held-drop-${sale.id}`}
                label={t('delete')}
                icon={Trash2}
                disabled={busy}
                onConfirm={() => run(onDrop, sale)}
                look={`${POS_TOUCH_BUTTON} px-3! text-rose-700 not-disabled:hover:bg-rose-50`}
              />
            </li>
          ))}
        </ul>
      </div>
    </Modal>
  )
}
