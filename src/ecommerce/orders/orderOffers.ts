import type { EcomOrderFin } from '../../foundation/backend/schema'

type OfferedMoney = Pick<
  EcomOrderFin,
  'fulfil_status' | 'payment_method' | 'total' | 'paid_amount' | 'refunded_amount' | 'invoice_id' | 'cod_collected'
>

/** What can be done now with the money of an accepted order. */
export function orderOffers(money: OfferedMoney, canRefund: boolean) {
  const isClosed = money.fulfil_status === 'cancelled' || money.fulfil_status === 'returned'
  const isCod = money.payment_method === 'cod'
  return {
    payment: !isClosed && !isCod && money.paid_amount < money.total,
    collect: !isClosed && isCod && Boolean(money.invoice_id) && !money.cod_collected,
    refund: canRefund && money.paid_amount > money.refunded_amount,
  }
}
