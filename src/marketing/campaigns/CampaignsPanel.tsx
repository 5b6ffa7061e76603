/*
 * Shows the marketing campaigns as a list with key figures, a table by channel and a drawer for
 * one campaign. Two reads feed it: the campaign rows, and sums from the server that are turned
 * into metrics and joined to the rows by id. The rows can be there before the sums, so metrics may
 * be null and then show as a dash or an empty cell. Opening a campaign from the list, or saving a
 * new one, asks for the sums again. The drawer gets the same rows, fields and channel catalogue as
 * the list.
 */
import { BadgePercent, CircleDollarSign, Megaphone, PanelRightOpen, Target, Trophy, Unlink, Users } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { MarketingCampaign } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { StatusBadge } from '../../foundation/records/statuses'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatAmount, formatInt, SAR } from '../../foundation/text/numbers'
import { useChannelCatalogue } from '../channels/channelCatalogue'
import { useCampaigns, useMissingFile } from '../marketingTables'
import { percentOrDash, riyalsOrDash } from '../shownFigures'
import { marketingText } from '../texts'
import { CampaignDetail } from './CampaignDetail'
import { campaignFault, campaignFields, enteredCampaign } from './campaignForm'
import {
  type CampaignMetrics,
  type ChannelFigures,
  campaignMetrics,
  campaignsSummary,
  warningsOf,
} from './campaignMetrics'
import { CAMPAIGN_STATUSES } from './campaignStatuses'

interface CampaignsPanelProps {
  /**
   * An ISO date. The pace of running campaigns is measured up to this day, and the metrics are
   * worked out again when it changes.
   */
  today: string
  /** Who works: new campaigns are theirs. */
  user: string
  /** The campaign to open at once. */
  openId?: string
}

interface ListedCampaign extends MarketingCampaign {
  /** Null until the server has summed them up. */
  metrics: CampaignMetrics | null
}

