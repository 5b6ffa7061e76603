import { forgottenDays, type PhoneOwner, withClosed } from '../../../src/attendance/phone/phoneDay.ts'
import { ask } from './calls.ts'

/** Stores a day of a phone's owner; false when somebody else was quicker. */
export const save = (device: string, day: object, event: string, more: object): Promise<boolean> =>
  ask('mobile_save_day', { p_device: device, p_day: day, p_event: event, ...more })

/** Before anything is judged by somebody's days, those that he forgot are closed, whoever asks first. */
export async function closeForgotten<Owner extends PhoneOwner>(device: string, owner: Owner) {
  const closed = forgottenDays(owner)
  for (const day of closed) await save(device, day, 'm_check_out', { p_by_itself: true })
  return { owner: { ...owner, ...withClosed(owner, closed) }, closed }
}
