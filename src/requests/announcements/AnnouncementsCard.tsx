/*
 * Shows the announcements in force on a hub card and runs everything that can be done with them.
 * Opening a row sets `opened`, which shows the dialog; editing or adding sets `edited`, which
 * shows the form in its place. Writes go to the shared table first, and only when they succeed are
 * the hub cards read again, so the wall shows stored rows rather than local guesses. The same row
 * renderer also serves the list of announcements that are off the wall, which adds the reason.
 */
import { CalendarDays, Megaphone, Paperclip, Plus, ShieldAlert } from 'lucide-react'
import { useState } from 'react'
import type { Announcement } from '../../foundation/backend/schema'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { HubArt, HubDataCard, HubEmptyState, ShowMoreList } from '../../foundation/collaboration/cards'
import { activeAnnouncements } from '../../foundation/collaboration/hubContent'
import { formatHubDate } from '../../foundation/collaboration/hubDates'
import { useSignedIn } from '../../foundation/collaboration/useSignedIn'
import { Badge } from '../../foundation/kit/Badge'
import { showToast } from '../../foundation/kit/notices/toasts'
import { moduleScreen } from '../../foundation/kit/screens/moduleScreen'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { useHubCards } from '../useHubCards'
import type { AnnouncementRecord } from './AnnouncementForm'
import { AnnouncementsOff } from './AnnouncementsOff'
import { removeAttachments } from './attachments'

/**
 * The imports sit inside functions, so neither module is loaded along with the card. The form's
 * record type is imported as a type only, which leaves no trace at run time and doesn't undo this.
 */
const AnnouncementDialog = moduleScreen(() => import('./AnnouncementDialog'), 'AnnouncementDialog', null)
const AnnouncementForm = moduleScreen(() => import('./AnnouncementForm'), 'AnnouncementForm', null)

const { insertRow, updateRow, deleteRow } = sharedTables.announcements.actions
/**
 * One grant from a list is enough. `EDITORS` opens the list of what is off the wall and `WRITERS`
 * shows the button for a new announcement, so somebody with only `shared_services.news.create`
 * gets the button but not the list.
 */
const EDITORS = ['shared_services.news.edit', 'shared_services.news.publish']
const WRITERS = ['shared_services.news.create', 'shared_services.news.publish', 'shared_services.decisions.create']

/** The first words, on one line. */
export function announcementExcerpt(body: string): string {
  // Line breaks and runs of spaces shrink to one space before the length is measured, so the limit
  // applies to the text as it is shown.
  const text = body.replace(/\s+/g, ' ').trim()
  // A text of 90 characters stays whole; one of 91 is cut to its first 90 and gets the ellipsis.
  return text.length > 90 ? `${text.slice(0, 90)}…` : text
}

