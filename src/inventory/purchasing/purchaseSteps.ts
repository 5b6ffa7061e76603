import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import { takePosted } from '../../foundation/backend/postedDocument'
import type { NewRow, PurchaseBill, PurchaseOrder } from '../../foundation/backend/schema'
import { pagesOf } from '../../foundation/backend/serverPages'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { createTableSource } from '../../foundation/backend/tableSource'
import type { AskedAgain } from '../../foundation/forms/ConfirmButton'
import { blankDatesToNull, failureReason, messageOf, tellFailure } from '../../foundation/forms/saveMessages'
import { MAX_SUGGESTIONS } from '../../foundation/forms/suggestNames'
import { typingPause } from '../../foundation/forms/typingPause'
import { showToast } from '../../foundation/kit/notices/toasts'
import { periodRange } from '../../foundation/lists/filters/periods'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { joinNames } from '../../foundation/text/joinNames'
import { storedLang } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { foundByCounts } from '../foundByCounts'
import { purchasingText } from './texts'

const { inventory } = sharedTables

/** The server gives the numbers. */
export type NewOrder = Omit<NewRow<'purchase_orders'>, 'number'> & { follows?: string | null }
export type NewBill = Omit<NewRow<'purchases'>, 'number'>

/** Null when the bill wasn't stored, which the user was told, or a question whose answer it waits for. */
export type AddPurchase = (bill: NewBill, knowing: boolean) => Promise<PurchaseBill | AskedAgain | null>

export const orderPages = pagesOf('purchase_orders_page', (q: string) => ({ p_q: q || null }))

/** The likeliest few orders by number or supplier, the latest first. The server looks once the user stops typing. */
export async function findOrders(text: string, signal: AbortSignal): Promise<PurchaseOrder[]> {
  if (!(await typingPause(text, signal))) return []
  return (await orderPages.readRows(text, MAX_SUGGESTIONS, 0)).rows
}

/** The bills of the year. Earlier ones are read once somebody asks for them. */
export const billRegister = createTableSource('purchases', { from: periodRange('year').from })

// Each of these is one procedure: the document, its money and its goods are stored together or not at all. What wasn't
// done the user was told, and the answer is null or false.

/** Stores a draft, new or changed. */
export async function saveOrder(order: NewOrder): Promise<PurchaseOrder | null> {
  const { data, error } = await untilAnswered(() =>
    supabase.rpc('save_purchase_order', { p_order: blankDatesToNull(order) }),
  )
  if (error) tellFailure(error)
  return data
}

export async function cancelOrder({ id }: PurchaseOrder): Promise<boolean> {
  const { error } = await untilAnswered(() => supabase.rpc('cancel_purchase_order', { p_id: id }))
  if (error) tellFailure(error)
  return !error
}

/**
 * Takes the next step of an order. With the last one its goods come into stock. Where a count may have found them there, it
 * asks first whether they were `counted`.
 */
export async function advanceOrder(
  { id, status }: PurchaseOrder,
  counted?: boolean,
): Promise<PurchaseOrder | AskedAgain | null> {
  if (status === 'dispatched' && counted === undefined) {
    const { data } = await untilAnswered(() => supabase.rpc('counted_goods', { p_order: id }))
    const asked = foundByCounts(data, purchasingText(storedLang(), 'found_too_many'))
    if (asked) return asked
  }
  const { data, error } = await untilAnswered(() =>
    supabase.rpc('advance_purchase_order', { p_id: id, p_from: status, ...(counted && { p_counted: true }) }),
  )
  if (error) tellFailure(error)
  if (!data) return null
  inventory.actions.takeRows(data.items)
  return data.order
}

/**
 * Stores a supplier's bill with its money. Its goods come into stock, unless they came with an order. One that looks like
 * another is stored once that is known.
 */
export const addPurchase: AddPurchase = async (bill, knowing) => {
  const { data: similar } = knowing ? { data: null } : await supabase.rpc('similar_bill', { p_bill: bill })
  if (similar) return { asks: fillTemplate(purchasingText(storedLang(), 'same_bill'), { value: apart(similar) }) }
  const saved = await billRegister.actions.insertRow({ ...bill, number: '' }, async row => {
    const answer = await supabase.rpc('post_purchase', { p_bill: row })
    return takePosted(answer, billRegister.actions).document
  })
  if (saved && !saved.po_number) tellMadeBefore(saved)
  return saved
}

/** What was made of its goods before a bill came keeps its old cost. The form of an order's bill says so by itself. */
async function tellMadeBefore({ id }: PurchaseBill) {
  const { data } = await supabase.rpc('made_before_bill', { p_bill: id })
  if (!data?.length) return
  const lang = storedLang()
  const value = joinNames(data.map(apart), lang)
  showToast(fillTemplate(purchasingText(lang, 'made_before'), { value }), 'info')
}

/**
 * Takes a wrong bill back with its money and goods. Where it stays on its day, one of today comes beside it. Goods that were
 * sold since leave the stock only once that is known.
 */
export async function cancelBill({ id }: PurchaseBill, knowing: boolean): Promise<boolean | AskedAgain> {
  const answer = await untilAnswered(() => supabase.rpc('cancel_bill', { p_id: id, p_force: knowing }))
  if (answer.error) {
    if (messageOf(answer.error).startsWith('below_zero')) return { asks: failureReason(answer.error) }
    tellFailure(answer.error)
    return false
  }
  const { document } = takePosted(answer)
  billRegister.actions.takeRows([document])
  if (document.status === 'reversed') billRegister.actions.refresh()
  return true
}
