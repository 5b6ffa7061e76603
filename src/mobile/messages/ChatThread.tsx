/*
 * Shows the talk with one colleague, polls it for news and sends messages. Each poll is merged
 * into what is known, so earlier pages that were fetched by hand remain. The typed text and the id
 * it goes under are two drafts kept per peer: typing renews the id, a failed sending keeps both,
 * and a successful one takes the sent text out and renews the id. Loading reports to onChanged
 * only when the thread has changed.
 */
import { SendHorizontal } from 'lucide-react'
import { type FormEvent, Fragment, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { formatTimeOfDay } from '../../attendance/zoneMath'
import { answersInOrder } from '../../foundation/backend/answersInOrder'
import { typedSince } from '../../foundation/collaboration/typedSince'
import { StepButton } from '../../foundation/forms/StepButton'
import { riyadhDate } from '../../foundation/text/dates'
import { uid } from '../../foundation/text/uid'
import { callMobileApi } from '../callMobileApi'
import { callOnce } from '../callOnce'
import { dayLabel } from '../dayLabel'
import { mobileErrorText } from '../errorTexts'
import { InitialsAvatar, PRIMARY, SECONDARY, ServiceHeader, SkeletonList } from '../pieces'
import { StatusMessage } from '../StatusMessage'
import { useDraft } from '../useDraft'
import { type Talk, withEarlier, withLatest } from './talk'

/** A colleague somebody talks with. */
export interface ChatPeer {
  peer_id: string
  name: string
  job_title?: string | null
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
  // Null until the first answer, which shows the skeleton; an empty list shows the invitation to
  // start.
  const [talk, setTalk] = useState<Talk | null>(null)
  const messages = talk?.items
  const { draft: text, write, change } = useDraft(peer.peer_id, () => '')
  /** Under which the text goes, until it is changed or has arrived. */
  const { draft: id, write: keepId, clear: renewId } = useDraft(`${peer.peer_id}-id`, uid)
  const [sending, setSending] = useState(false)
  const [error, setError] = useState<string | null>(null)
  // The failure of a poll, cleared by the next one that works. It is apart from the error above,
  // so that a poll can't wipe away why a sending failed.
  const [cutOff, setCutOff] = useState<string | null>(null)
  // The mark of the newest answer that was taken in. A ref, because changing it needs no render.
  const seen = useRef('')
  const end = useRef<HTMLDivElement>(null)
  const list = useRef<HTMLOListElement>(null)

  // Made once per mounted thread, as all loads must share it to be put in order.
  const [answers] = useState(answersInOrder)
  const load = useCallback(async () => {
    // Whatever is asked for counts as read, and nobody sees a phone in a pocket or what is behind its lock.
    if (document.visibilityState === 'hidden' || end.current?.closest('[hidden]')) return
    // Taken before the call. Timer, return to the page and sending can each start a load, so
    // answers may overlap; one that doesn't count is dropped below.
    const counts = answers.ask()
    const reply = await callMobileApi<{ name: string } & Talk>('thread', { peer: peer.peer_id })
    if (!counts(!reply.ok)) return
    if (!reply.ok) return reply.error === 'unauthorized' ? onAuthFail() : setCutOff(mobileErrorText(reply))
    setCutOff(null)
    setName(reply.name)
    // Length and last id tell whether anything is new. An empty thread gives '0:undefined', which
    // differs from the initial '', so even that first answer is shown.
    const mark = `${reply.items.length}:${reply.items.at(-1)?.id}`
    if (mark === seen.current) return
    seen.current = mark
    setTalk(known => withLatest(known, reply))
    // Comes after the mark's check; otherwise the parent would be told every four seconds without
    // news.
    onChanged()
  }, [peer.peer_id, answers, onAuthFail, onChanged])

  // Runs again whenever load changes, which asks at once and restarts the timer. The callbacks
  // passed in should therefore keep their identity between renders.
  useEffect(() => {
    load()
    const timer = setInterval(load, POLL_MS)
    document.addEventListener('visibilitychange', load)
    return () => {
      clearInterval(timer)
      document.removeEventListener('visibilitychange', load)
    }
  }, [load])

  // Fetching earlier messages leaves the last id as it is, so the view doesn't jump to the end
  // then.
  const latest = messages?.at(-1)?.id
  // biome-ignore lint/correctness/useExhaustiveDependencies: new messages are what it scrolls to.
  useLayoutEffect(() => void end.current?.scrollIntoView({ block: 'end' }), [latest])

  async function loadEarlier(before: string) {
    const reply = await callMobileApi<Talk>('thread', { peer: peer.peer_id, before })
    if (!reply.ok) return setError(mobileErrorText(reply))
    // What stood first stays where it is read on from.
    const stood = list.current?.querySelector('[data-testid="chat-message"]')
    // The new messages must be in the page before the next line scrolls; an ordinary update would
    // be drawn later, and push the old first message down after it.
    flushSync(() => setTalk(known => withEarlier(known, reply, before)))
    stood?.scrollIntoView({ block: 'start' })
  }

  async function send(event: FormEvent) {
    event.preventDefault()
    const body = text.trim()
    // Enforces what the disabled button shows, as a form can be submitted in other ways.
    if (!body || sending) return
    setSending(true)
    setError(null)
    // Stores the id before the call, so that the same one is found after the page was left with
    // the answer still open.
    keepId(id)
    const reply = await callOnce('send', { peer: peer.peer_id, body }, id)
    setSending(false)
    // Text and id stay, so pressing again repeats the same message.
    if (!reply.ok) {
      return setError(reply.error === 'not_allowed' ? 'لا يمكنك مراسلة هذا الشخص.' : mobileErrorText(reply))
    }
    // Uses the field as it is now, not as it was at the press: 'hello' sent and 'hello, and bye'
    // typed leaves ', and bye'. Other words stay whole.
    change(typed => typedSince(text, typed))
    renewId()
    // Fetches the sent message now, not at the next poll.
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
      {talk?.more && (
        <StepButton testId="chat-earlier" onStep={() => loadEarlier(talk.items[0].id)} look={SECONDARY}>
          رسائل أقدم
        </StepButton>
      )}
      <ol ref={list} className="grid grid-cols-1 gap-2">
        {messages?.map(({ id, body, at, mine }, place) => {
          // Undefined for the first message, which thus gets a day line; later ones get one when
          // the date in Riyadh differs from that of the message before.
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
                className={`max-w-[85%] scroll-mt-32 rounded-2xl px-3 py-2 ${mine ? 'justify-self-start bg-brand text-white' : 'justify-self-end border border-slate-200 bg-white'}`}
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
            onChange={event => {
              write(event.target.value)
              // Even the same words typed again are a new message, so the id doesn't depend on the
              // text.
              renewId()
            }}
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
