import type { Procedures } from '../../foundation/backend/schema'

type Refund = Procedures['ecom_refund_order']['Args']

/** Under which id a refund was sent whose answer never came, by all that was typed for it. */
const unanswered = new Map<string, string>()

/** After a refund was taken back, the same entries are a new one. */
export const forgetRefunds = (): void => unanswered.clear()

/**
 * Sends a refund. One that is sent again with the same entries gives the money back once, unless the user has seen by then
 * that it arrived: `refunded` is what had been given back when the entries were begun.
 */
export async function sendRefund<Answer>(
  refund: Omit<Refund, 'p_id'>,
  refunded: number,
  send: (refund: Refund) => Promise<Answer | null>,
): Promise<Answer | null> {
  const entries = JSON.stringify([refund, refunded])
  const p_id = unanswered.get(entries) ?? `rf-${refund.p_order}-${Date.now().toString(36)}`
  unanswered.set(entries, p_id)
  const answer = await send({ p_id, ...refund })
  if (answer) unanswered.delete(entries)
  return answer
}
