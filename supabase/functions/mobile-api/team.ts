import { ownDate, type PhoneOwner, shiftOnOf } from '../../../src/attendance/phone/phoneDay.ts'
import { type Action, ask, procedure } from './calls.ts'

interface TeamDay {
  summary: { absent: number }
  rows: { works: Pick<PhoneOwner, 'employee' | 'assignments' | 'members'> | null }[]
}

export const teamActions: Record<string, Action> = {
  /** For the working day that he is in: a night's began yesterday. */
  ot_request: (device, owner, params) =>
    ask('mobile_ot_request', { p_device: device, p: { ...params, date: ownDate(owner) } }),
  /** Who isn't there before his shift begins isn't missing; his supervisor reads when it does. */
  async team(device, owner, params) {
    const { summary, rows } = await ask<TeamDay>('mobile_team', { p_device: device, p: params })
    const [today, time] = owner.now.split('T')
    const shown = rows.map(({ works, ...row }) => {
      const start = works && shiftOnOf({ ...owner, ...works })(today)?.start_time.slice(0, 5)
      return start && start > time ? { ...row, starts: start } : row
    })
    const later = shown.filter(row => 'starts' in row).length
    return { summary: { ...summary, absent: summary.absent - later }, rows: shown }
  },
  ot_team: procedure('mobile_ot_team'),
  ot_decide: procedure('mobile_ot_decide'),
  ot_order: procedure('mobile_ot_order'),
  remote_grant: procedure('mobile_remote_grant'),
}
