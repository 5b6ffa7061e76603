/*
 * Draws one voice memo as a list item with its player and actions and, when asked, a name form or
 * the reminder choices. Which part is open is not kept here: taps go out through `onOpen`, and the
 * parent hands the result back as `open`. Only the name being typed is held locally, in
 * `NameForm`, until it is submitted.
 */
import { useState } from 'react'
import { DeleteButton } from '../DeleteButton'
import { CARD, FIELD, PRIMARY, SECONDARY } from '../pieces'
import { useObjectUrl } from '../useObjectUrl'
import { durationText, type VoiceRecording } from './recordings'
import { reminderChoices } from './remindOf'

const ACTION = 'min-h-11 rounded-xl px-3 text-sm font-medium text-brand-dark'

interface RecordingCardProps {
  recording: VoiceRecording
  /**
   * One value for both parts, so they can't be open together: a tap on the reminder action while
   * this is 'name' asks for 'reminder', and a second tap asks for null.
   */
  open: 'name' | 'reminder' | null
  onOpen: (part: 'name' | 'reminder' | null) => void
  onRename: (name: string) => void
  onRemind: (phrase: string) => void
  onShare: () => void
  onDelete: () => void
}

/**
 * `useObjectUrl` stands in the markup but is a hook, so it has to stay outside the conditions on
 * `open`.
 */
export function RecordingCard({ recording, open, onOpen, ...on }: RecordingCardProps) {
  const { name, seconds, blob } = recording
  const action = (label: string, onClick: () => void) => (
    <button type="button" onClick={onClick} className={ACTION}>
      {label}
    </button>
  )
  return (
    <li data-testid="voice-item" className={`${CARD} space-y-2`}>
      {open === 'name' ? (
        <NameForm name={name} onSave={on.onRename} />
      ) : (
        <p className="flex gap-2">
          <strong className="min-w-0 grow break-words">{name}</strong>
          {durationText(seconds)}
        </p>
      )}
      {/* biome-ignore lint/a11y/useMediaCaption: a memo that its owner spoke himself */}
      <audio controls preload="none" src={useObjectUrl(blob)} className="w-full" />
      {open === 'reminder' && (
        <div className="grid grid-cols-[repeat(auto-fit,minmax(7rem,1fr))] gap-2">
          {reminderChoices().map(([label, phrase]) => (
            <button key={label} type="button" onClick={() => on.onRemind(phrase)} className={SECONDARY}>
              {label}
            </button>
          ))}
        </div>
      )}
      <div className="-mx-3 flex flex-wrap">
        {action('تسمية', () => onOpen(open === 'name' ? null : 'name'))}
        {action('تذكير', () => onOpen(open === 'reminder' ? null : 'reminder'))}
        {action('مشاركة', on.onShare)}
        <DeleteButton testId="voice-delete" look={ACTION} onDelete={on.onDelete} />
      </div>
    </li>
  )
}

function NameForm({ name, onSave }: { name: string; onSave: (name: string) => void }) {
  // `name` is just the starting value. The form is mounted anew at each opening, so text that was
  // not submitted is gone.
  const [typed, setTyped] = useState(name)
  return (
    <form
      onSubmit={event => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault()
        onSave(typed)
      }}
      className="flex gap-2"
    >
      <input
        aria-label="اسم التسجيل"
        data-testid="voice-name"
        value={typed}
        onChange={event => setTyped(event.target.value)}
        className={FIELD}
      />
      <button type="submit" className={PRIMARY}>
        حفظ
      </button>
    </form>
  )
}
