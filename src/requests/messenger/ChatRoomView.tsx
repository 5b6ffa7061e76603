/*
 * Draws a chat room: its messages in a scrolling log and a field for the next one. The draft
 * belongs to the parent, which gets each change through onDraft and learns through onSent that a
 * text has gone out; the view itself keeps only whether it is sending and the last fault. Sending
 * and deleting both run through attempt, which turns a thrown error into the message above the
 * field. The log moves to its end whenever the messages change.
 */
import { LoaderCircle, SendHorizontal } from 'lucide-react'
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { ChatMessage } from '../../foundation/backend/schema'
import { canManageRecord } from '../../foundation/collaboration/canManageRecord'
import { failureReason } from '../../foundation/forms/saveMessages'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { inputCls, primaryBtnCls } from '../../foundation/kit/theme'
import { riyadhTimestamp, todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'

export interface ChatReader {
  /**
   * Compared with a message's sender to tell one's own messages from those of others.
   */
  id: string
  name: string
  isAdmin: boolean
}

interface ChatRoomViewProps {
  me: ChatReader
  /** Null until they are known. */
  messages: ChatMessage[] | null
  /** Still belongs to the room: his rights may have changed since he opened it. */
  isMember: boolean
  /**
   * The field shows what the parent passes, so it empties only when the parent changes this.
   */
  draft: string
  onDraft: (text: string) => void
  /**
   * Has to reject when the text didn't go out: a promise that resolves counts as success and leads
   * to onSent.
   */
  onSend: (text: string) => Promise<void>
  /** This has arrived. */
  onSent: (text: string) => void
  /**
   * The view doesn't remove the message itself; it goes when the parent passes a list without it.
   */
  onDelete: (message: ChatMessage) => Promise<void>
}

/** A conversation: its messages, and the next one. */
export function ChatRoomView({ me, messages, isMember, draft, onDraft, onSend, onSent, onDelete }: ChatRoomViewProps) {
  const { t, lang } = useLanguage()
  const [sending, setSending] = useState(false)
  const [fault, setFault] = useState('')
  const list = useRef<HTMLDivElement>(null)
  const input = useRef<HTMLTextAreaElement>(null)
  // The trimmed text only serves this test; onSend gets the draft as it was typed.
  const blank = draft.trim() === ''
  // The empty list of dependencies takes the focus once, on opening, and not with each redraw.
  useEffect(() => input.current?.focus(), [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: the newest message comes into view with every change
  useLayoutEffect(() => {
    // Done in a layout effect, before the browser paints, so the log isn't seen at its old
    // position first.
    if (list.current) list.current.scrollTop = list.current.scrollHeight
  }, [messages])

  // Answers whether the work succeeded instead of throwing. The old fault is cleared first, so it
  // can't be taken for the result of the new attempt.
  async function attempt(work: () => Promise<void>): Promise<boolean> {
    setFault('')
    try {
      await work()
      return true
    } catch (error) {
      setFault(failureReason(error, lang))
      return false
    }
  }

  // The field stays open for typing during a request. onSent therefore gets the text that was
  // sent, not what stands in the field by then, and the parent can tell the two apart.
  async function send() {
    // Enter comes here without the button, so being disabled there isn't enough to stop a blank or
    // a second message.
    if (blank || sending) return
    // Stops before the request and leaves the draft in place, so the text isn't lost.
    if (!isMember) return setFault(t('chat_not_member'))
    setSending(true)
    if (await attempt(() => onSend(draft))) onSent(draft)
    setSending(false)
    // A click on the button took the focus; the field gets it back after a failure as well as a
    // success.
    input.current?.focus()
  }

  const sendByEnter = (event: KeyboardEvent) => {
    // Shift+Enter keeps its line break, and an Enter that ends an input method's composition picks
    // a word rather than sending.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return
    // Without this the textarea would add a line break as well.
    event.preventDefault()
    send()
  }

  // While the messages are null the log is blank; the note about an empty chat needs a known list
  // of length 0. A message that canManageRecord denies gets no onDelete, and so no delete button.
  return (
    <>
      <div
        ref={list}
        role="log"
        data-testid="chat-list"
        className="min-h-0 grow space-y-2 overflow-y-auto overscroll-contain p-4"
      >
        {messages?.length === 0 && <EmptyNote text={t('chat_empty')} />}
        {messages?.map(message => (
          <Message
            key={message.id}
            message={message}
            isMine={message.sender_id === me.id}
            onDelete={canManageRecord(me, message) ? () => attempt(() => onDelete(message)) : undefined}
          />
        ))}
      </div>
      <div className="border-t border-slate-200 p-3">
        {fault && (
          <p role="alert" data-testid="chat-error" className="mb-2 text-sm text-rose-700">
            {fault}
          </p>
        )}
        <div className="flex items-end gap-2">
          <textarea
            ref={input}
            data-testid="chat-input"
            dir="auto"
            rows={2}
            maxLength={2000}
            value={draft}
            placeholder={t('chat_placeholder')}
            aria-label={t('chat_placeholder')}
            onChange={({ target }) => onDraft(target.value)}
            onKeyDown={sendByEnter}
            className={`${inputCls} field-sizing-content max-h-40 resize-none`}
          />
          <button
            type="button"
            data-testid="chat-send"
            aria-label={t('chat_send')}
            title={t('chat_send')}
            disabled={sending || blank}
            onClick={send}
            className={`${primaryBtnCls} size-10 shrink-0 p-0!`}
          >
            {sending ? (
              <LoaderCircle aria-hidden className="size-5 animate-spin" />
            ) : (
              <SendHorizontal aria-hidden className="size-5 rtl:-scale-x-100" />
            )}
          </button>
        </div>
      </div>
    </>
  )
}

interface MessageProps {
  message: ChatMessage
  isMine: boolean
  onDelete?: () => void
}

function Message({ message: { id, sender_name, body, created_at }, isMine, onDelete }: MessageProps) {
  const { t, lang } = useLanguage()
  // Splits a text such as '2026-10-01 13:05:20' at the blank. The message then shows '13:05' on
  // that same day and '2026-10-01 13:05' on others.
  const [day, time] = riyadhTimestamp(created_at).split(' ')
  return (
    <div data-testid={`msg-${id}`} className={`flex flex-col ${isMine ? 'items-end' : 'items-start'}`}>
      <div
        className={`max-w-[85%] rounded-2xl px-3 py-2 text-sm leading-6 ${isMine ? 'rounded-ee-md bg-brand text-white' : 'rounded-es-md bg-slate-100 text-slate-900'}`}
      >
        {!isMine && <bdi className="block text-xs font-semibold text-brand-dark">{shownPerson(sender_name, lang)}</bdi>}
        <p className="whitespace-pre-wrap [overflow-wrap:anywhere] [unicode-bidi:plaintext]">{body}</p>
      </div>
      <div className="flex items-center gap-2 px-1 text-xs text-slate-500">
        <time dateTime={created_at} dir="ltr">
          {day === todayISO() ? '' : `${day} `}
          {time.slice(0, 5)}
        </time>
        {onDelete && (
          <button
            type="button"
            data-testid={`msg-del-${id}`}
            onClick={onDelete}
            className="cursor-pointer rounded px-1 py-0.5 pointer-coarse:py-2 hover:text-rose-700 hover:underline"
          >
            {t('delete')}
          </button>
        )}
      </div>
    </div>
  )
}
