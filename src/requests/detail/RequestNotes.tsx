import { type ReactNode, useEffect, useState } from 'react'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { DateInput } from '../../foundation/forms/fields'
import { Segments } from '../../foundation/kit/Segments'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { uid } from '../../foundation/text/uid'
import type { NewRequestNote, RequestActions, RequestDetails, RequestNote } from '../answers'
import { momentText } from '../momentText'
import { requestNotesText } from '../screenTexts'
import { departmentLabel } from '../texts'
import { openInfoRequests, slaStatus } from '../workflow'

const LOOKS: Record<RequestNote['kind'], string> = {
  info_request: 'border-amber-300 bg-amber-50',
  info_reply: 'border-emerald-200 bg-emerald-50/50',
  delay_reason: 'border-rose-200 bg-rose-50/50',
  comment: 'border-slate-200',
}

const DELAY_PARTIES = ['approver', 'requester', 'other'] as const

interface RequestNotesProps {
  details: RequestDetails
  notes: RequestNote[]
  oversight: boolean
  onAdd: RequestActions['addNote']
  /** Counts the notes that are typed and not sent yet. */
  onUnsent: (count: (unsent: number) => number) => void
}

/** Questions to the requester with their answers, and why a request is late. */
export function RequestNotes({ details, notes, oversight, onAdd, onUnsent }: RequestNotesProps) {
  const { lang } = useLanguage()
  const { request, steps, is_mine, authority } = details
  const [delayParty, setDelayParty] = useState<(typeof DELAY_PARTIES)[number]>(is_mine ? 'requester' : 'approver')
  const [due, setDue] = useState('')

  const open = request.status === 'in_progress'
  const unanswered = openInfoRequests(notes, request.id)
  const late = slaStatus(request, steps).overdue
  const mayAsk = open && (authority.ok || oversight) && !is_mine
  const explainsDelay = open && (authority.ok || is_mine || oversight) && (late || unanswered.length > 0 || oversight)

  const text = (key: Parameters<typeof requestNotesText>[1]) => requestNotesText(lang, key)
  const add = (note: NewRequestNote) => onAdd(request, note)

  return (
    <div data-testid="req-notes" className="grid grid-cols-1 gap-3">
      {notes.length === 0 && <p className="text-slate-600 text-sm">{text('none')}</p>}
      {notes.map(note => {
        const asks = note.kind === 'info_request'
        const isOpen = unanswered.includes(note)
        return (
          <article
            key={note.id}
            data-testid="req-note"
            className={`rounded-lg border px-3 py-2 text-sm leading-6 ${LOOKS[note.kind]}`}
          >
            <header className="flex flex-wrap gap-x-2 text-slate-600 text-xs leading-5">
              <strong className="font-semibold text-slate-900">{text(note.kind)}</strong>
              <span>
                <bdi>{shownPerson(note.created_by, lang)}</bdi>
                {note.created_by_dept && ` · ${departmentLabel(lang, note.created_by_dept)}`}
              </span>
              <bdi dir="ltr">{momentText(note.created_at)}</bdi>
              {note.kind === 'delay_reason' && note.party && (
                <span>
                  {text('delay_party')}: {text(note.party)}
                </span>
              )}
              {asks && note.due_at && <bdi dir="ltr">⏱ {momentText(note.due_at)}</bdi>}
              {asks && !isOpen && <span className="text-emerald-800">✓ {text('answered')}</span>}
            </header>
            <p dir="auto" className="whitespace-pre-line break-words">
              {note.body}
            </p>
            {isOpen && is_mine && open && (
              <NoteForm
                id="req-reply"
                label={text('reply_ph')}
                sendLabel={text('reply')}
                onUnsent={onUnsent}
                onSend={(id, body) => add({ id, body, kind: 'info_reply', reply_to: note.id })}
              />
            )}
          </article>
        )
      })}

      {mayAsk && (
        <section data-testid="req-ask" className="border-slate-200 border-t pt-3">
          <h4 className="mb-2 font-medium text-sm">{text('ask_info')}</h4>
          <NoteForm
            id="req-ask"
            label={text('ask_info_ph')}
            sendLabel={text('send')}
            onUnsent={onUnsent}
            onSend={async (id, body) => {
              // Until the end of that day.
              const due_at = due ? `${due}T23:59:59+03:00` : null
              const saved = await add({ id, body, kind: 'info_request', due_at })
              if (saved) setDue('')
              return saved
            }}
          >
            <FieldLabel label={text('ask_due')} className="mb-0!">
              <DateInput
                data-testid="req-ask-due"
                className="w-40"
                value={due}
                onChange={({ target }) => setDue(target.value)}
              />
            </FieldLabel>
          </NoteForm>
        </section>
      )}
      {explainsDelay && (
        <section data-testid="req-delay" className="border-slate-200 border-t pt-3">
          <h4 className="mb-2 font-medium text-sm">
            {text('record_delay')}
            {late && ' ⚠'}
          </h4>
          <NoteForm
            id="req-delay"
            label={text('delay_ph')}
            sendLabel={text('send')}
            onUnsent={onUnsent}
            onSend={(id, body) => add({ id, body, kind: 'delay_reason', party: delayParty })}
          >
            <div>
              <p className="mb-1.5 font-medium text-slate-600 text-sm">{text('delay_party')}</p>
              <Segments
                label={text('delay_party')}
                options={DELAY_PARTIES.map(key => ({ key, label: text(key) }))}
                selected={delayParty}
                onSelect={setDelayParty}
                testId="req-delay-party"
              />
            </div>
          </NoteForm>
        </section>
      )}
    </div>
  )
}

interface NoteFormProps extends Pick<RequestNotesProps, 'onUnsent'> {
  /** Begins the test ids: "-text" and "-send". */
  id: string
  label: string
  sendLabel: string
  /** The id is the note's own; null when it wasn't saved. */
  onSend: (id: string, body: string) => Promise<unknown>
  children?: ReactNode
}

/** A few lines that join the notes of a request. They stay as long as they aren't saved. */
function NoteForm({ id, label, sendLabel, onSend, onUnsent, children }: NoteFormProps) {
  const [note, setNote] = useState({ id: uid(), body: '' })
  const [sending, setSending] = useState(false)
  const typed = Boolean(note.body.trim())

  useEffect(() => {
    if (!typed) return
    onUnsent(unsent => unsent + 1)
    return () => onUnsent(unsent => unsent - 1)
  }, [typed, onUnsent])

  async function send() {
    setSending(true)
    const saved = await onSend(note.id, note.body.trim())
    setSending(false)
    if (saved) setNote({ id: uid(), body: '' })
  }

  return (
    <form
      onSubmit={event => {
        event.preventDefault()
        send()
      }}
      className="grid grid-cols-1 gap-2"
    >
      <textarea
        data-testid={`${id}-text`}
        rows={2}
        maxLength={2000}
        aria-label={label}
        placeholder={label}
        value={note.body}
        onChange={({ target }) => setNote({ ...note, body: target.value })}
        className={inputCls}
      />
      <div className="flex flex-wrap items-end gap-3">
        {children}
        <button
          type="submit"
          data-testid={`${id}-send`}
          disabled={sending || !typed}
          className={`${secondaryBtnCls} ${compactBtnCls}`}
        >
          {sendLabel}
        </button>
      </div>
    </form>
  )
}
