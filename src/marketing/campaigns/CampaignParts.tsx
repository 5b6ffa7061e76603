/*
 * Provides the cards for a campaign's channel split, tasks, leads and log, all drawn from the same
 * details. The first three write through the record helpers and then call onSaved, which reads the
 * details again; they keep no list of their own, so a new or removed line shows up only through
 * that read. What is being typed lives in each card's state and is cleared once the write has
 * succeeded. The log merely displays.
 */
import { X } from 'lucide-react'
import { useState } from 'react'
import type { MarketingCampaign } from '../../foundation/backend/schema'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FindInput } from '../../foundation/forms/FindInput'
import { DateInput } from '../../foundation/forms/fields'
import { QuickAdd } from '../../foundation/forms/QuickAdd'
import { StepButton } from '../../foundation/forms/StepButton'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { Notice } from '../../foundation/kit/notices/Notice'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { inputCls } from '../../foundation/kit/theme'
import { sumMoney } from '../../foundation/tax/invoiceMaths'
import { riyadhTimestamp } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { apart, route } from '../../foundation/text/ltr'
import { shownPerson } from '../../foundation/text/names'
import { formatAmount, formatInt, num, SAR } from '../../foundation/text/numbers'
import type { useChannelCatalogue } from '../channels/channelCatalogue'
import type { CampaignDetails } from '../jsonColumns'
import { marketingText } from '../texts'
import { findLeads, leadNames, leadRecords, splitRecords, taskRecords } from './campaignRecords'
import { campaignBudget } from './campaignRules'
import { CAMPAIGN_STATUSES, type CampaignStatus } from './campaignStatuses'

interface PartProps {
  /**
   * Supplies the id that new channel lines, tasks and linked leads are tied to.
   */
  campaign: MarketingCampaign
  details: CampaignDetails
  /** Reads the campaign's records again. */
  onSaved: () => Promise<unknown>
}

const lineCls = 'flex min-h-9 flex-wrap items-center gap-x-3 gap-y-1 py-1 text-sm'
const listCls = 'divide-y divide-slate-100'

/** How the budget is split over channels. */
export function CampaignSplit(props: PartProps & { catalogue: ReturnType<typeof useChannelCatalogue> }) {
  const { campaign, details, catalogue, onSaved } = props
  const { lang } = useLanguage()
  const [key, setKey] = useState('')
  const [planned, setPlanned] = useState('')
  // Zero switches off the warning below, since there is then nothing to compare with. With 10000
  // held and channels of 6000 and 5000, the sum of 11000 brings it up; it warns and does not stop
  // further lines from being added.
  const held = campaignBudget(campaign)
  const allocated = sumMoney(details.channels, ({ planned_budget }) => planned_budget)
  // A channel can be picked once per campaign and only while active. Lines already in the split
  // come from the details instead, so a channel that was switched off later still shows its
  // amount. The inner key is the channel's own and hides the state of the same name.
  const free = catalogue.list.filter(
    ({ active, key }) => active && !details.channels.some(({ channel_key }) => channel_key === key),
  )

  // A refused insert returns early and keeps both inputs for another try. The choice is cleared
  // before the details are read again, because the added channel then leaves the options and the
  // select would hold a key that it no longer offers.
  async function add() {
    const row = { campaign_id: campaign.id, channel_key: key, planned_budget: num(planned) }
    if (!(await splitRecords.insertRow(row))) return
    tellSaved(catalogue.nameOf(key))
    setKey('')
    setPlanned('')
    await onSaved()
  }
  return (
    <DashCard testId="mk-split" title={marketingText(lang, 'split')}>
      <ul className={listCls}>
        {details.channels.map(({ id, channel_key, planned_budget }) => (
          <li key={id} className={lineCls}>
            <span className="min-w-0 grow">{catalogue.nameOf(channel_key)}</span>
            <bdi className="font-medium text-slate-900">{SAR(planned_budget)}</bdi>
            <DeleteButton testId={`mk-ch-del-${id}`} onDelete={() => splitRecords.deleteRow(id).then(onSaved)} />
          </li>
        ))}
      </ul>
      {held > 0 && allocated > held && (
        <Notice tone="risk" testId="mk-ch-over">
          {marketingText(lang, 'split_over')}
        </Notice>
      )}
      <QuickAdd id="mk-ch" label={marketingText(lang, 'add')} onAdd={add}>
        <select
          required
          data-testid="mk-ch-key"
          aria-label={marketingText(lang, 'channel')}
          value={key}
          onChange={({ target }) => setKey(target.value)}
          className={inputCls}
        >
          <option value="">{marketingText(lang, 'channel')}</option>
          {free.map(channel => (
            <option key={channel.key} value={channel.key}>
              {catalogue.nameOf(channel.key)}
            </option>
          ))}
        </select>
        <AmountInput
          data-testid="mk-ch-budget"
          aria-label={marketingText(lang, 'planned')}
          placeholder={marketingText(lang, 'planned')}
          value={planned}
          onText={setPlanned}
        />
      </QuickAdd>
    </DashCard>
  )
}

