import type { CashboxMovement, SupplierPayment } from '../foundation/backend/schema'
import { sharedTables } from '../foundation/backend/sharedTables'
import { showToast } from '../foundation/kit/toasts'
import { fillTemplate } from '../foundation/text/fillTemplate'
import type { Translate } from '../foundation/text/language'
import { num } from '../foundation/text/numbers'
import { COLLECTION_PREFIX } from '../reports/debtAging'

export interface CustomerPayment {
  amount: number | string
  method: CashboxMovement['method']
  date: string
}

export type SupplierPaymentDraft = Pick<SupplierPayment, 'supplier_name' | 'method' | 'date'> &
  Partial<Pick<SupplierPayment, 'purchase_id' | 'ref' | 'note'>> & { amount: number | string }

/** Books money that a customer paid. Statements and debt ages find it by these very words. */
export async function recordCustomerPayment(customer: string, payment: CustomerPayment): Promise<boolean> {
  const movement = await sharedTables.cashbox.actions.insertRow({
    description: `${COLLECTION_PREFIX}${customer}`,
    amount: Math.abs(num(payment.amount)),
    method: payment.method,
    ref: '',
    date: payment.date,
  })
  return movement !== null
}

/** Records a payment to a supplier and takes the money out of the cash book: both, or neither. */
export async function paySupplier(draft: SupplierPaymentDraft, actorName: string, t: Translate): Promise<boolean> {
  const amount = num(draft.amount)
  const payment = await sharedTables.supplier_payments.actions.insertRow({ ...draft, amount, created_by: actorName })
  if (!payment) return false

  const movement = await sharedTables.cashbox.actions.insertRow({
    description: `سداد للمورد: ${draft.supplier_name}`,
    amount: -Math.abs(amount),
    method: draft.method,
    ref: draft.ref || '',
    date: draft.date,
  })
  if (movement) return true
  if (!(await sharedTables.supplier_payments.actions.deleteRow(payment.id))) {
    showToast(fillTemplate(t('supplier_payment_half'), { name: draft.supplier_name }))
  }
  return false
}
