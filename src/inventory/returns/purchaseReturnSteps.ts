import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import type { PurchaseReturn } from '../../foundation/backend/schema'
import { sharedTables } from '../../foundation/backend/sharedTables'
import type { Find } from '../../foundation/forms/FindInput'
import { findTyped } from '../../foundation/forms/typingPause'
import { coded, ltr } from '../../foundation/text/ltr'
import { stockRefusal } from '../stockOperations'

/** Finds bills by number, order or supplier, the latest first. */
export const findBill: Find = async (text, signal) =>
  (await findTyped(text, signal, () => supabase.rpc('find_bills', { p_q: text }))).map(
    ({ number, supplier_name, po_number }) => ({
      value: number,
      label: coded(number, [supplier_name, po_number && ltr(po_number)].filter(Boolean).join(' · ')),
    }),
  )

/** What can still go back of a bill, and to whom. */
export async function goodsOfBill(number: string): Promise<Pick<PurchaseReturn, 'supplier_name' | 'lines'>> {
  const { data, error } = await supabase.rpc('returnable_goods', { p_bill: number })
  if (error) throw error
  return { ...data, lines: data.lines.map(line => ({ ...line, qty: '' })) }
}

/** Stores a draft, new or changed, with its number and what it comes to. */
export async function savePurchaseReturn(draft: Record<string, unknown>): Promise<PurchaseReturn> {
  const { data, error } = await supabase.rpc('save_purchase_return', { p_return: draft })
  if (error) throw stockRefusal(error)
  return data
}

/** Takes the goods out of the stock, once. Fails with the reason when nothing was done. */
export async function completePurchaseReturn({ id }: PurchaseReturn): Promise<PurchaseReturn> {
  const { data, error } = await untilAnswered(() => supabase.rpc('complete_purchase_return', { p_id: id }))
  if (error) throw error
  sharedTables.inventory.actions.takeRows(data.items)
  return data.returned
}

/** Brings the goods of a completed return back, once. Gives it, and in a closed period what makes up for it. */
export async function takeBackPurchaseReturn({ id }: PurchaseReturn): Promise<PurchaseReturn[]> {
  const { data, error } = await untilAnswered(() => supabase.rpc('take_back_purchase_return', { p_id: id }))
  if (error) throw error
  sharedTables.inventory.actions.takeRows(data.items)
  return data.reversal ? [data.returned, data.reversal] : [data.returned]
}
