import type { Lead } from '../../foundation/backend/schema'
import type { FormValues } from '../../foundation/lists/crud/crudSpec'
import { num, textOf } from '../../foundation/text/numbers'
import type { LeadStatus } from './leadConstants'

/** In the order in which a lead goes through them; the last two close it. */
export const LEAD_STATUSES: readonly LeadStatus[] = ['new', 'contacted', 'qualified', 'proposal', 'won', 'lost']

/** How much of a lead's value is likely to come in. */
export const LEAD_STAGE_WEIGHTS: Record<LeadStatus, number> = {
  new: 0.1,
  contacted: 0.2,
  qualified: 0.4,
  proposal: 0.6,
  won: 1,
  lost: 0,
}

const STAGE_POINTS: Partial<Record<LeadStatus, number>> = { new: 5, contacted: 15, qualified: 28, proposal: 40 }

export type LeadFault = 'name' | 'phone' | 'email' | 'value' | 'lost_reason'
export type LeadHeat = 'hot' | 'warm' | 'cold' | 'closed'

/** The first thing that is wrong with a lead as it was entered. */
export function leadIssues(entered: FormValues): LeadFault | null {
  const text = (key: string) => textOf(entered[key]).trim()
  if (!text('name')) return 'name'
  if (text('phone') && !/^[\d+\s-]{7,20}$/.test(text('phone'))) return 'phone'
  if (text('email') && !/^\S+@\S+\.\S+$/.test(text('email'))) return 'email'
  if (num(entered.est_value) < 0) return 'value'
  return entered.status === 'lost' && !text('lost_reason') ? 'lost_reason' : null
}

export const isOpenLead = ({ status }: Pick<Lead, 'status'>): boolean => status in STAGE_POINTS

export const nextLeadStatus = (status: LeadStatus): LeadStatus | null =>
  isOpenLead({ status }) ? LEAD_STATUSES[LEAD_STATUSES.indexOf(status) + 1] : null

export const canConvertLead = ({ customer_id, status, name }: Lead): boolean =>
  !customer_id && status !== 'lost' && name.trim() !== ''

/** How much is to be hoped of a lead now, up to 100. */
export function leadScore(
  lead: Pick<Lead, 'status' | 'est_value' | 'next_follow_up'>,
  today: string,
): { score: number; temp: LeadHeat } {
  const stagePoints = STAGE_POINTS[lead.status]
  if (!stagePoints) return { score: 0, temp: 'closed' }
  const value = lead.est_value
  const score =
    (value >= 50_000 ? 40 : value >= 10_000 ? 28 : value >= 2_000 ? 16 : 6) +
    stagePoints +
    (!lead.next_follow_up ? 0 : lead.next_follow_up >= today ? 20 : 4)
  return { score, temp: score >= 70 ? 'hot' : score >= 40 ? 'warm' : 'cold' }
}
