import { phoneWeek, type WeekChanges } from '../../../src/attendance/phone/phoneWeek.ts'
import { leaveAccrued, leaveLeft } from '../../../src/hr/leave/leaveAccrued.ts'
import { type Action, ask, procedure } from './calls.ts'

interface Profile {
  today: string
  hire_date: string | null
  leave: { used: number; pending: number; earned: number }
}

/** What an employee looks up of himself and of the company. */
export const deskActions: Record<string, Action> = {
  async profile(device) {
    const {
      today,
      leave: { earned, ...leave },
      ...known
    } = await ask<Profile>('mobile_profile', { p_device: device, p: {} })
    const accrued = leaveAccrued(known.hire_date, today, earned)
    const balance = leaveLeft(accrued, leave.used)
    return { ...known, leave: { ...leave, accrued, balance, has_hire_date: Boolean(known.hire_date) } }
  },
  async my_week(device, owner) {
    return phoneWeek(owner, await ask<WeekChanges>('mobile_week', { p_device: device }))
  },
  att_month: procedure('mobile_att_month'),
  payslips: procedure('mobile_payslips'),
  holidays: procedure('mobile_holidays'),
  directory: procedure('mobile_directory'),
  feed: procedure('mobile_feed'),
}
