/*
 * Draws the marketing dashboard from figures that the caller supplies. The period belongs to the
 * caller and is changed through onPeriod, while the choice of campaign and channel is kept here
 * and applied by marketingDashboardFigures, whose result feeds tiles, alerts, status counts and
 * the channel table. Names of campaigns and the choices of both filters come from the unfiltered
 * figures, so they stay complete whatever is chosen. Tiles and lines that lead elsewhere do so
 * through go, which the caller provides; nothing is written from here.
 */
import {
  BadgeCheck,
  BadgePercent,
  CircleDollarSign,
  ClipboardCheck,
  Gauge,
  HandCoins,
  Megaphone,
  Repeat,
  Target,
  Trophy,
  Unlink,
  Users,
} from 'lucide-react'
import { useMemo, useState } from 'react'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { KpiGrid, type KpiItem } from '../../foundation/dashboard/KpiGrid'
import { FindInput, findAmong } from '../../foundation/forms/FindInput'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { inputCls } from '../../foundation/kit/theme'
import { PeriodFields } from '../../foundation/lists/filters/PeriodFields'
import type { DateRange } from '../../foundation/lists/filters/periods'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { StatusBadge } from '../../foundation/records/statuses'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { channelColumns } from '../campaigns/CampaignsPanel'
import { CAMPAIGN_STATUSES } from '../campaigns/campaignStatuses'
import type { MarketingFigures } from '../jsonColumns'
import { campaignNames } from '../marketingTables'
import { percentOrDash, riyalsOrDash } from '../shownFigures'
import { marketingDashboardFigures } from './marketingDashboardFigures'
import { dashboardText } from './texts'

interface MarketingDashboardProps {
  /**
   * Figures as supplied, before the choice of campaign and channel made on this screen.
   */
  figures: MarketingFigures
  period: DateRange
  onPeriod: (period: DateRange) => void
  today: string
  /**
   * Accepts null because a campaign may have no channel.
   */
  nameOf: (channel: string | null) => string
  /** Opens another tab of marketing, at a campaign where one is named. */
  go: (tab: string, campaign?: string) => void
}