/** What the company tells its people. */
export function AnnouncementsCard() {
  const { t, lang } = useLanguage()
  const me = useSignedIn()
  const { cards, state, renew } = useHubCards()
  // It stays open once it is off the wall.
  const [opened, setOpened] = useState<Announcement | null>(null)
  // Null is a closed form, `'new'` an empty one and a row the form for that row. While it is set,
  // the form is rendered and the dialog isn't, even if `opened` is set too.
  const [edited, setEdited] = useState<Announcement | 'new' | null>(null)

  // Until the cards have arrived this works on an empty list, so nothing counts as in force.
  const inForce = activeAnnouncements(cards?.announcements ?? [], todayISO())

  async function save(record: AnnouncementRecord) {
    // The two writes report differently: an insert that failed gives null, while an update gives
    // its success directly. Both end up as one boolean for the form. Only a new row gets `active`
    // and its creator; an edit leaves both as they are, so changing a stopped announcement doesn't
    // publish it.
    const saved =
      edited === 'new' || !edited
        ? (await insertRow({ ...record, active: true, created_by: me.name })) !== null
        : await updateRow(edited.id, record)
    // The cards are read again before the form hears of the success. After a failed write there is
    // nothing new to read.
    if (saved) await renew()
    return saved
  }

  async function toggle(announcement: Announcement) {
    // Only an explicit false counts as stopped. A row whose `active` is null or missing is taken
    // as published, so its first toggle stops it.
    const active = announcement.active === false
    // When the write fails, the open dialog and the wall keep the state that is stored.
    if (!(await updateRow(announcement.id, { active }))) return
    // Whoever closed it meanwhile has done with it.
    setOpened(open => open && { ...open, active })
    await renew()
  }

  async function remove({ id, attachments }: Announcement) {
    // The row goes first. If that fails, its attachments are still there for it; the other way
    // round, a failure could leave an announcement that points to missing files.
    if (!(await deleteRow(id))) return false
    setOpened(null)
    // Files that couldn't be removed bring a message but don't undo the result: the announcement
    // is gone, so the answer is still true.
    if (!(await removeAttachments(attachments ?? []))) showToast(t('ss_att_left'))
    await renew()
    return true
  }

  // Used directly for the wall, without `why`, and passed as children to `AnnouncementsOff`, which
  // gives the reason that appears as a badge.
  const row = (announcement: Announcement, why?: string) => {
    const { id, kind, title, body, starts_on, created_at, attachments } = announcement
    // This choice matters only for compliance and calendar. Any other kind, null included, gets
    // the decision artwork instead, and a null kind is labelled as a decree.
    const Icon = kind === 'calendar' ? CalendarDays : ShieldAlert
    return (
      <button
        key={id}
        type="button"
        data-testid={`ann-${id}`}
        onClick={() => setOpened(announcement)}
        className="flex w-full cursor-pointer items-start gap-3 px-1 py-2.5 text-start text-sm hover:bg-slate-50"
      >
        {kind === 'compliance' || kind === 'calendar' ? (
          <span className="grid size-9 shrink-0 place-content-center rounded-full bg-amber-50 text-amber-800">
            <Icon aria-hidden className="size-4.5" />
          </span>
        ) : (
          <HubArt name="decisions/decision" className="size-9 shrink-0" />
        )}
        <span className="min-w-0 grow">
          <span className="block break-words font-medium text-slate-900">
            <bdi>{title}</bdi>
          </span>
          {body && (
            <span className="block break-words text-slate-600 leading-6">
              <bdi>{announcementExcerpt(body)}</bdi>
            </span>
          )}
          <span className="mt-1 flex flex-wrap items-center gap-2 text-slate-600 text-xs">
            {why && <Badge tone="warn" text={why} />}
            <Badge tone="none" text={t(`ann_${kind ?? 'decree'}`)} />
            {formatHubDate(starts_on || created_at, lang)}
            {!!attachments?.length && (
              <span data-testid={`ann-att-${id}`} className="inline-flex items-center gap-1">
                <Paperclip aria-hidden className="size-3.5" />
                {attachments.length}
              </span>
            )}
          </span>
        </span>
      </button>
    )
  }

  return (
    <HubDataCard
      testId="card-announcements"
      title={t('ann_wall')}
      icon={Megaphone}
      about="news"
      state={state}
      action={
        me.grants.some(grant => WRITERS.includes(grant)) && (
          <button
            type="button"
            data-testid="ann-new"
            title={t('ann_new')}
            onClick={() => setEdited('new')}
            className={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}
          >
            <Plus aria-hidden className="size-3.5" />
            {/* Three cards in a row leave the title no room beside it. */}
            <span className="xl:max-2xl:sr-only">{t('ann_new')}</span>
          </button>
        )
      }
    >
      <div className="grid min-h-full grid-cols-1 grid-rows-[1fr_auto]">
        {inForce.length === 0 ? (
          <HubEmptyState text={t('ann_none')} hint={t('ss_ann_hint')} art="announcements/announcement" />
        ) : (
          <div>
            <ShowMoreList items={inForce} limit={4} testId="ann-more">
              {announcement => row(announcement)}
            </ShowMoreList>
          </div>
        )}
        {me.grants.some(grant => EDITORS.includes(grant)) && <AnnouncementsOff>{row}</AnnouncementsOff>}
      </div>
      {edited ? (
        <AnnouncementForm
          initial={edited === 'new' ? undefined : edited}
          onSave={save}
          onClose={() => setEdited(null)}
        />
      ) : (
        opened && (
          <AnnouncementDialog
            announcement={opened}
            onEdit={() => {
              // The row moves from the dialog to the form. Clearing `opened` means that closing
              // the form leads back to the wall, not to a dialog with the values from before the
              // edit.
              setEdited(opened)
              setOpened(null)
            }}
            onToggle={() => toggle(opened)}
            onDelete={() => remove(opened)}
            onClose={() => setOpened(null)}
          />
        )
      )}
    </HubDataCard>
  )
}
