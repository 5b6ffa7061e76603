import { supabase } from '../../foundation/backend/client'
import type { NewRow } from '../../foundation/backend/schema'
import { useTableExists } from '../../foundation/backend/useOptionalTenantTable'
import type { OpenTill } from './openTill'

type Place = 'register_name' | 'shift_id' | 'cashier_name'

export interface TillLog {
  /** Not every database has one. */
  isThere: boolean
  /** False when the event wasn't written. */
  logPosEvent: (event: Omit<NewRow<'pos_events'>, Place>) => Promise<boolean>
}

/** Writes down what is done at a till that somebody may ask about later. */
export function useTillLog({ label, shift, cashier }: OpenTill): TillLog {
  const isThere = useTableExists('pos_events') === true
  return {
    isThere,
    async logPosEvent(event) {
      if (!isThere) return false
      const place = { register_name: label, shift_id: shift.id, cashier_name: cashier }
      const { error } = await supabase.from('pos_events').insert({ ...event, ...place })
      return error === null
    },
  }
}
