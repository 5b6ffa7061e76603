/*
 * Holds the messages tab: the list of talks, and the four screens that open from it. One view
 * state decides which of them is drawn, and each screen comes back through the same function,
 * which also refreshes the list and tells the parent. The list is polled only while it is on view.
 * Whether circulars are offered depends on a scope that is asked for once, when the tab is
 * mounted.
 */
import { Bell, Megaphone, MessageCircle, PenLine } from 'lucide-react'
import { memo, useCallback, useEffect, useState } from 'react'
import { formatTimeOfDay } from '../../attendance/zoneMath'
import { riyadhDate, todayISO } from '../../foundation/text/dates'
import { withCodes } from '../../foundation/text/ltr'
import { useBackGuard } from '../backGuard'
import { callMobileApi } from '../callMobileApi'
import { dayLabel } from '../dayLabel'
import { GrowingList } from '../GrowingList'
import { NothingHere } from '../listPieces'
import { atTop, CARD, InitialsAvatar, PRIMARY, SECONDARY, SkeletonList } from '../pieces'
import { StatusMessage } from '../StatusMessage'
import type { ServiceProps } from '../serviceProps'
import { useMobileData } from '../useMobileData'
import { BroadcastComposer, type BroadcastScope } from './BroadcastComposer'
import { type ChatPeer, ChatThread } from './ChatThread'
import { ContactPicker } from './ContactPicker'
import { NotificationsScreen } from './NotificationsScreen'

interface ThreadSummary extends ChatPeer {
  last_body?: string | null
  last_mine: boolean
  /**
   * Null where there is no time to show; the row then leaves its place empty.
   */
  last_at: string | null
  unread: number
}
interface Threads {
  items: ThreadSummary[]
  /**
   * Counted apart from the talks' own unread numbers, and shown on the row of notifications.
   */
  alerts_unread: number
  alerts_last: { title: string; at: string } | null
}

const POLL_MS = 8000

/**
 * Only a chat carries a peer, so the type rules out opening one without knowing with whom.
 */
type View = { kind: 'list' | 'contacts' | 'cast' | 'notifs' } | { kind: 'chat'; peer: ChatPeer }

/** Talks with colleagues, what the app tells, and circulars of those who may send them. */
export function MessagesTab({ home, onAuthFail, onChanged, setInChat }: ServiceProps) {
  const [view, setView] = useState<View>({ kind: 'list' })
  // Stays null while unanswered, after a failed call, and for those who may send nothing; the
  // button for circulars is then left out.
  const [scope, setScope] = useState<BroadcastScope | null>(null)
  const isList = view.kind === 'list'
  const threads = useMobileData<Threads>('threads', onAuthFail)
  const { reload } = threads
  // Keeps its identity, on which the memoized rows of both the talks and the contacts rely.
  const openChat = useCallback((peer: ChatPeer) => setView({ kind: 'chat', peer }), [])

  // Stops when another screen opens. Coming back starts a full new interval, which is why back()
  // reloads by itself.
  useEffect(() => {
    if (!isList) return
    const timer = setInterval(reload, POLL_MS)
    return () => clearInterval(timer)
  }, [isList, reload])
  useEffect(() => {
    callMobileApi<BroadcastScope>('cast_scope').then(reply => reply.ok && reply.scope && setScope(reply))
  }, [])
  useEffect(() => {
    setInChat(!isList)
    // Also resets the parent when the tab is left from within a chat, which would otherwise still
    // count as open.
    return () => setInChat(false)
  }, [isList, setInChat])

  function back() {
    setView({ kind: 'list' })
    reload()
    onChanged()
  }
  // Gives whether it used up the step back: from a chat it returns to the list and says true, on
  // the list it does nothing and says false. The value of isList is that of the render, so back()
  // doesn't alter the answer.
  useBackGuard(() => {
    if (!isList) back()
    return !isList
  })

  // The same way back and the same handling of a lost login for all four screens.
  const shared = { onBack: back, onAuthFail }
  if (view.kind === 'chat') return <ChatThread peer={view.peer} onChanged={onChanged} {...shared} />
  if (view.kind === 'contacts') return <ContactPicker onPick={openChat} {...shared} />
  if (view.kind === 'notifs')
    return <NotificationsScreen hasTeam={home.is_supervisor ?? false} onChanged={onChanged} {...shared} />
  // Without a scope this falls through to the list, as the composer can't do without one.
  if (view.kind === 'cast' && scope) return <BroadcastComposer scope={scope} {...shared} />
  return (
    <>
      <div ref={atTop} className="grid auto-cols-fr grid-flow-col gap-2">
        <button type="button" data-testid="msg-new" onClick={() => setView({ kind: 'contacts' })} className={PRIMARY}>
          <PenLine aria-hidden className="size-4" />
          رسالة جديدة
        </button>
        {scope && (
          <button type="button" data-testid="msg-cast" onClick={() => setView({ kind: 'cast' })} className={SECONDARY}>
            <Megaphone aria-hidden className="size-4" />
            تعميم
          </button>
        )}
      </div>
      <ThreadList from={threads} onOpen={openChat} onNotifications={() => setView({ kind: 'notifs' })} />
    </>
  )
}