/** Every campaign with what it costs and brings, and the way to a new one. */
export function CampaignsPanel({ today, user, openId }: CampaignsPanelProps) {
  const { lang } = useLanguage()
  const text = (key: Parameters<typeof marketingText>[1]) => marketingText(lang, key)
  const { exists, rows: campaigns, ...source } = useCampaigns()
  const sqlFile = useMissingFile()
  const { rows: plans } = useOptionalTenantTable('marketing_plans')
  const catalogue = useChannelCatalogue(lang)
  // The arguments stay null until the campaigns table is known to exist. `exists` has a state
  // besides true and false while that is unknown, which is why the screen below compares it with
  // false before it reports the table as not enabled.
  const { figures, retry } = useFigures('marketing_figures', exists ? {} : null)
  // Holds the id and not the row, so that the drawer takes its campaign from the current list on
  // each render. `openId` is just the initial value: on later renders useState ignores it.
  const [opened, setOpened] = useState(openId)

  // Stays empty until the figures are there, which the cards below show as a dash instead of a
  // misleading zero.
  const summary = useMemo(() => figures && campaignsSummary(figures.campaigns, today), [figures, today])
  const listed = useMemo(() => {
    // Without figures the Map is built from undefined and is simply empty, so each campaign gets
    // null metrics. The same happens to a campaign that was added after the figures were read,
    // until they are read again.
    const metrics = new Map(figures?.campaigns.map(sums => [sums.id, campaignMetrics(sums, today)]))
    return campaigns.map(
      (campaign): ListedCampaign => ({
        ...campaign,
        metrics: metrics.get(campaign.id) ?? null,
      }),
    )
  }, [campaigns, figures, today])
  // Taken out of the catalogue so that the memos below depend on these two functions and not on
  // the object that carries them.
  const { nameOf, options } = catalogue
  const columns = useMemo(() => campaignColumns(lang, nameOf), [lang, nameOf])
  const fields = useMemo(() => campaignFields({ plans, channels: options, user }), [plans, options, user])

  // Undefined while nothing is opened, and also when the id is not among the rows, for instance
  // before they have loaded. The drawer then stays away and appears once a row with that id
  // arrives.
  const campaign = listed.find(({ id }) => id === opened)
  function open({ id }: ListedCampaign) {
    setOpened(id)
    void retry() // accounting may have paid for it since the list was read
  }
  // Builds one key figure together with the table behind it. The card of active campaigns lists
  // just those with that status, the other cards list all campaigns. A click on a row there opens
  // the same drawer as the main list. A value left undefined becomes a dash.
  const figure = (id: string, icon: typeof Target, label: Parameters<typeof marketingText>[1], value?: string) => ({
    id,
    icon,
    label: text(label),
    value: value ?? '—',
    detail: {
      title: text(label),
      cols: columns,
      onRow: open,
      rows: id === 'active' ? listed.filter(({ status }) => status === 'active') : listed,
    },
  })
  // Empty until the summary is there, which also keeps the card with the channel table off the
  // page.
  const channels = summary?.channels ?? []

  return (
    <div className="grid grid-cols-1 gap-3">
      <CrudListScreen<ListedCampaign, (typeof fields)[number]>
        id="mk"
        title={{ ar: 'الحملات التسويقية', en: 'Marketing campaigns' }}
        subtitle={text('roi_note')}
        newLabel={{ ar: 'حملة جديدة', en: 'New campaign' }}
        notEnabled={exists === false}
        sqlFile={sqlFile}
        {...listState(source)}
        kpis={[
          figure('active', Megaphone, 'active', summary ? formatInt(summary.active) : undefined),
          figure('spent', CircleDollarSign, 'total_spend', summary ? SAR(summary.spent) : undefined),
          figure('leads', Users, 'leads', summary ? formatInt(summary.leads) : undefined),
          figure('cpl', Target, 'cpl', riyalsOrDash(summary?.cpl ?? null)),
          figure('cac', Trophy, 'cac', riyalsOrDash(summary?.cac ?? null)),
          figure('roi', BadgePercent, 'roi', percentOrDash(summary?.roi ?? null)),
          figure('unattr', Unlink, 'unattributed', figures ? formatInt(figures.unattributed) : undefined),
        ]}
        fields={fields}
        validate={values => campaignFault(values, options)}
        rows={listed}
        columns={columns}
        searchKeys={['name', 'name_en', 'ref', 'owner_name']}
        statusKey="status"
        statusOptions={optionsOf(CAMPAIGN_STATUSES)}
        exportName="marketing-campaigns"
        emptyText={{ ar: 'لا توجد حملات بعد.', en: 'No campaigns yet.' }}
        rowActions={[
          {
            key: 'edit',
            label: { ar: 'فتح', en: 'Open' },
            icon: PanelRightOpen,
            testId: ({ id }) => `mk-open-${id}`,
            onClick: open,
          },
        ]}
        onSave={async record => {
          // `enteredCampaign` has to run first: it turns a missing budget into 0 and rounds the
          // lead goal, so 12.6 leads are stored as 13. The creator is set here because the form
          // has no field for it.
          const saved = await source.insertRow({ ...enteredCampaign(record), created_by: user })
          // The new row has no metrics until the sums are read again. After a failed save there is
          // nothing to read, and the falsy result goes back to the form screen.
          if (saved) await retry()
          return saved
        }}
      />
      {channels.length > 0 && (
        <DashCard testId="mk-channels" title={text('channels')}>
          <DataTable cols={channelColumns(lang, nameOf)} rows={channels} />
          <p className="mt-2 text-slate-600 text-xs leading-5">{text('roi_note')}</p>
        </DashCard>
      )}
      {campaign && (
        <Modal open size="drawer" title={campaign.name} onClose={() => setOpened(undefined)}>
          <CampaignDetail
            key={campaign.id}
            campaign={campaign}
            metrics={campaign.metrics}
            onChange={source.updateRow}
            onFigures={retry}
            catalogue={catalogue}
            fields={fields}
            today={today}
            user={user}
          />
        </Modal>
      )}
    </div>
  )
}

const ROI = { ar: 'العائد', en: 'ROI' }

type NameOf = (channel: string | null) => string

