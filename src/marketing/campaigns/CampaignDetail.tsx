/*
 * Shows one campaign: its status and possible moves, a row of figures, and cards for facts,
 * spending, channels, tasks, leads and log. The campaign and its metrics come from the parent,
 * while the cards live on details that are read here by the campaign's id. Edits and moves both go
 * through one function that saves and then reads the figures again, and the cards get the same
 * renewal to call after their own saves. While the details load or fail, the upper part stays
 * usable.
 */
import { useState } from 'react'
import { changedFields } from '../../foundation/backend/changedFields'
import type { MarketingCampaign } from '../../foundation/backend/schema'
import type { TableActions } from '../../foundation/backend/tableSource'
import { useFigures } from '../../foundation/backend/useFigures'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import { Facts } from '../../foundation/kit/Facts'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { CrudForm } from '../../foundation/lists/crud/CrudForm'
import { recordOf } from '../../foundation/lists/crud/crudSpec'
import { fieldColumns } from '../../foundation/lists/crud/fieldColumns'
import { formatCell } from '../../foundation/lists/table/columns'
import { StatusBadge } from '../../foundation/records/statuses'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { pickLang } from '../../foundation/text/pickLang'
import type { useChannelCatalogue } from '../channels/channelCatalogue'
import type { SpendEntry } from '../jsonColumns'
import { percentOrDash, riyalsOrDash } from '../shownFigures'
import { SpendRequestsSection } from '../spending/SpendRequestsSection'
import { marketingText } from '../texts'
import { CampaignMoves } from './CampaignMoves'
import { CampaignLeads, CampaignLog, CampaignSplit, CampaignTasks } from './CampaignParts'
import { campaignFault, type campaignFields, enteredCampaign } from './campaignForm'
import { type CampaignMetrics, wholePercent } from './campaignMetrics'
import { campaignBudget } from './campaignRules'
import { CAMPAIGN_STATUSES, isFilledIn } from './campaignStatuses'

interface CampaignDetailProps {
  campaign: MarketingCampaign
  /**
   * Null leaves dashes in the figure row for spending, leads, return and use, while the requested
   * and approved budgets still show, since they come from the campaign itself.
   */
  metrics: CampaignMetrics | null
  catalogue: ReturnType<typeof useChannelCatalogue>
  fields: ReturnType<typeof campaignFields>
  today: string
  /** Who works, and asks for money. */
  user: string
  /**
   * Its result decides what follows a save: a falsy one means that nothing is read again.
   */
  onChange: TableActions<'marketing_campaigns'>['updateRow']
  /** Sums up the campaigns again. */
  onFigures: () => Promise<unknown>
}

/**
 * The English name already stands beside the status and the budget among the figures as the
 * requested amount, so these keys are handed to fieldColumns along with the facts.
 */
const SHOWN_ABOVE = ['name', 'name_en', 'budget'].map(key => ({ key, label: '' }))