/**
 * The callers chain onSaved to the delete without looking at its result, so the list is read again
 * even when the delete resolves as refused. The translated name is given because the button shows
 * just an icon.
 */
function DeleteButton({ testId, onDelete }: { testId: string; onDelete: () => Promise<unknown> }) {
  const { t } = useLanguage()
  return (
    <StepButton testId={testId} name={t('delete')} onStep={onDelete}>
      <X aria-hidden className="size-3.5" />
    </StepButton>
  )
}

/**
 * Serves as the first draft, as the reset after a save and as the type of a draft. Empty strings
 * rather than null keep the inputs controlled.
 */
const NEW_TASK = { title: '', assignee: '', due_date: '' }

/** What is to be done for the campaign. */
export function CampaignTasks({ campaign, details, onSaved }: PartProps) {
  const { lang } = useLanguage()
  const [draft, setDraft] = useState(NEW_TASK)
  // Merges into the current draft through the updater form, so two changes in quick succession do
  // not overwrite each other.
  const change = (changes: Partial<typeof NEW_TASK>) => setDraft(current => ({ ...current, ...changes }))

  async function add() {
    const { title, assignee, due_date } = draft
    // Blank optional fields are stored as null and not as empty text. The title " Poster " with an
    // assignee of spaces and no date becomes "Poster", null and null.
    const task = { title: title.trim(), assignee: assignee.trim() || null, due_date: due_date || null }
    // On a refusal the draft stays as typed, since the reset comes after this line.
    if (!(await taskRecords.insertRow({ ...task, campaign_id: campaign.id }))) return
    tellSaved(task.title)
    setDraft(NEW_TASK)
    await onSaved()
  }
  return (
    <DashCard testId="mk-tasks" title={`${marketingText(lang, 'tasks')} (${formatInt(details.tasks.length)})`}>
      <ul className={listCls}>
        {details.tasks.map(({ id, title, assignee, due_date, status }) => {
          const isDone = status === 'done'
          return (
            <li key={id} className={lineCls}>
              <span className={`min-w-0 grow ${isDone ? 'text-slate-500 line-through' : ''}`}>
                {[title, assignee].flatMap(name => (name ? [apart(name)] : [])).join(' · ')}
                {due_date && (
                  <>
                    {' · '}
                    <bdi dir="ltr">{due_date}</bdi>
                  </>
                )}
              </span>
              <StepButton
                testId={`mk-task-toggle-${id}`}
                onStep={() => taskRecords.updateRow(id, { status: isDone ? 'todo' : 'done' }).then(onSaved)}
              >
                {marketingText(lang, isDone ? 'reopen' : 'done')}
              </StepButton>
              <DeleteButton testId={`mk-task-del-${id}`} onDelete={() => taskRecords.deleteRow(id).then(onSaved)} />
            </li>
          )
        })}
      </ul>
      <QuickAdd id="mk-task" label={marketingText(lang, 'add')} onAdd={add}>
        <input
          required
          data-testid="mk-task-title"
          aria-label={marketingText(lang, 'task')}
          placeholder={marketingText(lang, 'task')}
          value={draft.title}
          onChange={({ target }) => change({ title: target.value })}
          className={inputCls}
        />
        <input
          aria-label={marketingText(lang, 'assignee')}
          placeholder={marketingText(lang, 'assignee')}
          value={draft.assignee}
          onChange={({ target }) => change({ assignee: target.value })}
          className={inputCls}
        />
        <DateInput
          aria-label={marketingText(lang, 'due')}
          value={draft.due_date}
          onChange={({ target }) => change({ due_date: target.value })}
          className="min-w-38!"
        />
      </QuickAdd>
    </DashCard>
  )
}

