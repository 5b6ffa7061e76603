import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import type { RestOrder } from '../../foundation/backend/schema'
import { pagesOf } from '../../foundation/backend/serverPages'
import { createTableSource } from '../../foundation/backend/tableSource'
import type { ListQuestion } from '../../foundation/lists/pages/useRegisterPages'
import { takeStep } from '../frame/stockSteps'
import type { changedDishes } from './orderLines'

export const menuTable = createTableSource('rest_menu_items', { orderBy: 'name', ascending: true })
export const tablesTable = createTableSource('rest_tables', { orderBy: 'code', ascending: true })

export const orderPages = pagesOf<'restaurant_orders_page', ListQuestion>('restaurant_orders_page')
export const countedOrders = pagesOf('restaurant_orders_page', ({ list }: { list: 'open' | 'today' }) => ({
  p_list: list,
}))

/** What is sent of an order: all of a new one, and of others what was changed. */
export interface SentRestaurantOrder extends Partial<Pick<RestOrder, 'kind' | 'table_code' | 'notes'>> {
  id: string
  /** Of this change, which counts once however often it is sent. */
  change: string
  lines: ReturnType<typeof changedDishes>
}

export const saveRestaurantOrder = async (order: SentRestaurantOrder) =>
  takeStep(await untilAnswered(() => supabase.rpc('save_restaurant_order', { p_order: { ...order } })))

/** Gives the order still open where it came to another total by then. */
export const payRestaurantOrder = async ({ id, total }: RestOrder, method: string, warehouse: string) =>
  takeStep(
    await untilAnswered(() =>
      supabase.rpc('pay_restaurant_order', {
        p_id: id,
        p_method: method,
        p_warehouse: warehouse,
        p_total: total,
      }),
    ),
  )

export const cancelRestaurantOrder = async ({ id }: RestOrder) =>
  takeStep(await untilAnswered(() => supabase.rpc('cancel_restaurant_order', { p_id: id })))

/** False when it is still there. */
export async function deleteRestaurantOrder({ id }: RestOrder): Promise<boolean> {
  const answer = await untilAnswered(() => supabase.rpc('delete_restaurant_order', { p_id: id }))
  takeStep(answer)
  return !answer.error
}
