import { useState } from 'react'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { failureReason } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/notices/toasts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { joinNames } from '../../foundation/text/joinNames'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import type { PosCart } from '../offlineOutbox/cart'
import { type ConfirmedPayment, createCheckout } from '../offlineOutbox/checkout'
import { outcomeMessage } from '../offlineOutbox/messages'
import type { PosCheckoutPayload } from '../offlineOutbox/posInvoice'
import type { ReceiptModel } from '../offlineOutbox/receipt'
import { sellNow } from '../offlineOutbox/sendSale'
import type { PosCheckoutResult } from '../offlineOutbox/syncOutbox'
import { posCheckoutLegacy } from './legacyCheckout'
import type { OpenTill } from './openTill'
import { screenText } from './texts'

/** Shows on all screens what a sale changed. */
export function takeSold({ invoice, movements, items }: PosCheckoutResult): void {
  sharedTables.invoices.actions.takeRows([invoice])
  sharedTables.cashbox.actions.takeRows(movements)
  sharedTables.inventory.actions.takeRows(items)
}

/** Sells a cart, and gives the receipt. Null when nothing was sold, which the cashier was told. */
export function useCheckout(till: OpenTill) {
  const { lang } = useLanguage()
  const [checkOut] = useState(() => createCheckout(sellNow))
  const { tenant, items, sales, outbox } = till

  async function sellByHand(payload: PosCheckoutPayload): Promise<ReceiptModel | null> {
    try {
      const { receipt, sale, failures } = await posCheckoutLegacy(payload, lang)
      if (sale) sales.take(sale)
      if (failures.length > 0) {
        const values = { number: ltr(receipt.number), list: joinNames(failures, lang) }
        showToast(fillTemplate(screenText(lang, 'partly_booked'), values))
      }
      return receipt
    } catch (error) {
      showToast(failureReason(error, lang))
      return null
    }
  }

  return async function posCheckout(cart: PosCart, paid: ConfirmedPayment): Promise<ReceiptModel | null> {
    const place = { ...till, numbering: tenantContext.get().numbering }
    const outcome = await checkOut({ tenant, cart, paid, place, items })
    if (outcome.kind === 'missing') return sellByHand(outcome.payload)

    const message = outcomeMessage(outcome, lang)
    if (message) showToast(message.text, message.kind)
    if (outcome.kind === 'booked') {
      takeSold(outcome.booked)
      sales.take(outcome.booked.sale)
      // The network is back, which browsers don't always notice.
      if (outbox.summary.pending > 0) outbox.upload()
    }
    outbox.refresh()
    return 'receipt' in outcome ? outcome.receipt : null
  }
}
