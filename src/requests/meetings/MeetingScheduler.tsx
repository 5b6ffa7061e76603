/*
 * Gathers the data of a new meeting in a modal form and hands a complete row to onSave. The link
 * can be typed or generated; the form remembers the generated one apart from the field, so a
 * change of provider removes it but leaves a typed link alone. The start field holds company time
 * as text, which startsAt turns into a moment, except for an emergency, which starts at the
 * clock's present. That one function feeds the link request, the check and the saved row.
 */
import { LoaderCircle, Video } from 'lucide-react'
import { useState } from 'react'
import type { NewRow } from '../../foundation/backend/schema'
import { CHAT_ROOMS, visibleRooms } from '../../foundation/collaboration/chat'
import { isMeetingLink } from '../../foundation/collaboration/meetings'
import { CheckField } from '../../foundation/forms/CheckField'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateTimeInput } from '../../foundation/forms/fields'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { generateMeetingLink } from './generateMeetingLink'
import { momentOfField, proposedStart, startFault } from './meetingTimes'
import { MEETING_PROVIDERS, type MeetingProvider, providerName } from './providers'

/**
 * In minutes. The preset of 30 has to be among them, or the select would have no option to match
 * it.
 */
const LENGTHS = [15, 30, 45, 60, 90]

interface MeetingSchedulerProps {
  /**
   * The name is saved as the meeting's creator; visibleRooms gets the whole object to choose the
   * rooms on offer.
   */
  me: { name: string; isAdmin: boolean; views: readonly string[] }
  /** What time it is. */
  clock: () => number
  onSave: (meeting: NewRow<'meetings'>) => Promise<boolean>
  onClose: () => void
}

