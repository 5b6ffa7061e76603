import { ownDate } from '../../../src/attendance/phone/phoneDay.ts'
import { type Action, ask, procedure } from './calls.ts'

export const teamActions: Record<string, Action> = {
  /** For the working day that he is in: a night's began yesterday. */
  ot_request: (device, owner, params) =>
    ask('mobile_ot_request', { p_device: device, p: { ...params, date: ownDate(owner) } }),
  team: procedure('mobile_team'),
  ot_team: procedure('mobile_ot_team'),
  ot_decide: procedure('mobile_ot_decide'),
  ot_order: procedure('mobile_ot_order'),
  remote_grant: procedure('mobile_remote_grant'),
}