/** One campaign: where it stands, what it costs, and what its team does for it. */
export function CampaignDetail(props: CampaignDetailProps) {
  const { campaign, metrics, catalogue, fields, today, user, onChange, onFigures } = props
  const { t, lang } = useLanguage()
  // The key type is taken from marketingText itself, so a key it does not accept fails to compile.
  const text = (key: Parameters<typeof marketingText>[1]) => marketingText(lang, key)
  const { figures: details, failed, retry } = useFigures('campaign_details', { p_id: campaign.id })
  // The form is mounted only while this is true, so each opening starts from the campaign as it is
  // then and closing drops what was typed.
  const [editing, setEditing] = useState(false)
  // The budget against which the used percentage is measured; campaignBudget decides it, so it
  // need not equal the requested amount shown beside it.
  const held = campaignBudget(campaign)
  // Two sources have to follow a save: the details behind the cards and the sums that the parent
  // holds. Renewing one alone would let the figure row and the cards disagree.
  const renew = () => Promise.all([retry(), onFigures()])

  // Form and moves both wait for this. The result is passed on after the renewal, so a caller that
  // hears of success can count on both reads having been completed; after a refused save the
  // renewal is skipped and the caller learns of the refusal.
  async function change(changes: Partial<MarketingCampaign>) {
    const changed = await onChange(campaign.id, changes)
    if (changed) await renew()
    return changed
  }

  // Falsy until details exist, and then spread into the cards as their common props. Below, parts
  // is tested before failed, so details that are still held keep the cards, and the drafts typed
  // into them, on screen even if a later read fails.
  const parts = details && { campaign, details, onSaved: renew }
  return (
    <div data-testid="mk-detail" className="grid grid-cols-1 gap-3">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        {campaign.ref && (
          <bdi dir="ltr" data-testid="mk-ref" className="text-slate-600 text-sm">
            {campaign.ref}
          </bdi>
        )}
        <span data-testid="mk-status">
          <StatusBadge of={CAMPAIGN_STATUSES} status={campaign.status} />
        </span>
        {campaign.name_en && <bdi className="text-slate-600 text-sm">{campaign.name_en}</bdi>}
        {isFilledIn(campaign) && (
          <button
            type="button"
            data-testid="mk-edit"
            onClick={() => setEditing(true)}
            className={`${secondaryBtnCls} ${compactBtnCls}`}
          >
            {t('edit')}
          </button>
        )}
        <span className="ms-auto">
          <CampaignMoves campaign={campaign} onMove={change} />
        </span>
      </div>
      <FigureRow
        items={[
          { id: 'spent', label: text('spent'), value: riyalsOrDash(metrics?.spent ?? null) },
          { id: 'leads', label: text('leads'), value: metrics ? formatInt(metrics.leads) : '—' },
          { id: 'roi', label: text('roi'), value: percentOrDash(metrics?.roi ?? null) },
          { id: 'requested', label: text('requested'), value: SAR(campaign.budget) },
          { id: 'approved', label: text('approved_budget'), value: riyalsOrDash(campaign.approved_budget) },
          { id: 'used', label: text('used'), value: percentOrDash(metrics && wholePercent(metrics.spent, held)) },
        ]}
      />
      {parts ? (
        <div className="grid grid-cols-1 items-start gap-3 lg:grid-cols-2">
          <div className="grid grid-cols-1 gap-3">
            <DashCard testId="mk-facts" title={text('campaign_facts')}>
              <Facts
                rows={fieldColumns(fields, campaign, lang, SHOWN_ABOVE).map(column => [
                  pickLang(column.label, lang),
                  formatCell(column, campaign),
                ])}
              />
            </DashCard>
            <DashCard testId="mk-spend" title={text('spend')}>
              <SpendLines spend={parts.details.spend} />
              <SpendRequestsSection {...parts} requests={parts.details.requests} today={today} user={user} />
            </DashCard>
            <CampaignSplit {...parts} catalogue={catalogue} />
          </div>
          <div className="grid grid-cols-1 gap-3">
            <CampaignTasks {...parts} />
            <CampaignLeads {...parts} />
            <CampaignLog details={parts.details} />
          </div>
        </div>
      ) : failed ? (
        <NotLoaded id="mk-detail" onRetry={retry} />
      ) : (
        <ScreenLoading />
      )}
      {editing && (
        <CrudForm
          id="mk"
          title={`${t('edit')}: ${apart(campaign.name)}`}
          fields={fields}
          initial={campaign}
          row={campaign}
          validate={values => campaignFault(values, catalogue.options)}
          onSave={entered => {
            // The typed values are first turned into a record by the field definitions and then
            // adjusted by enteredCampaign. The comparison has to come last, because raw form
            // values could differ from the stored ones in form alone.
            const record = enteredCampaign(recordOf<MarketingCampaign, (typeof fields)[number]>(fields, entered))
            // Just the differences from the campaign as shown go to the save, so an edit of the
            // budget does not carry the other fields along.
            return change(changedFields<Partial<MarketingCampaign>>(campaign, record))
          }}
          nameOf={() => campaign.name}
          onClose={() => setEditing(false)}
        />
      )}
    </div>
  )
}

/**
 * An entry without a description, be it null or empty, falls back to the custody label if it has
 * custody and otherwise stays blank. Long lists scroll inside the card instead of stretching the
 * column.
 */
function SpendLines({ spend }: { spend: SpendEntry[] }) {
  const { lang } = useLanguage()
  if (spend.length === 0) return <EmptyNote text={marketingText(lang, 'no_spend')} />
  return (
    <ul className="max-h-60 divide-y divide-slate-100 overflow-y-auto text-sm">
      {spend.map(({ id, spend_date, description, amount, custody }) => (
        <li key={id} className="flex items-baseline gap-3 py-1.5">
          <bdi dir="ltr" className="shrink-0 text-slate-500">
            {spend_date}
          </bdi>
          <span className="min-w-0 grow break-words">
            <bdi>{description || (custody && marketingText(lang, 'custody'))}</bdi>
          </span>
          <bdi className="whitespace-nowrap font-medium text-slate-900">{SAR(amount)}</bdi>
        </li>
      ))}
    </ul>
  )
}
