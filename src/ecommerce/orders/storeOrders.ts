import { supabase } from '../../foundation/backend/client'
import type { EcomOrder, EcomOrderPayment, EcomRefund, Procedures } from '../../foundation/backend/schema'
import { pagesOf } from '../../foundation/backend/serverPages'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/notices/toasts'
import type { ListQuestion } from '../../foundation/lists/pages/useRegisterPages'
import { type Lang, storedLang } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatMoney } from '../../foundation/text/numbers'
import { ECOM_PAYMENT_METHODS, PAY_STATUSES } from '../statuses'
import { ECOM_TEXTS } from '../texts'

/** An order with its money, which it has from its acceptance on. */
export type StoreOrder = Procedures['ecom_orders_page']['Returns']['rows'][number]

/** What the store made of it, which counts for nothing. */
export const declaredTotal = ({ declared_total, currency }: StoreOrder): string =>
  declared_total === null ? '—' : formatMoney(declared_total, currency)

/** Whether and how an order was paid by what its store told, before anything of it is booked. */
export function toldPayment({ payment, currency }: StoreOrder, lang: Lang) {
  const { method, status = '', amount, reference } = payment ?? {}
  const told = status.toLowerCase()
  const state =
    told === 'paid' || told === 'captured' ? 'paid' : told === 'authorized' || told === 'failed' ? told : 'unpaid'
  // Whoever pays at the door hasn't paid yet, whatever the store calls it.
  const isPaid = state === 'paid' && method !== 'cod'
  const words = [
    method !== 'cod' && PAY_STATUSES[state][lang],
    amount && formatMoney(amount, currency),
    method && ECOM_PAYMENT_METHODS[method]?.[lang],
    reference && ltr(reference),
  ]
  return { isPaid, words: words.filter(Boolean).join(' · ') }
}

/** The orders of a store, or of all, in one status or in any; an empty text is for all of them. */
export const orderPages = (store: string, status: EcomOrder['status'] | '') =>
  pagesOf<'ecom_orders_page', ListQuestion>('ecom_orders_page', question => ({
    ...question,
    p_store: store || null,
    p_status: status || null,
  }))

/** An order as it is by now; null where that can't be said. */
export async function readOrder(id: string): Promise<StoreOrder | null> {
  const [order, money] = await Promise.all([
    supabase.from('ecom_orders_in').select('*').eq('id', id).maybeSingle(),
    supabase.from('ecom_order_fin').select('*').eq('order_id', id).maybeSingle(),
  ])
  return order.data && !money.error ? { ...order.data, money: money.data } : null
}

/** What a buyer paid and got back. */
export interface OrderMoves {
  payments: EcomOrderPayment[]
  refunds: EcomRefund[]
}

/** The latest first, without what was taken back; none where that can't be said. */
export async function readMoves(order: string): Promise<OrderMoves> {
  const latestFirst = { ascending: false }
  const [paid, refunded] = await Promise.all([
    supabase.from('ecom_order_payments').select('*').eq('order_id', order).order('created_at', latestFirst),
    supabase.from('ecom_refunds').select('*').eq('order_id', order).order('created_at', latestFirst),
  ])
  const rows: EcomOrderPayment[] = paid.data ?? []
  const refunds: EcomRefund[] = refunded.data ?? []
  const references = new Set(rows.map(({ reference }) => reference))
  // What is owed again since a payment or a refund was taken back names it. Below 0 is what makes up for another row.
  const owed = new Set([...rows, ...refunds].map(({ id }) => `${id}/owed`))
  return {
    payments: rows.filter(
      ({ id, amount, reference }) => amount > 0 && reference && !owed.has(reference) && !references.has(`${id}/void`),
    ),
    refunds: refunds.filter(({ taken_back_on }) => !taken_back_on),
  }
}

/** Leaves an order for somebody else to look at. */
export async function markForReview(id: string, note: string): Promise<boolean> {
  const { error } = await supabase
    .from('ecom_orders_in')
    .update({ status: 'needs_review', review_note: note || null })
    .eq('id', id)
  if (error) tellFailure(error)
  else showToast(ECOM_TEXTS(storedLang(), 'done_ok'), 'success')
  return !error
}
