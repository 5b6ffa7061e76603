import type { PurchaseOrder } from '../../foundation/backend/schema'
import { CANCELLED } from '../../foundation/records/cancelled'
import type { StatusTable } from '../../foundation/records/statuses'
import { invoiceTotals } from '../../foundation/tax/invoiceMaths'
import { VAT_PERCENT } from '../../foundation/tax/vatRate'
import { uid } from '../../foundation/text/uid'
import type { PurchaseLine } from '../jsonColumns'

export type PoStatus = PurchaseOrder['status']

/** The steps of an order, one after the other. */
export const PO_STATUS_FLOW: readonly PoStatus[] = ['draft', 'awaiting_approval', 'dispatched', 'received']

export const PO_STATUS_LABELS: StatusTable<PoStatus> = {
  draft: { ar: 'مسودة', en: 'Draft', tone: 'none' },
  awaiting_approval: { ar: 'بانتظار موافقة المورد', en: 'Awaiting Vendor Approval', tone: 'warn' },
  dispatched: { ar: 'تم شحن البضاعة', en: 'Items Dispatched', tone: 'info' },
  received: { ar: 'مُستلمة بالكامل', en: 'Fully Received', tone: 'good' },
  cancelled: CANCELLED,
}

/** Nothing follows the last step, nor what is none of them. */
export function nextPoStatus(status: string): PoStatus | undefined {
  const at = (PO_STATUS_FLOW as readonly string[]).indexOf(status)
  return at < 0 ? undefined : PO_STATUS_FLOW[at + 1]
}

export const newPurchaseLine = (): PurchaseLine => ({
  id: uid(),
  item_code: '',
  description: '',
  qty: 1,
  unit_price: 0,
  tax_rate: VAT_PERCENT,
})

/** What the lines of a purchase come to, in its own currency: priced as those of an invoice, to the halala. */
export function purchaseTotals(lines: readonly Omit<PurchaseLine, 'id' | 'item_code' | 'description'>[]) {
  const { subtotal, vat, total } = invoiceTotals(lines)
  return { subtotal, vat, total }
}
