import { backendAddress } from '../foundation/backend/address'
import { signedCall } from './deviceKey'
import { readIdentity } from './identityStore'

export type Refused = { ok: false; error: string; distance_m?: number; radius_m?: number; gap_m?: number }
export type MobileReply<Reply = object> = ({ ok: true } & Reply) | (Refused & Partial<Reply>)

/** A request without an answer for so long has none to come. */
const PATIENCE_MS = 30_000

/** What the backend answers to somebody without a login. */
export async function postAsPhone(path: string, body: object): Promise<unknown> {
  const { url, anonKey } = backendAddress
  let response: Response
  let text: string
  try {
    response = await fetch(url + path, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', apikey: anonKey, Authorization: `Bearer ${anonKey}` },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(PATIENCE_MS),
    })
    text = await response.text()
  } catch {
    return { ok: false, error: 'network' }
  }
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

/** Runs an action as the owner of this phone. */
export async function callMobileApi<Reply = object>(action: string, params: object = {}): Promise<MobileReply<Reply>> {
  const identity = await readIdentity()
  if (!identity) return { ok: false, error: 'not_activated' } as MobileReply<Reply>
  const answer = await postAsPhone('/functions/v1/mobile-api', await signedCall(identity, action, params))
  const isReply = answer instanceof Object && !Array.isArray(answer)
  return (isReply ? answer : { ok: false, error: 'server' }) as MobileReply<Reply>
}
