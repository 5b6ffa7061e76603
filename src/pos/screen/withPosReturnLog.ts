import { supabase } from '../../foundation/backend/client'
import { type completeReturn, takeCompleted } from '../../sales/returns/salesReturnSteps'
import { lackedHere } from '../returns/lackedHere'

/** Completes returns as ever, and takes what goes back to the customer out of a shift: both or none. */
export const withPosReturnLog =
  (tenant: string, shiftId: string): typeof completeReturn =>
  async ({ id }, by) => {
    const answer = await supabase.rpc('pos_complete_return', { p_id: id, p_by: by, p_shift_id: shiftId })
    const completed = takeCompleted(answer)
    if (answer.data?.logged?.shift_id !== shiftId) return completed
    const lacked = await lackedHere(tenant, shiftId)
    return { ...completed, lacks: lacked.get(id) ?? completed.lacks }
  }
