import type { FollowUp, Lead } from '../../foundation/backend/schema'
import type { FormValues } from '../../foundation/lists/crud/crudSpec'
import { addDays } from '../../foundation/text/dates'
import { textOf } from '../../foundation/text/numbers'
import { isOpenLead } from './leadRules'

export type FollowUpState = 'overdue' | 'today' | 'upcoming' | 'done' | 'cancelled'
export type FollowUpFault = 'title' | 'due'

export function followUpState(
  { status, due_date }: Pick<FollowUp, 'status' | 'due_date'>,
  today: string,
): FollowUpState {
  if (status !== 'open') return status
  return due_date < today ? 'overdue' : due_date === today ? 'today' : 'upcoming'
}

export function followUpCounts(followUps: readonly FollowUp[], today: string): Record<FollowUpState, number> {
  const counts = { overdue: 0, today: 0, upcoming: 0, done: 0, cancelled: 0 }
  for (const one of followUps) counts[followUpState(one, today)]++
  return counts
}

/** Open leads that are due by their own date, and that no open follow-up reminds of. */
export function dueLeads(leads: readonly Lead[], followUps: readonly FollowUp[], today: string): Lead[] {
  const planned = new Set(followUps.map(({ status, lead_id }) => status === 'open' && lead_id))
  return leads.filter(
    lead => isOpenLead(lead) && lead.next_follow_up && lead.next_follow_up <= today && !planned.has(lead.id),
  )
}

export function followUpIssues(entered: FormValues): FollowUpFault | null {
  if (!textOf(entered.title).trim()) return 'title'
  return entered.due_date ? null : 'due'
}

/** A week later; what is late already, a week from today. */
export const snoozedDate = (due: string, today: string): string => addDays(7, new Date(due > today ? due : today))

/** Where it stands on a working day, as a text to sort by: what is due longest comes first, what is closed last. */
export const workingPlace = ({ status, due_date }: FollowUp): string => (status === 'open' ? due_date : '~')
