import { supabase } from '../foundation/backend/client'
import { isNotEnabled } from '../foundation/backend/notEnabled'
import type { InventoryItem, SalesInvoice } from '../foundation/backend/schema'
import { comparableCode } from '../foundation/reference/recordCodes'

/**
 * Takes what a saved invoice sold out of its lots and marks its serial numbers sold. Gives what somebody should look
 * at: a lot that didn't suffice, a serial number that isn't there. The invoice stands either way.
 */
export async function consumeTrackedStock(
  invoice: Pick<SalesInvoice, 'id' | 'items'>,
  items: Pick<InventoryItem, 'code' | 'tracking'>[],
): Promise<string[]> {
  const sold = new Set(invoice.items.map(line => comparableCode(line.item_code)))
  const isTracked = items.some(
    ({ code, tracking }) => tracking && tracking !== 'none' && code && sold.has(comparableCode(code)),
  )
  if (!isTracked) return []

  const { data, error } = await supabase.rpc('consume_tracked_stock', { p_invoice_id: invoice.id })
  // A company whose database has no lots yet has none to keep in step.
  if (error) return isNotEnabled(error) ? [] : ['tracking']
  return data
}
