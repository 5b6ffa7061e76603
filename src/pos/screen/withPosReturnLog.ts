import { supabase } from '../../foundation/backend/client'
import { type completeReturn, takeCompleted } from '../../sales/returns/salesReturnSteps'
import { cashWaiting } from '../offlineOutbox/outbox'

/** Completes returns as ever, and takes what goes back to the customer out of a shift: both or none. */
export const withPosReturnLog =
  (tenant: string, shiftId: string): typeof completeReturn =>
  async ({ id }, by) => {
    const answer = await supabase.rpc('pos_complete_return', { p_id: id, p_by: by, p_shift_id: shiftId })
    const completed = takeCompleted(answer)
    const logged = answer.data?.logged
    const unheard = logged?.shift_id === shiftId ? cashWaiting(tenant, shiftId, logged.created_at) : 0
    return { ...completed, lacks: Math.max(0, completed.lacks - unheard) }
  }
