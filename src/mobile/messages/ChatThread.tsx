import { SendHorizontal } from 'lucide-react'
import { type FormEvent, Fragment, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { formatTimeOfDay } from '../../attendance/zoneMath'
import { answersInOrder } from '../../foundation/backend/answersInOrder'
import { riyadhDate } from '../../foundation/text/dates'
import { callMobileApi } from '../callMobileApi'
import { callOnce } from '../callOnce'
import { dayLabel } from '../dayLabel'
import { mobileErrorText } from '../errorTexts'
import { InitialsAvatar, PRIMARY, ServiceHeader, SkeletonList } from '../pieces'
import { StatusMessage } from '../StatusMessage'
import { useDraft } from '../useDraft'

/** A colleague somebody talks with. */
export interface ChatPeer {
  peer_id: string
  name: string
  job_title?: string | null
}
interface ThreadMessage {
  id: string
  body: string
  at: string
  mine: boolean
}

const POLL_MS = 4000

interface ChatThreadProps {
  peer: ChatPeer
  onBack: () => void
  onAuthFail: () => void
  onChanged: () => void
}

export function ChatThread({ peer, onBack, onAuthFail, onChanged }: ChatThreadProps) {
  const [name, setName] = useState(peer.name)
  const [messages, setMessages] = useState<ThreadMessage[] | null>(null)
  const { draft: text, write, clear } = useDraft(peer.peer_id, () => '')
  const [sending, setSending] = useState(false)
  const [error, setError] = useState<string | null>(null)
  const [cutOff, setCutOff] = useState<string | null>(null)
  const seen = useRef('')
  const end = useRef<HTMLDivElement>(null)

  const [answers] = useState(answersInOrder)
  const load = useCallback(async () => {
    const counts = answers.ask()
    const reply = await callMobileApi<{ name: string; items: ThreadMessage[] }>('thread', { peer: peer.peer_id })
    if (!counts(!reply.ok)) return
    if (!reply.ok) return reply.error === 'unauthorized' ? onAuthFail() : setCutOff(mobileErrorText(reply))
    setCutOff(null)
    setName(reply.name)
    const mark = `${reply.items.length}:${reply.items.at(-1)?.id}`
    if (mark === seen.current) return
    seen.current = mark
    setMessages(reply.items)
    onChanged()
  }, [peer.peer_id, answers, onAuthFail, onChanged])

  useEffect(() => {
    load()
    const timer = setInterval(load, POLL_MS)
    return () => clearInterval(timer)
  }, [load])

  // biome-ignore lint/correctness/useExhaustiveDependencies: new messages are what it scrolls to.
  useLayoutEffect(() => void end.current?.scrollIntoView({ block: 'end' }), [messages])

  async function send(event: FormEvent) {
    event.preventDefault()
    const body = text.trim()
    if (!body || sending) return
    setSending(true)
    setError(null)
    const reply = await callOnce('send', { peer: peer.peer_id, body })
    setSending(false)
    if (!reply.ok) {
      return setError(reply.error === 'not_allowed' ? 'لا يمكنك مراسلة هذا الشخص.' : mobileErrorText(reply))
    }
    clear()
    load()
  }

  return (
    // The text field stands above the navigation, in the reach of a thumb.
    <div className="flex min-h-[calc(100dvh-5.75rem)] flex-col gap-4">
      <div className="sticky top-0 z-10 -mx-4 -mt-4 bg-slate-50 p-4">
        <ServiceHeader
          title={name}
          about={peer.job_title}
          picture={<InitialsAvatar id={peer.peer_id} name={name} />}
          onBack={onBack}
        />
      </div>
      {!messages && !cutOff && <SkeletonList n={2} />}
      {messages?.length === 0 && <p className="text-center text-sm text-slate-600">ابدأ المحادثة</p>}
      <ol className="grid grid-cols-1 gap-2">
        {messages?.map(({ id, body, at, mine }, place) => {
          const before = messages[place - 1]
          return (
            <Fragment key={id}>
              {(!before || riyadhDate(before.at) !== riyadhDate(at)) && (
                <li data-testid="chat-day" className="py-1 text-center text-xs text-slate-600">
                  {dayLabel(at)}
                </li>
              )}
              <li
                data-testid="chat-message"
                className={`max-w-[85%] rounded-2xl px-3 py-2 ${mine ? 'justify-self-start bg-brand text-white' : 'justify-self-end border border-slate-200 bg-white'}`}
              >
                <p dir="auto" className="wrap-break-word whitespace-pre-wrap">
                  {body}
                </p>
                <span className={`text-xs ${mine ? 'text-white/90' : 'text-slate-600'}`}>{formatTimeOfDay(at)}</span>
              </li>
            </Fragment>
          )
        })}
      </ol>
      <div ref={end} className="-mt-4 scroll-mb-40" />
      <form onSubmit={send} className="sticky bottom-15 mt-auto grid grid-cols-1 gap-2 bg-slate-50 py-2">
        <StatusMessage m={(error ?? cutOff) ? { ok: false, text: error ?? cutOff ?? '' } : null} />
        <div className="flex items-end gap-2">
          <textarea
            data-testid="chat-text"
            aria-label="اكتب رسالة..."
            placeholder="اكتب رسالة..."
            rows={1}
            maxLength={2000}
            value={text}
            onChange={event => write(event.target.value)}
            className="field-sizing-content max-h-40 min-h-11 min-w-0 grow resize-none rounded-2xl border border-slate-300 bg-white px-3 py-2.5"
          />
          <button
            type="submit"
            data-testid="chat-send"
            aria-label="إرسال"
            disabled={sending || !text.trim()}
            className={PRIMARY}
          >
            <SendHorizontal aria-hidden className="size-5 rtl:-scale-x-100" />
          </button>
        </div>
      </form>
    </div>
  )
}
