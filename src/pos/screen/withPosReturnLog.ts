import { supabase } from '../../foundation/backend/client'
import { type completeReturn, takeCompleted } from '../../sales/returns/salesReturnSteps'

/** Completes returns as ever, and takes what goes back to the customer out of a shift: both or none. */
export const withPosReturnLog =
  (shiftId: string): typeof completeReturn =>
  async ({ id }, by) =>
    takeCompleted(await supabase.rpc('pos_complete_return', { p_id: id, p_by: by, p_shift_id: shiftId }))
