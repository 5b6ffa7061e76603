/*
 * Shows one meeting in a modal, from which it can be joined, copied, edited or cancelled. A single
 * flag in the dialog switches the body between the read-only details and the edit form, so only
 * one of them is mounted at a time and unsaved field text is gone once the form is left. Saving,
 * cancelling and joining leave through callbacks; a true answer to a cancellation closes the
 * dialog. The form keeps the meeting as it was when the form opened and compares its fields with
 * that copy, so an untouched link or time isn't judged again.
 */
import { type ReactNode, useState } from 'react'
import type { Meeting } from '../../foundation/backend/schema'
import { CHAT_ROOMS } from '../../foundation/collaboration/chat'
import { isHttpsUrl } from '../../foundation/collaboration/hubContent'
import { formatFullMoment } from '../../foundation/collaboration/hubDates'
import { isMeetingLink } from '../../foundation/collaboration/meetings'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateTimeInput } from '../../foundation/forms/fields'
import { StepButton } from '../../foundation/forms/StepButton'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Facts } from '../../foundation/kit/Facts'
import { dangerBtnCls, dialogBarCls, inputCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useCopy } from '../../foundation/kit/useCopy'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { serviceTime } from '../messenger/teamNews'
import { momentOfField, startFault, toLocalDateTimeValue } from './meetingTimes'
import { providerName } from './providers'

interface MeetingDetailDialogProps {
  meeting: Meeting
  /**
   * Decides on the edit and cancel buttons alone; joining and copying depend on the link.
   */
  canManage: boolean
  /** Tells whether it was saved. */
  onSave: (meeting: Meeting, patch: Partial<Meeting>) => Promise<boolean>
  /**
   * True means the meeting is cancelled and the details may close; on false they stay.
   */
  onCancel: (meeting: Meeting) => Promise<boolean>
  onJoin: (meeting: Meeting) => void
  onClose: () => void
}

/** All about a meeting, and what its organiser can still change. */
export function MeetingDetailDialog({ onClose, ...dialog }: MeetingDetailDialogProps) {
  const [editing, setEditing] = useState(false)
  const { meeting, onSave } = dialog
  return (
    <Modal
      open
      title={
        <>
          {meeting.emergency && '🚨 '}
          <bdi>{meeting.title}</bdi>
        </>
      }
      onClose={onClose}
    >
      {editing ? (
        <MeetingEditForm meeting={meeting} onSave={patch => onSave(meeting, patch)} onBack={() => setEditing(false)} />
      ) : (
        <MeetingDetails {...dialog} onEdit={() => setEditing(true)} onClose={onClose} />
      )}
    </Modal>
  )
}

function MeetingDetails({
  meeting,
  canManage,
  onCancel,
  onJoin,
  onEdit,
  onClose,
}: Omit<MeetingDetailDialogProps, 'onSave'> & { onEdit: () => void }) {
  const { t, lang } = useLanguage()
  // The first press on cancel only sets this, which puts the confirming button in place of the
  // first. It isn't set back here, so the question stands until the details unmount, for example
  // by a visit to the edit form.
  const [asking, setAsking] = useState(false)
  const { audience, provider, created_by, duration_min } = meeting
  // Trimmed once, so the address shown, the join test and the copied text agree; undefined when
  // the meeting has no link.
  const link = meeting.link?.trim()
  // Undefined for 'all' and for an audience that isn't in the list of rooms.
  const room = CHAT_ROOMS.find(({ id }) => id === audience)

  // No other address is safe to follow.
  const shownLink = isHttpsUrl(link) ? (
    <a dir="ltr" href={link} target="_blank" rel="noopener noreferrer" className="text-brand underline">
      {link}
    </a>
  ) : (
    link
  )

  // The audience has three cases: a known room shows its translated name, 'all' the text for
  // everyone, and another value its own id without the prefix, so an unlisted 'dept:stock' would
  // read 'stock'. A missing duration or provider is passed on as it is, so no row reads like 'null
  // minutes'.
  const rows: [string, ReactNode][] = [
    [t('mt_when'), formatFullMoment(meeting.starts_at, lang)],
    [t('mt_duration'), duration_min && `${duration_min} ${t('ss_mt_min')}`],
    [t('mt_audience'), room ? t(room.groupKey) : audience === 'all' ? t('mt_all') : audience?.replace('dept:', '')],
    [t('mt_provider'), provider && providerName(provider, t)],
    [t('ss_mt_by'), shownPerson(created_by, lang)],
    [t('mt_link'), shownLink],
  ]

  async function cancel() {
    // Awaited before closing, so that a cancellation that didn't go through leaves the details on
    // screen for another attempt.
    const cancelled = await onCancel(meeting)
    if (cancelled) onClose()
  }

  // Joining needs a link that isMeetingLink accepts, copying just one that isn't blank, so a link
  // of another service can still be copied.
  return (
    <div data-testid="meeting-detail">
      <Facts rows={rows} />
      <div className={`${dialogBarCls} flex-wrap`}>
        {isMeetingLink(link) && (
          <button type="button" data-testid="md-join" onClick={() => onJoin(meeting)} className={primaryBtnCls}>
            {t('mt_join')}
          </button>
        )}
        {link && <CopyButton text={link} />}
        {canManage && (
          <>
            <button type="button" data-testid="md-edit" onClick={onEdit} className={secondaryBtnCls}>
              {t('edit')}
            </button>
            {asking ? (
              <StepButton testId="md-cancel-confirm" onStep={cancel} look={dangerBtnCls}>
                {t('ss_mt_cancel_confirm')}
              </StepButton>
            ) : (
              <button type="button" data-testid="md-cancel" onClick={() => setAsking(true)} className={secondaryBtnCls}>
                {t('ss_mt_cancel_meeting')}
              </button>
            )}
          </>
        )}
      </div>
    </div>
  )
}

