import { X } from 'lucide-react'
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import type { Employee } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { CHAT_ROOMS, canOpenRoom, directRoomId, visibleRooms } from '../../foundation/collaboration/chat'
import { typedSince } from '../../foundation/collaboration/typedSince'
import { useSignedIn } from '../../foundation/collaboration/useSignedIn'
import { enterDialog, focusedBeforeOpening } from '../../foundation/kit/dialogs/enterDialog'
import { iconBtnCls } from '../../foundation/kit/theme'
import { groupBy } from '../../foundation/perList'
import { useStore } from '../../foundation/store'
import { useLanguage } from '../../foundation/text/language'
import { nameKey } from '../../foundation/text/names'
import { useWorkspace } from '../../foundation/workspace'
import { ChatRoomView } from './ChatRoomView'
import { type ListedRoom, RoomList } from './RoomList'
import { noteSeen, useUnreadRooms } from './teamNews'
import { useRoomMessages } from './useRoomMessages'

/** Colleagues write to each other, wherever in the app they are. */
export function Messenger({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { t } = useLanguage()
  const [room, setRoom] = useState<ListedRoom | null>(null)
  /** What is typed but not sent yet, by the room: closing the panel loses nothing. */
  const [drafts, setDrafts] = useState<Record<string, string>>({})
  if (!open) return null
  return (
    <Sheet
      title={room?.name ?? t('chat_title')}
      about={room?.about}
      onBack={room && (() => setRoom(null))}
      onClose={onClose}
    >
      {room ? (
        <OpenRoom
          key={room.id}
          room={room.id}
          draft={drafts[room.id] ?? ''}
          onDraft={text => setDrafts(known => ({ ...known, [room.id]: text }))}
          onSent={text => setDrafts(known => ({ ...known, [room.id]: typedSince(text, known[room.id] ?? '') }))}
        />
      ) : (
        <Rooms onOpen={setRoom} />
      )}
    </Sheet>
  )
}

function Rooms({ onOpen }: { onOpen: (room: ListedRoom) => void }) {
  const { t } = useLanguage()
  const { user } = useWorkspace()
  const me = useSignedIn()
  const { rows: employees } = useSharedTable('employees')
  const company = useStore(tenantContext, context => context.id)
  const unread = useUnreadRooms()
  useEffect(noteSeen, [])

  const manager = t('chat_gm')
  const peers = useMemo(() => peersOf(me.id, employees, manager), [me.id, employees, manager])
  const rooms = visibleRooms(CHAT_ROOMS, me).map(({ id, groupKey }) => ({
    id,
    testId: id,
    name: t(groupKey),
  }))
  // The company's own sign-in bears its id.
  return <RoomList peers={peers} rooms={rooms} unread={unread} onOpen={onOpen} isShared={user.id === company} />
}

/** Everybody who can read a message, the owner first. */
function peersOf(me: string, employees: Employee[], manager: string): ListedRoom[] {
  const readers = employees.filter(({ id, active, has_login }) => active && has_login !== false && id !== me)
  const bearers = groupBy(readers, ({ name }) => nameKey(name))
  const peers: Omit<ListedRoom, 'id'>[] = readers.map(({ id, name, job_title, department, employee_code }) => ({
    testId: id,
    name,
    about:
      bearers.get(nameKey(name))?.length === 1
        ? undefined
        : [job_title, department, employee_code].filter(Boolean).join(' · '),
  }))
  if (me !== 'owner') peers.unshift({ testId: 'owner', name: manager })
  return peers.map(peer => ({ ...peer, id: directRoomId(me, peer.testId) }))
}

interface OpenRoomProps {
  room: string
  draft: string
  onDraft: (text: string) => void
  onSent: (text: string) => void
}

function OpenRoom({ room, draft, onDraft, onSent }: OpenRoomProps) {
  const me = useSignedIn()
  const { messages, send, remove, typeAnew } = useRoomMessages(room, me)
  const count = messages?.length
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever comes while the room is open is seen
  useEffect(() => noteSeen(room), [room, count])
  return (
    <ChatRoomView
      me={me}
      messages={messages}
      draft={draft}
      onDraft={text => {
        typeAnew()
        onDraft(text)
      }}
      isMember={canOpenRoom(room, me, CHAT_ROOMS)}
      onSend={send}
      onSent={onSent}
      onDelete={remove}
    />
  )
}

interface SheetProps {
  title: string
  about?: string
  onBack: (() => void) | null
  onClose: () => void
  children: ReactNode
}

/** Stands at the side of the page, over all of its height. */
function Sheet({ title, about, onBack, onClose, children }: SheetProps) {
  const { t, dir } = useLanguage()
  const panel = useRef<HTMLDivElement>(null)
  const close = useRef(onClose)
  close.current = onClose
  const [openers] = useState(focusedBeforeOpening)
  useEffect(() => (panel.current ? enterDialog(panel.current, openers, () => close.current()) : undefined), [openers])

  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: keys close it by Escape
    // biome-ignore lint/a11y/useKeyWithClickEvents: keys close it by Escape
    <div
      dir={dir}
      className="fixed inset-0 z-100 bg-black/40"
      onClick={event => event.target === event.currentTarget && onClose()}
    >
      <div
        ref={panel}
        role="dialog"
        aria-modal="true"
        aria-label={title}
        tabIndex={-1}
        data-testid="messenger"
        className="ms-auto flex h-dvh w-full max-w-md flex-col bg-white shadow-2xl outline-none"
      >
        <div className="flex items-center gap-2 border-slate-200 border-b py-2.5 ps-4 pe-3">
          {onBack && (
            <button
              type="button"
              data-testid="chat-back"
              onClick={onBack}
              className="shrink-0 cursor-pointer rounded-lg px-2 py-1 font-medium text-brand text-sm pointer-coarse:py-2 hover:bg-brand-tint"
            >
              ‹ {t('back')}
            </button>
          )}
          <div className="min-w-0 grow">
            <h2 className="truncate font-semibold text-slate-900">
              <bdi>{title}</bdi>
            </h2>
            {about && (
              <p className="truncate text-slate-600 text-xs">
                <bdi>{about}</bdi>
              </p>
            )}
          </div>
          <button
            type="button"
            data-testid="messenger-close"
            aria-label={t('close')}
            onClick={onClose}
            className={iconBtnCls}
          >
            <X aria-hidden className="size-5" />
          </button>
        </div>
        {children}
      </div>
    </div>,
    document.body,
  )
}
