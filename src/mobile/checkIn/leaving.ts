import type { Fix } from '../../attendance/phone/phoneZone'
import { readLocalJson, remember, writeLocalJson } from '../../foundation/remember'
import { callMobileApi, type MobileReply } from '../callMobileApi'

/** Minutes of a recorded check. */
export interface CheckFigures {
  late_minutes?: number
  early_leave_minutes?: number
  worked_minutes?: number
}

const UNSENT = 'navo-left'
/** Refusals that say nothing about the leave. */
const PASSING = ['network', 'server', 'internal_error', 'too_many']

/** Checks out somebody who went away at a time. Without a connection, it waits on the phone for one. */
export async function sendLeft({ lat, lng, acc }: Fix, left_at: number): Promise<MobileReply<CheckFigures>> {
  const leave = { lat, lng, acc, left_at }
  writeLocalJson(UNSENT, leave)
  return send(leave)
}

async function send(leave: object): Promise<MobileReply<CheckFigures>> {
  const reply = await callMobileApi<CheckFigures>('left', leave)
  if (reply.ok || !PASSING.includes(reply.error)) forgetLeave()
  return reply
}

const forgetLeave = (): void => remember(UNSENT, null)

/** Sends what a dropped connection swallowed. True when that changed the day. */
export async function resendLeft(): Promise<boolean> {
  const leave = readLocalJson<object | null>(UNSENT, null)
  return leave !== null && (await send(leave)).ok
}
