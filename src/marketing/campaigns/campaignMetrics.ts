import { groupBy } from '../../foundation/perList'
import { diffDays } from '../../foundation/text/dates'
import { num, roundMoney } from '../../foundation/text/numbers'
import type { CampaignSums } from '../jsonColumns'

export type PaceFlag = 'over_budget' | 'overspending'

export interface CampaignMetrics {
  id: string
  spent: number
  /** What was asked for, not what was approved. */
  budget: number
  /** The part of the budget that is spent, in percent. */
  usedPct: number | null
  leads: number
  won: number
  wonValue: number
  /** What a lead cost. */
  cpl: number | null
  /** What came back of each riyal, in percent. */
  roi: number | null
  paceFlag: PaceFlag | null
  endedNoLeads: boolean
}

/** A part in whole percent, without the sign of a nothing; null where there is nothing to take it of. */
export const wholePercent = (part: number, whole: number): number | null =>
  whole > 0 ? Math.round((part / whole) * 100) || 0 : null

const shareOf = (amount: number, count: number): number | null => (count > 0 ? roundMoney(amount / count) : null)

/** One campaign by its own figures. */
export function campaignMetrics(campaign: CampaignSums, today: string): CampaignMetrics {
  const { id, leads, won, status } = campaign
  const spent = roundMoney(campaign.spent)
  const wonValue = roundMoney(campaign.won_value)
  const budget = num(campaign.budget)
  return {
    id,
    spent,
    budget,
    leads,
    won,
    wonValue,
    usedPct: wholePercent(spent, budget),
    cpl: shareOf(spent, leads),
    roi: wholePercent(wonValue - spent, spent),
    paceFlag: paceFlagOf(campaign, spent, budget, today),
    endedNoLeads: status === 'completed' && leads === 0 && spent > 0,
  }
}

/** Whether a campaign has spent too much, or while it runs, more than its days so far allow for. */
function paceFlagOf(campaign: CampaignSums, spent: number, budget: number, today: string): PaceFlag | null {
  if (budget <= 0) return null
  if (spent > budget) return 'over_budget'
  const { status, start_date, end_date } = campaign
  if (status !== 'active' || !start_date || !end_date) return null
  const days = Math.max(diffDays(start_date, end_date) + 1, 1)
  const elapsed = Math.min(Math.max(diffDays(start_date, today) + 1, 0), days)
  const planned = (budget * elapsed) / days
  return spent > 1.25 * planned && spent - planned > 0.05 * budget ? 'overspending' : null
}

/** What a campaign's team should look at, by the keys of its texts. */
export const warningsOf = ({ paceFlag, endedNoLeads }: CampaignMetrics): (PaceFlag | 'no_leads')[] => [
  ...(paceFlag ? [paceFlag] : []),
  ...(endedNoLeads ? (['no_leads'] as const) : []),
]

interface Totals {
  spent: number
  leads: number
  won: number
  wonValue: number
}

export interface ChannelFigures extends Totals {
  channel: string
  cpl: number | null
  roi: number | null
}

const totalsOf = (metrics: readonly Totals[]): Totals => ({
  spent: roundMoney(metrics.reduce((sum, { spent }) => sum + spent, 0)),
  leads: metrics.reduce((sum, { leads }) => sum + leads, 0),
  won: metrics.reduce((sum, { won }) => sum + won, 0),
  wonValue: roundMoney(metrics.reduce((sum, { wonValue }) => sum + wonValue, 0)),
})

/** What campaigns come to together, and channel by channel, the best return first. */
export function campaignsSummary(campaigns: readonly CampaignSums[], today: string) {
  const metricsOf = (some: readonly CampaignSums[]) => some.map(campaign => campaignMetrics(campaign, today))
  const all = totalsOf(metricsOf(campaigns))
  const channels = [...groupBy(campaigns, ({ channel }) => channel)].map(([channel, theirs]): ChannelFigures => {
    const totals = totalsOf(metricsOf(theirs))
    return {
      channel,
      ...totals,
      cpl: shareOf(totals.spent, totals.leads),
      roi: wholePercent(totals.wonValue - totals.spent, totals.spent),
    }
  })
  return {
    ...all,
    active: campaigns.filter(({ status }) => status === 'active').length,
    cpl: shareOf(all.spent, all.leads),
    /** What a customer cost. */
    cac: shareOf(all.spent, all.won),
    roi: wholePercent(all.wonValue - all.spent, all.spent),
    channels: channels.sort((a, b) => (b.roi ?? -1e9) - (a.roi ?? -1e9)),
  }
}
