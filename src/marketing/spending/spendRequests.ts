import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import { tellFailure } from '../../foundation/forms/saveMessages'

async function isDone(call: () => PromiseLike<{ error: unknown }>): Promise<boolean> {
  const { error } = await untilAnswered(call)
  if (error) tellFailure(error)
  return !error
}

interface Settlement {
  /** Sent again after a lost answer, a receipt is filed once. */
  id: string
  amount: number
  description: string | null
  receipt: string
}

/** Files a receipt against the custody of a request. */
export const submitSettlement = (request: string, { id, amount, description, receipt }: Settlement) =>
  isDone(() =>
    supabase.rpc('mkt_submit_settlement', {
      p_request: request,
      p_amount: amount,
      p_description: description,
      p_receipt: receipt,
      p_id: id,
    }),
  )

export interface Decision {
  decision: 'approve' | 'return'
  note: string
  /** Who gets the custody. */
  custodian: string | null
  /** In percent, where the amount has VAT in it. */
  vatRate: number
}

/** Accounting's word on a request; an approval pays it in the same step. */
export const decideRequest = (id: string, { decision, note, custodian, vatRate }: Decision) =>
  isDone(() =>
    supabase.rpc('mkt_decide_request', {
      p_id: id,
      p_decision: decision,
      p_note: note || null,
      p_custodian: custodian,
      p_vat_rate: vatRate,
    }),
  )
