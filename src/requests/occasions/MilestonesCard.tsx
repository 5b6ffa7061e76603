/*
 * Lists the latest occasions on the hub and opens the dialogs to publish, choose a card or view
 * one. Both ways of publishing, the form and the card gallery, end in the same publish function,
 * which inserts the row and then renews the hub's data. Removing works in the opposite direction:
 * first the row, then its files, then the renewal. The list is derived from the hub's cards on
 * each render, so a change becomes visible through renew and not through local state. Rights
 * decide which buttons appear and whether the gallery lets a card be used.
 */
import { FolderKanban, PartyPopper, Plus } from 'lucide-react'
import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { Milestone } from '../../foundation/backend/schema'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { canManageRecord } from '../../foundation/collaboration/canManageRecord'
import { HubArt, HubDataCard, HubEmptyState, ShowMoreList } from '../../foundation/collaboration/cards'
import { latestMilestones } from '../../foundation/collaboration/hubContent'
import { formatHubDate } from '../../foundation/collaboration/hubDates'
import { useSignedIn } from '../../foundation/collaboration/useSignedIn'
import { removeSharedFiles } from '../../foundation/files/sharedFiles'
import { Badge } from '../../foundation/kit/Badge'
import { showToast } from '../../foundation/kit/notices/toasts'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { moduleScreen } from '../../foundation/kit/screens/moduleScreen'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { ConfirmDeleteButton } from '../ConfirmDeleteButton'
import { useSignedThumbs } from '../files/useSignedThumbs'
import { useHubCards } from '../useHubCards'
import { cardHeading, occasionTitle } from './cardKinds'

/** Holds the place of a card until it can be drawn. */
const ThumbPlace = () => <span className={`block ${thumbCls}`} />
/**
 * The import is wrapped in a function, so it starts when lazyScreen calls it and not when this
 * module loads. ThumbPlace has the same size classes as the thumbnail, which keeps the rows from
 * jumping.
 */
const CardThumb = lazyScreen(() => import('./CardThumb'), 'CardThumb', ThumbPlace)
const MilestoneForm = moduleScreen(() => import('./MilestoneForm'), 'MilestoneForm', null)
const MilestonePreview = moduleScreen(() => import('./MilestonePreview'), 'MilestonePreview', null)
const TemplateGallery = moduleScreen(() => import('./TemplateGallery'), 'TemplateGallery', null)

const { insertRow, deleteRow } = sharedTables.milestones.actions
/**
 * Shared by the two header buttons, so that they look alike wherever the rights place them.
 */
const buttonCls = `${secondaryBtnCls} ${compactBtnCls} shrink-0`

