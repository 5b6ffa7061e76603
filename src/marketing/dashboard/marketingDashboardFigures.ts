import { statusesIn } from '../../foundation/records/statuses'
import { addDays } from '../../foundation/text/dates'
import { roundMoney } from '../../foundation/text/numbers'
import { campaignsSummary, wholePercent } from '../campaigns/campaignMetrics'
import { campaignBudget } from '../campaigns/campaignRules'
import { CAMPAIGN_STATUSES, isOver } from '../campaigns/campaignStatuses'
import type { CampaignSums, MarketingFigures } from '../jsonColumns'

interface DashboardFilter {
  /** Empty for all. */
  campaignId: string
  channel: string
  today: string
}

const sumOf = (campaigns: readonly CampaignSums[], value: (campaign: CampaignSums) => number) =>
  campaigns.reduce((sum, campaign) => sum + value(campaign), 0)

/** What marketing comes to, and what needs somebody's attention. The period is that of the figures. */
export function marketingDashboardFigures(figures: MarketingFigures, { campaignId, channel, today }: DashboardFilter) {
  const campaigns = figures.campaigns.filter(
    one => (!campaignId || one.id === campaignId) && (!channel || one.channel === channel),
  )
  const summary = campaignsSummary(campaigns, today)

  const live = campaigns.filter(({ status }) => !isOver(status))
  const held = roundMoney(sumOf(live, campaignBudget))
  const spentLive = roundMoney(sumOf(live, ({ spent }) => spent))
  const qualifiedLeads = sumOf(campaigns, ({ qualified }) => qualified)

  const isSoon = (date: string | null, days: number) =>
    date !== null && date >= today && date <= addDays(days, new Date(today))
  return {
    ...summary,
    unattributed: figures.unattributed,
    held,
    spentLive,
    qualifiedLeads,
    utilization: wholePercent(spentLive, held),
    qualRate: wholePercent(qualifiedLeads, summary.leads),
    convRate: wholePercent(summary.won, summary.leads),
    /** By what was approved, and by the spend of all years. */
    overBudget: live.filter(one => campaignBudget(one) > 0 && roundMoney(one.total) > campaignBudget(one)),
    pendingCampaigns: campaigns.filter(({ status }) => status === 'approval'),
    pendingPlans: figures.pending_plans,
    endingSoon: campaigns.filter(({ status, end_date }) => status === 'active' && isSoon(end_date, 7)),
    startingSoon: campaigns.filter(({ status, start_date }) => status === 'scheduled' && isSoon(start_date, 14)),
    overdueTasks: sumOf(campaigns, one => one.late_tasks),
    byStatus: statusesIn(CAMPAIGN_STATUSES)
      .map(status => ({ status, count: campaigns.filter(one => one.status === status).length }))
      .filter(({ count }) => count > 0),
  }
}
