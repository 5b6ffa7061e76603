import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import type { SalesDelivery, SalesOrder } from '../../foundation/backend/schema'
import { pagesOf } from '../../foundation/backend/serverPages'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { showToast, tellSaved } from '../../foundation/kit/notices/toasts'
import { storedLang } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { orderText } from './texts'

export const orderPages = pagesOf('sales_orders_page', (q: string) => ({ p_q: q || null }))

export type NewOrder = Pick<SalesOrder, 'id' | 'customer_id' | 'customer_name' | 'lines' | 'branch_id' | 'warehouse_id'>
export type NewDelivery = Pick<SalesDelivery, 'id' | 'order_id' | 'lines' | 'delivered_by'>

/** Stores a draft. Null when it wasn't saved, which the user was told, as by the next two. */
export async function saveOrder(order: NewOrder): Promise<SalesOrder | null> {
  const { data, error } = await untilAnswered(() => supabase.rpc('save_sales_order', { p_order: order }))
  if (error) tellFailure(error)
  return data
}

/** Takes the last delivery of an order back. */
export async function takeBackDelivery({ id, number }: SalesDelivery): Promise<boolean> {
  const { error } = await untilAnswered(() => supabase.rpc('take_back_delivery', { p_id: id }))
  if (error) tellFailure(error)
  else showToast(`${orderText(storedLang(), 'taken_back')}: ${ltr(number)}`, 'success')
  return !error
}

/** Confirms an order or cancels it. */
export async function decideOrder({ id, status }: SalesOrder, confirmed: boolean): Promise<SalesOrder | null> {
  const { data, error } = await untilAnswered(() =>
    supabase.rpc('decide_sales_order', {
      p_id: id,
      p_confirmed: confirmed,
      p_seen: status,
    }),
  )
  if (error) tellFailure(error)
  if (data) tellSaved(data.number)
  return data
}

/** Records what was handed over. */
export async function saveDelivery(delivery: NewDelivery): Promise<SalesDelivery | null> {
  const { data, error } = await untilAnswered(() => supabase.rpc('deliver_order', { p_delivery: delivery }))
  if (error) tellFailure(error)
  if (data) showToast(`✅ ${orderText(storedLang(), 'delivered_ok')}`, 'success')
  return data
}
