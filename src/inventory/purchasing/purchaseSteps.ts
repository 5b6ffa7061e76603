import { supabase } from '../../foundation/backend/client'
import { takePosted } from '../../foundation/backend/postedDocument'
import type { NewRow, PurchaseBill, PurchaseOrder } from '../../foundation/backend/schema'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { createTableSource } from '../../foundation/backend/tableSource'
import { periodRange } from '../../foundation/lists/periods'

const { purchase_orders: orders, inventory } = sharedTables

/** The server gives the numbers. */
export type NewOrder = Omit<NewRow<'purchase_orders'>, 'number'>
export type NewBill = Omit<NewRow<'purchases'>, 'number'>

/** The bills of the year. Earlier ones are read once somebody asks for them. */
export const billRegister = createTableSource('purchases', { from: periodRange('year').from })

// Each of these is one procedure: the document, its money and its goods are stored together or not at all. What wasn't
// done the user was told, and the answer is null or false.

/** Stores a draft, new or changed. */
export function saveOrder(order: NewOrder, isNew: boolean): Promise<PurchaseOrder | null> {
  const save = async (row: Record<string, unknown>) => {
    const { data, error } = await supabase.rpc('save_purchase_order', { p_order: row })
    if (error) throw error
    return data
  }
  return isNew ? orders.actions.insertRow({ ...order, number: '' }, save) : orders.actions.changeRow(() => save(order))
}

export const cancelOrder = (order: PurchaseOrder): Promise<boolean> =>
  orders.actions.deleteRow(order.id, async () => {
    const { error } = await supabase.rpc('cancel_purchase_order', { p_id: order.id })
    if (error) throw error
  })

/** Takes the next step of an order. With the last one its goods come into stock. */
export const advanceOrder = (order: PurchaseOrder): Promise<PurchaseOrder | null> =>
  orders.actions.changeRow(async () => {
    const { data, error } = await supabase.rpc('advance_purchase_order', { p_id: order.id, p_from: order.status })
    if (error) throw error
    inventory.actions.takeRows(data.items)
    return data.order
  })

/** Stores a supplier's bill with its money. Its goods come into stock, unless they came with an order. */
export const addPurchase = (bill: NewBill): Promise<PurchaseBill | null> =>
  billRegister.actions.insertRow({ ...bill, number: '' }, async row => {
    const answer = await supabase.rpc('post_purchase', { p_bill: row })
    return takePosted(answer, billRegister.actions).document
  })