/** Marketing at a glance: what it costs, what it brings, and what waits for somebody. */
export function MarketingDashboard({ figures, period, onPeriod, today, nameOf, go }: MarketingDashboardProps) {
  const { lang } = useLanguage()
  // Looks a text up in the current language and fills in its values. The key type is taken from
  // dashboardText itself, so a key that it does not accept fails to compile.
  const text = (key: Parameters<typeof dashboardText>[1], values?: Parameters<typeof fillTemplate>[1]) =>
    fillTemplate(dashboardText(lang, key), values)
  // An empty string stands for all campaigns, and likewise for all channels below; it is also the
  // value of the select's first option.
  const [campaignId, setCampaign] = useState('')
  const [channel, setChannel] = useState('')
  // today is among the dependencies since what ends or starts soon is reckoned from it.
  const shown = useMemo(
    () => marketingDashboardFigures(figures, { campaignId, channel, today }),
    [figures, campaignId, channel, today],
  )
  const columns = useMemo(() => channelColumns(lang, nameOf), [lang, nameOf])
  // A Set keeps one entry per channel, in the order in which campaigns first use it: sms, email,
  // sms gives sms, email. Taken from all figures, not from shown, or choosing one channel would
  // remove the others from the select.
  const used = useMemo(() => [...new Set(figures.campaigns.map(one => one.channel))], [figures])
  // Built from all campaigns, so that every id in the filtered results can be looked up. Campaigns
  // that share a name get their reference added, which keeps alerts and choices distinguishable.
  const names = campaignNames(figures.campaigns)
  const findCampaign = useMemo(() => findAmong([...names].map(([value, label]) => ({ value, label }))), [names])
  // Campaigns and plans that wait are added up here: 2 campaigns and 1 plan make 3. The sum drives
  // the tile, its warning and whether the waiting card appears at all.
  const pending = shown.pendingCampaigns.length + shown.pendingPlans.length

  // Returns a handler instead of navigating at once, so open('campaigns') can be passed as
  // onClick. It calls go with the tab alone, and the click event never ends up as the campaign.
  const open = (tab: string) => () => go(tab)
  // Each tile that can be clicked opens the campaigns tab, the pending one included, although it
  // counts plans too; single plans are reached through the waiting card.
  const tiles: KpiItem[] = [
    {
      id: 'active',
      icon: Megaphone,
      label: text('active'),
      value: formatInt(shown.active),
      onClick: open('campaigns'),
    },
    {
      id: 'spent',
      icon: CircleDollarSign,
      label: text('spent'),
      value: SAR(shown.spent),
      sub: text('spent_of'),
      onClick: open('campaigns'),
    },
    {
      id: 'util',
      icon: Gauge,
      label: text('util'),
      value: percentOrDash(shown.utilization),
      sub: text('util_of', { held: SAR(shown.held) }),
      onClick: open('campaigns'),
    },
    {
      id: 'leads',
      icon: Users,
      label: text('leads'),
      value: formatInt(shown.leads),
      sub: text('leads_of'),
      onClick: open('campaigns'),
    },
    {
      id: 'qual',
      icon: BadgeCheck,
      label: text('qual'),
      value: percentOrDash(shown.qualRate),
      sub: text('qual_of'),
    },
    {
      id: 'conv',
      icon: Repeat,
      label: text('conv'),
      value: percentOrDash(shown.convRate),
      sub: text('conv_of'),
    },
    { id: 'cpl', icon: Target, label: text('cpl'), value: riyalsOrDash(shown.cpl), sub: text('cpl_of') },
    { id: 'cac', icon: Trophy, label: text('cac'), value: riyalsOrDash(shown.cac), sub: text('cac_of') },
    { id: 'wonv', icon: HandCoins, label: text('wonv'), value: SAR(shown.wonValue), sub: text('wonv_of') },
    { id: 'romi', icon: BadgePercent, label: text('romi'), value: percentOrDash(shown.roi), sub: text('romi_of') },
    {
      id: 'pend',
      icon: ClipboardCheck,
      label: text('pend'),
      value: formatInt(pending),
      warn: pending > 0,
      sub: text('pend_of', {
        campaigns: formatInt(shown.pendingCampaigns.length),
        plans: formatInt(shown.pendingPlans.length),
      }),
      onClick: open('campaigns'),
    },
    {
      id: 'unattr',
      icon: Unlink,
      label: text('unattr'),
      value: formatInt(shown.unattributed),
      sub: text('not_counted'),
      onClick: open('campaigns'),
    },
  ]
  // Lines appear in this order: over budget, ending soon, starting soon, late tasks. The same
  // campaign may be both over budget and ending soon, so the prefix in the key keeps React keys
  // unique. Late tasks make one line for all campaigns together; its id is undefined, so a click
  // opens the campaigns tab without naming a campaign.
  const alerts = [
    ...shown.overBudget.map(({ id }) => ({ key: `over ${id}`, id, text: text('a_over', { name: names.get(id) }) })),
    ...shown.endingSoon.map(({ id, end_date }) => ({
      key: `ending ${id}`,
      id,
      text: text('a_ending', { name: names.get(id), date: ltr(end_date ?? '') }),
    })),
    ...shown.startingSoon.map(({ id, start_date }) => ({
      key: `starting ${id}`,
      id,
      text: text('a_starting', { name: names.get(id), date: ltr(start_date ?? '') }),
    })),
    ...(shown.overdueTasks > 0
      ? [{ key: 'tasks', id: undefined, text: text('a_tasks', { n: formatInt(shown.overdueTasks) }) }]
      : []),
  ]
  // A channel stays if it has either spend or leads: one with 0 spent and 3 leads is shown, one
  // with neither is dropped.
  const performing = shown.channels.filter(({ spent, leads }) => spent > 0 || leads > 0)

  // The filters stand outside the check for campaigns, so somebody who picked a period without any
  // can still change it. That check looks at the unfiltered figures: a campaign and channel that
  // match nothing together still show the tiles, not the empty note.
  return (
    <div data-testid="mkd" className="grid grid-cols-1 gap-3">
      <div className="flex flex-wrap items-center gap-2 [&>:not(:first-child)]:w-36">
        <PeriodFields id="mkd" period={period} onChange={onPeriod} />
        <FindInput
          data-testid="mkd-campaign"
          aria-label={text('campaign')}
          placeholder={`${text('campaign')}: ${text('all')}`}
          value={campaignId}
          find={findCampaign}
          onFound={setCampaign}
          className={inputCls}
        />
        <select
          data-testid="mkd-channel"
          aria-label={text('channel')}
          value={channel}
          onChange={({ target }) => setChannel(target.value)}
          className={inputCls}
        >
          <option value="">
            {text('channel')}: {text('all')}
          </option>
          {used.map(key => (
            <option key={key} value={key}>
              {nameOf(key)}
            </option>
          ))}
        </select>
      </div>
      {figures.campaigns.length === 0 ? (
        <DashCard testId="mkd-empty" title={text('active')}>
          <EmptyNote text={text('empty')} />
        </DashCard>
      ) : (
        <>
          <KpiGrid items={tiles} />
          <div className="grid grid-cols-1 gap-3 lg:grid-cols-2">
            <DashCard testId="mkd-alerts" title={text('alerts')}>
              <LinkList
                empty={text('no_alerts')}
                lines={alerts.map(({ key, id, text: label }) => ({ key, label, onClick: () => go('campaigns', id) }))}
              />
            </DashCard>
            {pending > 0 && (
              <DashCard testId="mkd-pending" title={text('waiting')}>
                <LinkList
                  lines={[
                    ...shown.pendingCampaigns.map(({ id }) => ({
                      key: id,
                      label: `${text('campaign')}: ${names.get(id)}`,
                      // A waiting campaign is opened itself, whereas a waiting plan below only
                      // opens the plans tab, as go can name a campaign but no plan.
                      onClick: () => go('campaigns', id),
                    })),
                    ...shown.pendingPlans.map(({ id, title }) => ({
                      key: id,
                      label: `${text('plan')}: ${title}`,
                      onClick: open('plans'),
                    })),
                  ]}
                />
              </DashCard>
            )}
            <DashCard testId="mkd-status" title={text('by_status')}>
              <ul className="grid gap-1.5 text-sm">
                {shown.byStatus.map(({ status, count }) => (
                  <li key={status} className="flex items-center justify-between gap-3">
                    <StatusBadge of={CAMPAIGN_STATUSES} status={status} />
                    <bdi className="font-medium text-slate-900">{formatInt(count)}</bdi>
                  </li>
                ))}
              </ul>
            </DashCard>
            <DashCard testId="mkd-channels" title={text('channels')}>
              <DataTable cols={columns} rows={performing} empty={text('no_channels')} />
            </DashCard>
          </div>
          <p className="text-slate-600 text-xs leading-5">{text('note')}</p>
        </>
      )}
    </div>
  )
}

interface LinkListProps {
  /**
   * key must be unique within one list, because React tells the lines apart by it.
   */
  lines: { key: string; label: string; onClick: () => void }[]
  /**
   * Needed only where lines can be empty. The waiting card leaves it out, as it is drawn only when
   * something is pending.
   */
  empty?: string
}

/**
 * Shows lines that act on a click, for both the alerts and the waiting card. They are buttons
 * rather than links because each runs a handler and has no address of its own; a long list scrolls
 * inside its card.
 */
function LinkList({ lines, empty }: LinkListProps) {
  if (lines.length === 0) return <EmptyNote text={empty} />
  return (
    <ul className="-mx-2 max-h-64 overflow-y-auto text-sm">
      {lines.map(({ key, label, onClick }) => (
        <li key={key}>
          <button
            type="button"
            onClick={onClick}
            className="w-full cursor-pointer rounded-lg px-2 py-1.5 text-start transition-colors hover:bg-slate-100"
          >
            {label}
          </button>
        </li>
      ))}
    </ul>
  )
}
