import { supabase } from '../../foundation/backend/client'
import { sumMoney } from '../../foundation/tax/invoiceMaths'
import { roundMoney } from '../../foundation/text/numbers'
import { readOutbox } from '../offlineOutbox/outbox'

/**
 * What the drawer of a shift lacked of its refunds, by their id, where the server says too much: it knows nothing yet of the cash
 * of sales that wait on this device. What one refund takes of that is gone for the next.
 */
export async function lackedHere(tenant: string, shiftId: string): Promise<Map<string, number>> {
  const lacked = new Map<string, number>()
  const waiting = readOutbox(tenant).filter(sale => sale.shift_id === shiftId)
  if (waiting.length === 0) return lacked

  const { data: refunds } = await supabase
    .from('pos_returns')
    .select('id, created_at, drawer_lacked')
    .eq('shift_id', shiftId)
    .order('created_at')
  let taken = 0
  for (const { id, created_at, drawer_lacked } of refunds ?? []) {
    const before = waiting.filter(({ queued_at }) => Date.parse(queued_at) <= Date.parse(created_at))
    const sold = sumMoney(before, ({ payload }) => payload.settle.cashBooked)
    const needed = roundMoney(taken + drawer_lacked)
    lacked.set(id, Math.max(0, roundMoney(needed - sold)))
    taken = Math.min(needed, sold)
  }
  return lacked
}
