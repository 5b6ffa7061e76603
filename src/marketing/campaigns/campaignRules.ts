import type { MarketingCampaign } from '../../foundation/backend/schema'
import type { FormValues } from '../../foundation/lists/crud/crudSpec'
import { canMove } from '../../foundation/records/statuses'
import { num, textOf } from '../../foundation/text/numbers'
import { CAMPAIGN_STATUSES, type CampaignStatus } from './campaignStatuses'

/** What a campaign has to spend: what was approved, or as long as nothing was, what is asked for. */
export const campaignBudget = ({
  budget,
  approved_budget,
}: Pick<MarketingCampaign, 'budget' | 'approved_budget'>): number => num(approved_budget ?? budget)

export type CampaignFault = 'name' | 'channel' | 'budget' | 'dates' | 'goal'

/** What is wrong with the values of a campaign's form. */
export function campaignIssues(values: FormValues, channels: readonly string[]): CampaignFault[] {
  const { name, channel, budget, start_date, end_date, goal_leads } = values
  const goal = textOf(goal_leads)
  const faults: [CampaignFault, boolean][] = [
    ['name', !textOf(name).trim()],
    ['channel', !channels.includes(textOf(channel))],
    ['budget', num(budget) < 0],
    ['dates', Boolean(start_date && end_date) && textOf(end_date) < textOf(start_date)],
    ['goal', goal !== '' && !(Number(goal) >= 0 && Number.isFinite(Number(goal)))],
  ]
  return faults.filter(([, wrong]) => wrong).map(([fault]) => fault)
}

export type MoveRefusal =
  | 'transition_not_allowed'
  | 'budget_required'
  | 'dates_required'
  | 'approved_budget_required'
  | 'cancel_reason_required'

type Moved = Pick<
  MarketingCampaign,
  'status' | 'budget' | 'start_date' | 'end_date' | 'approved_budget' | 'cancel_reason'
>

/** Why a campaign can't move to a status yet. The database refuses by the same rules. */
export function campaignMoveRefusal(campaign: Moved, to: CampaignStatus): MoveRefusal | null {
  const { status: from } = campaign
  if (!canMove(CAMPAIGN_STATUSES, from, to)) return 'transition_not_allowed'
  if (to === 'budget_review' && !(num(campaign.budget) > 0)) return 'budget_required'
  const needsDates = to === 'approval' || to === 'scheduled' || to === 'active'
  if (needsDates && !(campaign.start_date && campaign.end_date)) return 'dates_required'
  if (from === 'approval' && to === 'scheduled' && campaign.approved_budget === null) return 'approved_budget_required'
  if (to === 'cancelled' && !campaign.cancel_reason?.trim()) return 'cancel_reason_required'
  return null
}
