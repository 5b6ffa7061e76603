import { supabase } from '../../foundation/backend/client'
import { type completeReturn, takeCompleted } from '../../sales/returns/salesReturnSteps'
import { lackedHere } from '../offlineOutbox/outbox'

/** Completes returns as ever, and takes what goes back to the customer out of a shift: both or none. */
export const withPosReturnLog =
  (tenant: string, shiftId: string): typeof completeReturn =>
  async ({ id }, by) => {
    const lacked = lackedHere(tenant, shiftId)
    const answer = await supabase.rpc('pos_complete_return', { p_id: id, p_by: by, p_shift_id: shiftId })
    const completed = takeCompleted(answer)
    const logged = answer.data?.logged
    return logged?.shift_id === shiftId
      ? { ...completed, lacks: lacked(completed.lacks, logged.created_at) }
      : completed
  }
