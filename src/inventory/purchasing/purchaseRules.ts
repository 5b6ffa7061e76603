import type { PurchaseOrder } from '../../foundation/backend/schema'
import { invoiceTotals } from '../../foundation/tax/invoiceMaths'
import type { TextKey } from '../../foundation/text/dictionary'
import { uid } from '../../foundation/text/uid'
import type { PurchaseLine } from '../jsonColumns'

export type PoStatus = PurchaseOrder['status']

/** The steps of an order, one after the other. */
export const PO_STATUS_FLOW: readonly PoStatus[] = ['draft', 'awaiting_approval', 'dispatched', 'received']

export const PO_STATUS_LABELS: Record<PoStatus, TextKey> = {
  draft: 'po_status_draft',
  awaiting_approval: 'po_status_awaiting',
  dispatched: 'po_status_dispatched',
  received: 'po_status_received',
}

/** Nothing follows the last step, nor what is none of them. */
export function nextPoStatus(status: string): PoStatus | undefined {
  const at = (PO_STATUS_FLOW as readonly string[]).indexOf(status)
  return at < 0 ? undefined : PO_STATUS_FLOW[at + 1]
}

export const newPurchaseLine = (): PurchaseLine => ({
  ...{ id: uid(), item_code: '', description: '' },
  ...{ qty: 1, unit_price: 0, tax_rate: 15 },
})

/** What the lines of a purchase come to, in its own currency: priced as those of an invoice, to the halala. */
export function purchaseTotals(lines: readonly Omit<PurchaseLine, 'id' | 'item_code' | 'description'>[]) {
  const { subtotal, vat, total } = invoiceTotals(lines)
  return { subtotal, vat, total }
}
