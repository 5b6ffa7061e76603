/*
 * Records voice memos, lists them and lets their owner rename, share, delete or be reminded of
 * them. A finished capture from `useRecorder` goes through `store`, which writes it to the phone
 * or, if that fails, puts it in `waiting`, from where the same function tries again on request.
 * After a write the list is read anew instead of being patched. Results and failures meet in one
 * `message`, so the latest replaces the one before.
 */
import { AudioLines, Mic, Square } from 'lucide-react'
import { useCallback, useEffect, useState } from 'react'
import { createStore, useStore } from '../../foundation/store'
import { DeleteButton } from '../DeleteButton'
import { datedName, NOT_KEPT, newKeptId } from '../keptId'
import { NothingHere } from '../listPieces'
import { CARD, PRIMARY, SECONDARY, ServiceHeader } from '../pieces'
import { type Status, StatusMessage } from '../StatusMessage'
import type { ServiceProps } from '../serviceProps'
import { fileNameOf, shareFiles } from '../sharing/shareFiles'
import { RecordingCard } from './RecordingCard'
import {
  audioExtension,
  deleteRecording,
  durationText,
  listRecordings,
  putRecording,
  type VoiceRecording,
} from './recordings'
import { remindOf } from './remindOf'
import { type Captured, useRecorder } from './useRecorder'

/** What the phone had no room for. It waits here, also while another screen is open. */
const waiting = createStore<{ recordings: VoiceRecording[] }>({ recordings: [] })
/**
 * Does nothing to the list's content when the id isn't in it, so `store` can call it for new memos
 * too.
 */
const forget = ({ id }: VoiceRecording) =>
  waiting.set({ recordings: waiting.get().recordings.filter(recording => recording.id !== id) })

/** Memos that nobody else ever hears. */
export function VoiceNotesScreen({ onBack, options }: Pick<ServiceProps, 'onBack' | 'options'>) {
  const [recordings, setRecordings] = useState<VoiceRecording[]>([])
  const unsaved = useStore(waiting, state => state.recordings)
  // One pair for the whole list, so opening a part of one card closes that of another.
  const [edited, setEdited] = useState<{ id: string; part: 'name' | 'reminder' } | null>(null)
  const [message, setMessage] = useState<Status | null>(null)
  // Stays the same function between renders. `reload` and `record` depend on it, and a new one
  // each time would run their effects again.
  const fail = useCallback((text: string) => setMessage({ ok: false, text }), [])

  const reload = useCallback(() => listRecordings().then(setRecordings, () => fail(NOT_KEPT)), [fail])
  useEffect(() => {
    reload()
  }, [reload])

  async function store(recording: VoiceRecording) {
    try {
      // The memo leaves `waiting` only after this has succeeded, so a failing retry doesn't lose
      // it.
      await putRecording(recording)
      forget(recording)
      setMessage({ ok: true, text: 'حُفظ التسجيل على هاتفك.' })
      reload()
    } catch {
      // Taken out first, because a retried memo is already there and would otherwise be listed
      // twice under one key.
      forget(recording)
      waiting.set({ recordings: [recording, ...waiting.get().recordings] })
      fail(NOT_KEPT)
    }
  }

  // This can also run after the screen has closed, since the hook stops a running recording then.
  // The memo still reaches the phone or `waiting`, as neither depends on the mounted screen.
  const { seconds, start, stop } = useRecorder(({ blob, seconds }: Captured) => {
    if (blob.size === 0) return fail('لم يُلتقط صوت. أعد المحاولة.')
    store({ id: newKeptId('vr-', 3), name: datedName('تسجيل'), created: new Date().toISOString(), seconds, blob })
  })

  const record = useCallback(async () => {
    setMessage(null)
    // Null means there is nothing to report: recording has begun, was already under way, or the
    // screen closed in the meantime.
    const reason = await start()
    if (reason) fail(reason)
  }, [start, fail])
  useEffect(() => {
    if (options.auto) record()
  }, [options.auto, record])

  // Takes work that has already begun, a rename or a deletion. The list is read again after a
  // failure too, so it shows what the phone really holds.
  async function change(work: Promise<void>) {
    setEdited(null)
    await work.catch(() => fail(NOT_KEPT))
    reload()
  }

  function share({ name, blob }: VoiceRecording) {
    setMessage(null)
    // The extension follows the format of the blob, not the name: a memo of type 'audio/mp4' is
    // shared as .m4a.
    shareFiles([{ name: `${fileNameOf(name)}.${audioExtension(blob.type)}`, blob }]).catch(() =>
      fail('تعذّرت المشاركة.'),
    )
  }

  // Compared with null because the count is 0 right after the start, and the button must already
  // offer to stop.
  const isRecording = seconds !== null
  return (
    <div className="space-y-4">
      <ServiceHeader title="التسجيلات الصوتية" onBack={onBack} />
      <button
        type="button"
        data-testid="voice-record"
        onClick={isRecording ? stop : record}
        className={`${PRIMARY} min-h-16 w-full text-lg ${isRecording ? 'bg-rose-700!' : ''}`}
      >
        {isRecording ? <Square aria-hidden className="size-5" /> : <Mic aria-hidden className="size-5" />}
        {isRecording ? `إيقاف وحفظ — ${durationText(seconds)}` : 'ابدأ التسجيل'}
      </button>
      <StatusMessage m={message} />
      {unsaved.map(recording => (
        <section key={recording.id} data-testid="voice-unsaved" className={`${CARD} grid gap-3 border-rose-300`}>
          <p>
            {recording.name} · {durationText(recording.seconds)} — لم يُحفظ بعد
          </p>
          <div className="flex flex-wrap gap-2">
            <button type="button" onClick={() => store(recording)} className={PRIMARY}>
              حفظ
            </button>
            <button type="button" onClick={() => share(recording)} className={SECONDARY}>
              مشاركة
            </button>
            <DeleteButton testId="voice-forget" look={SECONDARY} onDelete={() => forget(recording)} />
          </div>
        </section>
      ))}
      {recordings.length === 0 && <NothingHere Icon={AudioLines}>لا توجد تسجيلات بعد.</NothingHere>}
      <ul className="space-y-3">
        {recordings.map(recording => (
          <RecordingCard
            key={recording.id}
            recording={recording}
            open={edited?.id === recording.id ? edited.part : null}
            onOpen={part => setEdited(part && { id: recording.id, part })}
            onRename={name => change(putRecording({ ...recording, name: name.trim() || recording.name }))}
            onRemind={phrase => {
              setEdited(null)
              setMessage(remindOf(recording.name, phrase))
            }}
            onShare={() => share(recording)}
            onDelete={() => change(deleteRecording(recording.id))}
          />
        ))}
      </ul>
      <p className="text-xs leading-5 text-slate-600">
        التسجيلات محفوظة على هاتفك فقط ولا يسمعها أحد في الشركة. الحد الأقصى 10 دقائق للتسجيل الواحد.
      </p>
    </div>
  )
}