/**
 * The copied state lives in this button, so a change of its label doesn't redraw the details
 * around it.
 */
function CopyButton({ text }: { text: string }) {
  const { t } = useLanguage()
  const { copied, copy } = useCopy()
  return (
    <button type="button" data-testid="md-copy" onClick={() => copy(text)} className={secondaryBtnCls}>
      {t(copied ? 'ss_mt_copied' : 'ss_mt_copy')}
    </button>
  )
}

interface MeetingEditFormProps {
  meeting: Meeting
  /**
   * Takes the patch alone: the dialog adds the meeting, and adds the latest one, while the form
   * compares with its own copy.
   */
  onSave: (patch: Partial<Meeting>) => Promise<boolean>
  onBack: () => void
}

function MeetingEditForm({ meeting: latest, onSave, onBack }: MeetingEditFormProps) {
  const { t, lang } = useLanguage()
  // The fields don't follow what colleagues change meanwhile.
  const [meeting] = useState(latest)
  const [title, setTitle] = useState(meeting.title)
  const [start, setStart] = useState(() => toLocalDateTimeValue(meeting.starts_at))
  // Held as text so that the field can be empty while someone types. A missing length starts as
  // 30, and check assumes the same 30, so it doesn't count as a change by itself.
  const [length, setLength] = useState(String(meeting.duration_min || 30))
  const [link, setLink] = useState(meeting.link ?? '')

  // Gives the text of the first fault, in the order title, link, time, or null when there is none.
  function check() {
    if (!title.trim()) return t('mt_err_title')
    // One that stands there already was accepted when it was saved.
    if (link.trim() !== (meeting.link ?? '').trim() && !isMeetingLink(link)) return t('mt_err_link')
    // Both starts are compared in the form the field uses, to the minute, so stored seconds don't
    // look like a change. An untouched time isn't judged: a meeting that ended long ago can still
    // get a new title, but can't be moved to another time that is over.
    const isMoved = start !== toLocalDateTimeValue(meeting.starts_at) || Number(length) !== (meeting.duration_min || 30)
    return isMoved ? startFault(momentOfField(start), Number(length), t, serviceTime()) : null
  }

  // An emergency meeting shows neither start nor length. Their state then keeps its first values,
  // so the time counts as unmoved and the stored start goes back exactly as it was.
  return (
    <Form
      id="md"
      data-testid="meeting-edit-form"
      recordName={title}
      edited={{
        row: meeting,
        // No field holds a moment as it is stored.
        describe: (column, value) =>
          column === 'starts_at'
            ? { caption: t('mt_when'), text: value ? formatFullMoment(String(value), lang) : '' }
            : null,
      }}
      check={check}
      onCancel={onBack}
      onSave={() =>
        onSave({
          title: title.trim(),
          // The field shows no seconds.
          starts_at: (start !== toLocalDateTimeValue(meeting.starts_at) && momentOfField(start)) || meeting.starts_at,
          duration_min: Number(length) || 30,
          link: link.trim(),
        })
      }
    >
      <FieldLabel label={t('mt_title')}>
        <input
          data-testid="md-title"
          required
          dir="auto"
          maxLength={200}
          value={title}
          onChange={({ target }) => setTitle(target.value)}
          className={inputCls}
        />
      </FieldLabel>
      {!meeting.emergency && (
        <div className="grid gap-x-4 sm:grid-cols-[1fr_9rem]">
          <FieldLabel label={t('mt_when')}>
            <DateTimeInput
              data-testid="md-start"
              required
              value={start}
              onChange={({ target }) => setStart(target.value)}
            />
          </FieldLabel>
          <FieldLabel label={t('mt_duration')}>
            <input
              type="number"
              data-testid="md-duration"
              dir="ltr"
              min={5}
              max={480}
              value={length}
              onChange={({ target }) => setLength(target.value)}
              className={inputCls}
            />
          </FieldLabel>
        </div>
      )}
      <FieldLabel label={t('mt_link')}>
        <input
          data-testid="md-link"
          dir="ltr"
          inputMode="url"
          value={link}
          onChange={({ target }) => setLink(target.value)}
          className={inputCls}
        />
      </FieldLabel>
    </Form>
  )
}