interface ThreadListProps {
  from: ReturnType<typeof useMobileData<Threads>>
  onOpen: (peer: ChatPeer) => void
  onNotifications: () => void
}

/**
 * An error doesn't hide talks that are already there: both are drawn if both are given. The
 * skeleton stands only while there is neither. The row of notifications shows even without any
 * talk.
 */
const ThreadList = ({ from: { data, error }, onOpen, onNotifications }: ThreadListProps) => (
  <>
    <StatusMessage m={error ? { ok: false, text: error } : null} />
    {!data && !error && <SkeletonList n={4} />}
    {data && (
      <>
        <button
          type="button"
          data-testid="msg-notifs"
          onClick={onNotifications}
          className={`${CARD} flex w-full items-center gap-3 text-start`}
        >
          <InitialsAvatar id="" icon={Bell} bg="#4a2fe0" />
          <Row
            title="التنبيهات"
            time={data.alerts_last && formatTimeOfDay(data.alerts_last.at)}
            text={withCodes(data.alerts_last?.title ?? 'لا توجد تنبيهات')}
            unread={data.alerts_unread}
          />
        </button>
        {data.items.length === 0 && (
          <NothingHere Icon={MessageCircle}>لا توجد محادثات بعد. اضغط «رسالة جديدة» واختر زميلك.</NothingHere>
        )}
        <GrowingList rows={data.items}>
          {thread => <Thread key={thread.peer_id} {...thread} onOpen={onOpen} />}
        </GrowingList>
      </>
    )}
  </>
)

/**
 * Polling can bring new objects with the same contents. Since the fields are passed one by one,
 * memo compares their values and skips the rows in which nothing changed.
 */
const Thread = memo(function Thread({ onOpen, ...thread }: ThreadSummary & Pick<ThreadListProps, 'onOpen'>) {
  const { peer_id, name, job_title, last_body, last_mine, last_at, unread } = thread
  // A talk from today shows the time of day, an older one its day. The day is the one in Riyadh,
  // so the phone's time zone doesn't shift it. Without a last message this is null, and no time is
  // shown.
  const isToday = last_at && riyadhDate(last_at) === todayISO()
  return (
    <li>
      <button
        type="button"
        data-testid="msg-thread"
        onClick={() => onOpen({ peer_id, name, job_title })}
        className={`${CARD} flex w-full items-center gap-3 text-start`}
      >
        <InitialsAvatar id={peer_id} name={name} />
        <Row
          title={name}
          time={last_at && (isToday ? formatTimeOfDay(last_at) : dayLabel(last_at))}
          text={last_body ? `${last_mine ? 'أنت: ' : ''}${last_body}` : job_title || 'ابدأ المحادثة'}
          unread={unread}
        />
      </button>
    </li>
  )
})

/**
 * The text is one line, cut off where it is too long. For a talk it is the last message, marked if
 * it is one's own, else the job title, else an invitation to write.
 */
interface RowProps {
  title: string
  time: string | null
  text: string
  unread: number
}

/**
 * Shared by notifications and talks so that both look alike. With nothing unread the badge is left
 * out, not shown as 0, and the text loses its weight.
 */
const Row = ({ title, time, text, unread }: RowProps) => (
  <>
    <span className="min-w-0 grow">
      <span className="flex items-baseline gap-2">
        <strong className="min-w-0 grow truncate">{title}</strong>
        <span className="shrink-0 text-xs text-slate-600">{time}</span>
      </span>
      <span className={`block truncate text-sm ${unread > 0 ? 'font-semibold' : 'text-slate-600'}`}>{text}</span>
    </span>
    {unread > 0 && (
      <span className="min-w-6 shrink-0 rounded-full bg-rose-700 px-1.5 text-center text-xs leading-6 font-semibold text-white">
        {unread}
      </span>
    )}
  </>
)
