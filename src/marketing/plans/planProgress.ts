import type { MarketingObjective, MarketingPlan } from '../../foundation/backend/schema'
import { num, roundMoney } from '../../foundation/text/numbers'
import { wholePercent } from '../campaigns/campaignMetrics'
import { campaignBudget } from '../campaigns/campaignRules'
import type { CampaignSums } from '../jsonColumns'

type Objective = Pick<MarketingObjective, 'id' | 'plan_id' | 'metric' | 'target' | 'actual_manual'>

/** How far a plan has come, by the campaigns that serve it. One that was cancelled counts nowhere. */
export function planProgress(
  plan: Pick<MarketingPlan, 'id' | 'budget'>,
  objectives: readonly Objective[],
  campaigns: readonly CampaignSums[],
) {
  const own = campaigns.filter(({ plan_id, status }) => plan_id === plan.id && status !== 'cancelled')
  const sum = (value: (campaign: CampaignSums) => number) => own.reduce((total, one) => total + value(one), 0)
  const spent = roundMoney(sum(({ total }) => total))
  const allocated = roundMoney(sum(campaignBudget))

  function actualOf({ metric, actual_manual }: Objective): number | null {
    if (metric === 'leads') return sum(({ leads }) => leads)
    if (metric === 'won_customers') return sum(({ won }) => won)
    if (metric === 'revenue') return roundMoney(sum(({ won_value }) => won_value))
    if (metric === 'spend') return spent
    return actual_manual
  }
  return {
    spent,
    allocated,
    overAllocated: num(plan.budget) > 0 && allocated > num(plan.budget),
    rows: objectives
      .filter(({ plan_id }) => plan_id === plan.id)
      .map(objective => {
        const actual = actualOf(objective)
        return { id: objective.id, actual, pct: actual === null ? null : wholePercent(actual, num(objective.target)) }
      }),
  }
}