function campaignColumns(lang: Lang, nameOf: NameOf): ReportColumn<ListedCampaign>[] {
  const text = (key: Parameters<typeof marketingText>[1]) => marketingText(lang, key)
  // The warnings in the user's language, none as long as the metrics are missing. With 1200 spent
  // of a budget of 1000, `warningsOf` gives 'over_budget', and its text appears under the name.
  const flagsOf = ({ metrics }: ListedCampaign) => (metrics ? warningsOf(metrics).map(text) : [])
  return [
    {
      key: 'name',
      label: { ar: 'الحملة', en: 'Campaign' },
      strong: true,
      // The same parts as in `render`, as one plain string. The filter drops an empty reference,
      // so that a campaign 'Spring' without one on the channel 'Social' reads 'Spring · Social'
      // and not 'Spring ·  · Social'.
      text: row => [row.name, row.ref, nameOf(row.channel), ...flagsOf(row)].filter(Boolean).join(' · '),
      // Names and references may run in the other direction than the page. Each is isolated in a
      // bdi element, so that it doesn't reorder the dot and the channel beside it.
      render: row => (
        <span dir={lang === 'en' ? 'ltr' : 'rtl'} className="block">
          <bdi className="block w-fit">{row.name}</bdi>
          <span className="font-normal text-slate-500 text-xs">
            {row.ref && <bdi dir="ltr">{row.ref}</bdi>} · {nameOf(row.channel)}
          </span>
          {flagsOf(row).map(flag => (
            <span key={flag} data-testid={`mk-flag-${row.id}`} className="block font-normal text-rose-700 text-xs">
              {flag}
            </span>
          ))}
        </span>
      ),
    },
    { key: 'budget', label: { ar: 'الميزانية', en: 'Budget' }, type: 'money', total: 'sum' },
    {
      key: 'spent',
      label: text('spent'),
      type: 'money',
      total: 'sum',
      // Null means not summed up yet, which is different from a campaign that has spent 0.
      value: ({ metrics }) => metrics?.spent ?? null,
      // The percentage is left out where the budget is 0 or less, as there is nothing to take a
      // part of. With 250 spent of 1000 it is 25. The base is the requested budget, as in
      // `CampaignMetrics`.
      render: ({ metrics }) =>
        metrics && (
          <>
            {formatAmount(metrics.spent)}
            {metrics.usedPct !== null && (
              <span className="block font-normal text-slate-500 text-xs">({percentOrDash(metrics.usedPct)})</span>
            )}
          </>
        ),
    },
    { key: 'leads', label: text('leads'), type: 'num', total: 'sum', value: ({ metrics }) => metrics?.leads ?? null },
    { key: 'won', label: text('won'), type: 'num', total: 'sum', value: ({ metrics }) => metrics?.won ?? null },
    {
      key: 'cpl',
      label: text('cpl'),
      type: 'money',
      card: 'none',
      // Null also for a campaign without leads, since its spending can't be divided among none. It
      // has no total, because costs per lead don't add up across campaigns.
      value: ({ metrics }) => metrics?.cpl ?? null,
    },
    {
      key: 'roi',
      label: ROI,
      type: 'pct',
      card: 'none',
      // Null where nothing was spent. With 1000 spent and 2500 won, the return is (2500 - 1000) /
      // 1000, so 150 percent.
      value: ({ metrics }) => metrics?.roi ?? null,
      render: ({ id, metrics }) => <span data-testid={`mk-roi-${id}`}>{percentOrDash(metrics?.roi ?? null)}</span>,
    },
    {
      key: 'status',
      label: { ar: 'الحالة', en: 'Status' },
      // Gives the label in the user's language and not the stored key, in the same words that the
      // status table holds for the badge.
      text: ({ status }) => CAMPAIGN_STATUSES[status][lang],
      render: ({ status }) => <StatusBadge of={CAMPAIGN_STATUSES} status={status} />,
    },
  ]
}

/** What each channel costs and brings. */
export const channelColumns = (lang: Lang, nameOf: NameOf): ReportColumn<ChannelFigures>[] => [
  { key: 'channel', label: marketingText(lang, 'channel'), strong: true, text: ({ channel }) => nameOf(channel) },
  { key: 'spent', label: marketingText(lang, 'spent'), type: 'money' },
  { key: 'leads', label: marketingText(lang, 'leads'), type: 'num' },
  {
    key: 'cpl',
    label: marketingText(lang, 'cpl'),
    type: 'money',
    value: ({ cpl }) => cpl,
    // A channel without leads has no cost per lead and gets a dash. One with 900 spent and 12
    // leads shows 75.
    render: ({ cpl }) => (cpl === null ? '—' : formatAmount(cpl)),
  },
  {
    key: 'roi',
    label: ROI,
    type: 'pct',
    value: ({ roi }) => roi,
    // A negative figure is a real result: 500 spent with nothing won gives -100 percent, while a
    // channel without spending has null and gets a dash.
    render: ({ roi }) => percentOrDash(roi),
  },
]
