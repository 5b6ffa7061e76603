import { uid } from '../foundation/text/uid'
import { callMobileApi, type MobileReply } from './callMobileApi'

/** What was sent, and may have arrived. */
const unanswered = new Map<string, string>()

/** Nobody knows what came of it: no answer, or one of the machines between. */
const OPEN_ENDS = ['network', 'server']

/**
 * Runs an action that must not happen twice: when its answer is lost, the same again is known by the same id. A draft that
 * can still be changed brings its own.
 */
export async function callOnce<Reply = object>(
  action: string,
  params: object,
  ownId?: string,
): Promise<MobileReply<Reply>> {
  const sent = action + JSON.stringify(params)
  const id = ownId ?? unanswered.get(sent) ?? uid()
  unanswered.set(sent, id)
  const reply = await callMobileApi<Reply>(action, { ...params, id })
  if (reply.ok || !OPEN_ENDS.includes(reply.error)) unanswered.delete(sent)
  return reply
}