/** Who came by the campaign. */
export function CampaignLeads({ campaign, details, onSaved }: PartProps) {
  const { lang } = useLanguage()
  // Holds the value that FindInput reports through onFound, which is then used as the id of the
  // lead to update.
  const [lead, setLead] = useState('')
  // Linking writes the campaign's id onto the lead, so a lead belongs to one campaign at a time
  // and linking it here replaces an earlier link. Unlinking sets the same field to null and keeps
  // the lead itself.
  const link = async () => {
    if (!(await leadRecords.updateRow(lead, { campaign_id: campaign.id }))) return
    tellSaved(campaign.name)
    setLead('')
    await onSaved()
  }
  // The count covers all linked leads, while the list may carry fewer. With a count of 120 and 100
  // leads delivered, the last line reads "+20"; when both agree, there is no such line.
  const unseen = details.lead_count - details.leads.length
  return (
    <DashCard testId="mk-leads" title={`${marketingText(lang, 'linked')} (${formatInt(details.lead_count)})`}>
      <ul className={`${listCls} max-h-72 overflow-y-auto`}>
        {[...leadNames(details.leads)].map(([id, name]) => (
          <li key={id} className={lineCls}>
            <span className="min-w-0 grow">
              <bdi>{name}</bdi>
            </span>
            <StepButton
              testId={`mk-unlink-${id}`}
              onStep={() => leadRecords.updateRow(id, { campaign_id: null }).then(onSaved)}
            >
              {marketingText(lang, 'unlink')}
            </StepButton>
          </li>
        ))}
        {unseen > 0 && <li className={`${lineCls} text-slate-500`}>+{formatInt(unseen)}</li>}
      </ul>
      <QuickAdd id="mk-link" label={marketingText(lang, 'link_lead')} onAdd={link}>
        <FindInput
          required
          data-testid="mk-link-lead"
          aria-label={marketingText(lang, 'link_lead')}
          placeholder={marketingText(lang, 'link_lead')}
          value={lead}
          find={findLeads}
          onFound={setLead}
          className={inputCls}
        />
      </QuickAdd>
    </DashCard>
  )
}

/**
 * Narrows free text from the log to a known status, so that the lookup in the status table
 * compiles.
 */
const isStatus = (text: string | null): text is CampaignStatus => text !== null && text in CAMPAIGN_STATUSES

/** What happened to the campaign, the latest first. */
export function CampaignLog({ details }: Pick<PartProps, 'details'>) {
  const { lang } = useLanguage()
  // A status missing from the table is shown as it was recorded instead of breaking the log. Empty
  // ones are filtered out before this runs on the pair, so an event without an earlier status
  // names its target alone.
  const statusName = (status: string | null) => (isStatus(status) ? CAMPAIGN_STATUSES[status][lang] : status)
  // For a revised budget the note is itself a pair of amounts: "5000 → 6000" is split at the
  // arrow, each side is formatted as an amount, and route joins them again for the language. Other
  // notes appear as written.
  return (
    <DashCard testId="mk-timeline" title={marketingText(lang, 'log')}>
      {details.events.length === 0 ? (
        <EmptyNote text={marketingText(lang, 'no_log')} />
      ) : (
        <ul className={listCls}>
          {details.events.map(({ id, at, action, from_status, to_status, actor, note }) => (
            <li key={id} className={lineCls}>
              <bdi dir="ltr" className="text-slate-500 text-xs">
                {riyadhTimestamp(at).slice(0, 16)}
              </bdi>
              <span className="min-w-0 grow">
                {marketingText(lang, `ev_${action}`)}
                {to_status && `: ${route([from_status, to_status].filter(Boolean).map(statusName), lang)}`}
                {actor && (
                  <>
                    {' · '}
                    <bdi>{shownPerson(actor, lang)}</bdi>
                  </>
                )}
                {note && (
                  <>
                    {' · '}
                    <bdi>{action === 'budget_revised' ? route(note.split(' → ').map(formatAmount), lang) : note}</bdi>
                  </>
                )}
              </span>
            </li>
          ))}
        </ul>
      )}
    </DashCard>
  )
}