/** Calls colleagues to a meeting, now or later. */
export function MeetingScheduler({ me, clock, onSave, onClose }: MeetingSchedulerProps) {
  const { t } = useLanguage()
  const [title, setTitle] = useState('')
  const [emergency, setEmergency] = useState(false)
  // Proposed once, when the form opens, and not moved on afterwards: at 13:00:20 company time the
  // field starts at 13:30.
  const [start, setStart] = useState(() => proposedStart(clock()))
  const [length, setLength] = useState(30)
  const [audience, setAudience] = useState('all')
  const [provider, setProvider] = useState<MeetingProvider>('jitsi')
  const [link, setLink] = useState('')
  // The link that generate last put into the field. Comparing it with the field tells a generated
  // link from a typed one; both begin empty, so an early change of provider has nothing to clear.
  const [generated, setGenerated] = useState('')
  const [generating, setGenerating] = useState(false)
  // A hint below the button, while fault is an error at the link field. A new attempt or another
  // provider clears both.
  const [note, setNote] = useState('')
  const [fault, setFault] = useState('')

  // Reads the clock at each call, so an emergency starts when it is saved, however long the form
  // was open.
  const now = () => new Date(clock()).toISOString()
  // Null when the field holds no readable time. check reports that as a fault, while generate
  // sends the present instead, so a link can be made before a time is chosen.
  const startsAt = () => (emergency ? now() : momentOfField(start))

  function chooseProvider(next: MeetingProvider) {
    setProvider(next)
    setNote('')
    setFault('')
    // One service can't open the room of another.
    if (link === generated) setLink('')
  }

  // Works with a half-filled form: without a title the default one is sent. The answer is either a
  // link, which fills the field and is remembered, or a fault, which leaves the field as it was.
  async function generate() {
    setNote('')
    setFault('')
    // No request is made for this provider; the user is told to paste a link.
    if (provider === 'meet') return setNote(t('mt_server_note'))
    setGenerating(true)
    const made = await generateMeetingLink({
      provider,
      title: title.trim() || t('mt_default_title'),
      starts_at: startsAt() ?? now(),
      duration_min: length,
    })
    // Comes before the answer is looked at, so the button is usable again after a fault too.
    setGenerating(false)
    if ('fault' in made) return setFault(t(made.fault))
    setGenerated(made.link)
    setLink(made.link)
  }

  // Gives the first fault in the order title, link, time, or null. The time is measured against
  // the present, so a start that has just passed is accepted as long as the meeting isn't over.
  function check() {
    if (!title.trim()) return t('mt_err_title')
    if (!isMeetingLink(link)) return t('mt_err_link')
    return startFault(startsAt(), length, t, clock())
  }

  // Ticking the emergency box hides the length but keeps its state, so an emergency is saved with
  // the length last chosen, 30 if none was. The empty start in the saved row stands for a missing
  // time, for which check already returns a fault.
  return (
    <Modal open title={t('mt_schedule')} onClose={onClose}>
      <Form
        id="mt"
        data-testid="meeting-form"
        recordName={title}
        saveLabel={t('mt_publish')}
        check={check}
        onSave={() =>
          onSave({
            title: title.trim(),
            starts_at: startsAt() ?? '',
            duration_min: length,
            provider,
            link: link.trim(),
            audience,
            emergency,
            created_by: me.name,
            status: 'scheduled',
          })
        }
      >
        <FieldLabel label={t('mt_title')}>
          <input
            data-testid="mt-title"
            required
            dir="auto"
            maxLength={200}
            value={title}
            onChange={({ target }) => setTitle(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        <CheckField
          testId="mt-emergency"
          label={`🚨 ${t('mt_emergency')}`}
          checked={emergency}
          onChange={setEmergency}
          className="-mt-2 mb-3"
        />
        {!emergency && (
          <div className="grid gap-x-4 sm:grid-cols-[1fr_9rem]">
            <FieldLabel label={t('mt_when')}>
              <DateTimeInput
                data-testid="mt-start"
                required
                value={start}
                onChange={({ target }) => setStart(target.value)}
              />
            </FieldLabel>
            <FieldLabel label={t('mt_duration')}>
              <select
                data-testid="mt-duration"
                value={length}
                onChange={({ target }) => setLength(Number(target.value))}
                className={inputCls}
              >
                {LENGTHS.map(minutes => (
                  <option key={minutes} value={minutes}>
                    {minutes} {t('mt_min')}
                  </option>
                ))}
              </select>
            </FieldLabel>
          </div>
        )}
        <div className="grid gap-x-4 sm:grid-cols-2">
          <FieldLabel label={t('mt_audience')}>
            <select
              data-testid="mt-audience"
              value={audience}
              onChange={({ target }) => setAudience(target.value)}
              className={inputCls}
            >
              <option value="all">{t('mt_all')}</option>
              {visibleRooms(CHAT_ROOMS, me).map(({ id, groupKey }) => (
                <option key={id} value={id}>
                  {t(groupKey)}
                </option>
              ))}
            </select>
          </FieldLabel>
          <FieldLabel label={t('mt_provider')}>
            <select
              data-testid="mt-provider"
              value={provider}
              onChange={({ target }) => chooseProvider(target.value as MeetingProvider)}
              className={inputCls}
            >
              {MEETING_PROVIDERS.map(key => (
                <option key={key} value={key}>
                  {providerName(key, t)}
                </option>
              ))}
            </select>
          </FieldLabel>
        </div>
        <FieldLabel label={t('mt_link')} error={fault} errorTestId="mt-link-error">
          <input
            data-testid="mt-link"
            dir="ltr"
            inputMode="url"
            value={link}
            onChange={({ target }) => {
              // The remembered link stays as it is, so a generated link that was edited counts as
              // typed and survives a change of provider.
              setLink(target.value)
              setFault('')
            }}
            className={inputCls}
          />
        </FieldLabel>
        <button
          type="button"
          data-testid="gen-link"
          disabled={generating}
          onClick={generate}
          className={`${secondaryBtnCls} -mt-1 mb-3`}
        >
          {generating ? (
            <LoaderCircle aria-hidden className="size-4 animate-spin" />
          ) : (
            <Video aria-hidden className="size-4" />
          )}
          {t('mt_generate')}
        </button>
        {note && (
          <Notice tone="info" testId="mt-server-note" role="status">
            {note}
          </Notice>
        )}
      </Form>
    </Modal>
  )
}