/** What the company congratulates its people on, and what it has achieved. */
export function MilestonesCard() {
  const { t, lang } = useLanguage()
  const me = useSignedIn()
  const { cards, state, renew } = useHubCards()
  // One value for both dialogs, so the form and the gallery can't be open together.
  const [dialog, setDialog] = useState<'form' | 'gallery' | null>(null)
  // Holds the record itself, not its id. The open preview therefore keeps showing what was
  // clicked, even when the list is renewed behind it.
  const [viewed, setViewed] = useState<Milestone | null>(null)

  // Before the hub's cards are there, an empty list stands in, so the code below needs no check
  // for null.
  const milestones = latestMilestones(cards?.milestones ?? [])
  // The result is looked up by thumbnail path, not by position, so a row finds its link whatever
  // the order. Rows without a photo add null to the list.
  const thumbs = useSignedThumbs(milestones.map(({ image_thumb_path }) => image_thumb_path))
  // Either is enough: approving for HR, or the grant to publish celebrations.
  const mayPublish = me.approvalDepts.includes('hr') || me.grants.includes('shared_services.celebrations.publish')
  // Whoever may publish may also use the cards, but the templates grant alone doesn't bring the
  // free form. Without either right the gallery still opens, with a note in place of its button.
  const mayUseCards = mayPublish || me.grants.includes('shared_services.celebrations.templates')

  async function publish(record: Parameters<typeof insertRow>[0]): Promise<boolean> {
    // The author is written after the spread, so a created_by inside the record can't replace the
    // signed-in name.
    const saved = await insertRow({ ...record, created_by: me.name })
    // The list is renewed before the answer goes back, so the dialog that called this waits for
    // the renewal as well.
    if (saved) await renew()
    // insertRow answers null when it fails; the dialogs expect a plain true or false.
    return saved !== null
  }

  async function remove({ id, image_path, image_thumb_path }: Milestone) {
    // The row goes first. If that fails, the files are left alone, so a record that is still
    // listed doesn't lose its picture.
    if (!(await deleteRow(id))) return
    const cleared = await removeSharedFiles(supabase, tenantContext.get().id, [image_path, image_thumb_path])
    // The occasion is already gone at this point, so files left behind bring a message but don't
    // stop the renewal.
    if (!cleared) showToast(t('ss_att_left'))
    await renew()
  }

  // Made once and placed in one of two spots: in the header for readers who may not publish, and
  // in the body for those whose header holds the button for a new occasion.
  const templates = (
    <button type="button" data-testid="ms-templates" onClick={() => setDialog('gallery')} className={buttonCls}>
      {t('ss_tpl_btn')}
    </button>
  )

  // Passed to ShowMoreList as its child and called for the items it shows, hence a function and
  // not a component.
  const row = (milestone: Milestone) => {
    // The date shown is event_date, or created_at where none was given. The form and the gallery
    // both store a cleared date as null, which leads to that second case.
    const { id, kind, person_name, note, event_date, created_at, image_thumb_path } = milestone
    const title = occasionTitle(milestone, lang)
    return (
      <div key={id} data-testid={`ms-${id}`} className="flex items-center gap-3 py-2 text-sm">
        <button
          type="button"
          data-testid={`ms-open-${id}`}
          aria-label={`${t('ss_view')}: ${title}`}
          onClick={() => setViewed(milestone)}
          className="shrink-0 cursor-pointer rounded-lg"
        >
          <MilestoneThumb milestone={milestone} link={image_thumb_path ? thumbs[image_thumb_path] : undefined} />
        </button>
        <div className="min-w-0 grow leading-6">
          <p className="break-words font-medium text-slate-900">
            <bdi>{title}</bdi>
          </p>
          {/* The whole message stands on the card, and below it. */}
          <p className="line-clamp-2 text-slate-600 text-xs leading-5 [overflow-wrap:anywhere]">
            <bdi>{person_name}</bdi>
            {person_name && note && ' — '}
            <bdi>{note}</bdi>
          </p>
          <p className="flex flex-wrap items-center gap-2 text-slate-600 text-xs">
            {kind === 'project' && <Badge tone="info" text={t('ms_project')} />}
            {formatHubDate(event_date || created_at, lang)}
          </p>
        </div>
        {canManageRecord(me, milestone) && <ConfirmDeleteButton id={`ms-${id}`} onDelete={() => remove(milestone)} />}
      </div>
    )
  }

  return (
    <HubDataCard
      testId="card-milestones"
      title={t('ms_card')}
      icon={PartyPopper}
      about="news"
      state={state}
      action={
        mayPublish ? (
          <button
            type="button"
            data-testid="ms-new"
            title={t('ms_new')}
            onClick={() => setDialog('form')}
            className={buttonCls}
          >
            <Plus aria-hidden className="size-3.5" />
            {/* Three cards in a row leave the title no room beside it. */}
            <span className="xl:max-2xl:sr-only">{t('ms_new')}</span>
          </button>
        ) : (
          templates
        )
      }
    >
      {mayPublish && templates}
      {milestones.length === 0 ? (
        <HubEmptyState text={t('ms_none')} hint={t('ss_ms_hint')} art="celebrations/celebration" />
      ) : (
        <ShowMoreList items={milestones} limit={4} testId="ms-more">
          {row}
        </ShowMoreList>
      )}
      {dialog === 'form' && <MilestoneForm onSave={publish} onClose={() => setDialog(null)} />}
      {dialog === 'gallery' && (
        <TemplateGallery
          mayUse={mayUseCards}
          onUse={(key, data) =>
            publish({
              kind: 'personal',
              occasion: 'other',
              // Stored in one language, whichever the page has; readers get it in their own.
              title: `${cardHeading(key, 'ar')}: ${data.name}`,
              person_name: data.name,
              event_date: data.date || null,
              note: data.message || null,
              template_key: key,
              template_data: data,
            })
          }
          onClose={() => setDialog(null)}
        />
      )}
      {viewed && <MilestonePreview milestone={viewed} onClose={() => setViewed(null)} />}
    </HubDataCard>
  )
}

/**
 * ThumbPlace further up reads this when it is drawn, not when it is defined, so the constant may
 * stand below it. It must stay at module level for that to work.
 */
const thumbCls = 'h-12 w-19 rounded-lg bg-slate-100 object-cover'

/** The card or photo of an occasion in small. */
function MilestoneThumb({ milestone, link }: { milestone: Milestone; link: string | undefined }) {
  const { id, kind, template_key, template_data } = milestone
  // A template key wins over a photo, the same order as in the large preview.
  if (template_key) return <CardThumb id={id} template_data={template_data} card={template_key} className={thumbCls} />
  // Reached by occasions without a card. A photo whose link isn't there yet falls through to the
  // icon below, and is shown once a link arrives.
  if (link) return <img data-testid={`ms-thumb-${id}`} src={link} alt="" className={thumbCls} />
  return (
    <span className="grid h-12 w-19 place-content-center rounded-lg bg-brand-tint text-brand">
      {kind === 'project' ? (
        <FolderKanban aria-hidden className="size-6" />
      ) : (
        <HubArt name="celebrations/celebration" className="size-10" />
      )}
    </span>
  )
}
