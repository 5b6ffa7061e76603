import type { PostgrestSingleResponse } from '@supabase/supabase-js'
import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import type { StockTransfer } from '../../foundation/backend/schema'
import type { ServerPage } from '../../foundation/backend/serverPages'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { createTableSource } from '../../foundation/backend/tableSource'
import { isOutage } from '../../foundation/forms/saveMessages'
import { periodRange } from '../../foundation/lists/filters/periods'
import type { MovedStock } from './jsonColumns'

/** The transfers of the year. Earlier ones are read once somebody asks for them. */
export const transferRegister = createTableSource('inventory_transfers', { from: periodRange('year').from })

/** What other branches have yet to receive, from whichever year. */
export async function readInTransit(_: unknown, limit: number): Promise<ServerPage<StockTransfer, null>> {
  const { data, error } = await supabase.from('inventory_transfers').select().eq('status', 'in_transit').limit(limit)
  if (error) throw error
  return { rows: data, count: data.length, summary: null }
}

export type NewTransfer = Pick<StockTransfer, 'id' | 'item_id' | 'from_warehouse' | 'to_warehouse' | 'qty' | 'note'>

/** Shows what became of the goods. */
async function carryOut(step: () => PromiseLike<PostgrestSingleResponse<MovedStock>>): Promise<StockTransfer> {
  const { inventory } = sharedTables
  const { data, error } = await untilAnswered(step)
  if (error) {
    // Somebody else may have been first. Without an answer, the step may have been taken: the form sends the same again.
    if (!isOutage(error)) {
      transferRegister.renew(0)
      inventory.renew(0)
    }
    throw error
  }
  transferRegister.actions.takeRows([data.transfer])
  if (data.item) inventory.actions.takeRows([data.item])
  return data.transfer
}

/** Each step is taken once and whole, by the stock as the server holds it. All of them fail with the server's reason. */
export const transferSteps = {
  send: (transfer: NewTransfer, user: string) =>
    carryOut(() => supabase.rpc('transfer_stock', { p_transfer: { ...transfer, dispatched_by: user } })),
  receive: ({ id }: StockTransfer, user: string) =>
    carryOut(() => supabase.rpc('end_transfer', { p_id: id, p_received: true, p_by: user })),
  cancel: ({ id }: StockTransfer, user: string) =>
    carryOut(() => supabase.rpc('end_transfer', { p_id: id, p_received: false, p_by: user })),
}

export type TransferSteps = typeof transferSteps
