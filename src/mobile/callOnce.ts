import { uid } from '../foundation/text/uid'
import { callMobileApi, type MobileReply } from './callMobileApi'

/** What was sent, and may have arrived. */
const unanswered = new Map<string, string>()

/** Runs an action that must not happen twice: when its answer is lost, the same again is known by the same id. */
export async function callOnce<Reply = object>(action: string, params: object): Promise<MobileReply<Reply>> {
  const sent = action + JSON.stringify(params)
  const id = unanswered.get(sent) ?? uid()
  unanswered.set(sent, id)
  const reply = await callMobileApi<Reply>(action, { ...params, id })
  if (reply.ok || reply.error !== 'network') unanswered.delete(sent)
  return reply
}
