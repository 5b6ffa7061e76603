import { useMemo, useState } from 'react'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { TabBar } from '../../foundation/kit/screens/TabBar'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import { useLanguage } from '../../foundation/text/language'
import { textSearch } from '../../foundation/text/textSearch'
import { UnreadDot } from './MessengerButton'

/** More are found by their names. */
const AT_ONCE = 50

export interface ListedRoom {
  /** The room's, under which its messages are stored. */
  id: string
  name: string
  /** Tells a colleague from another one of his name. */
  about?: string
  /** Ends its test id: the colleague's id, or the room's. */
  testId: string
}

interface RoomListProps {
  peers: ListedRoom[]
  rooms: ListedRoom[]
  /** Rooms with something new. */
  unread: string[]
  onOpen: (room: ListedRoom) => void
  /** Several people work under this sign-in. */
  isShared: boolean
}

/** Whom one can write to: colleagues, and the rooms of departments. Whoever wrote last comes first. */
export function RoomList({ peers, rooms, unread, onOpen, isShared }: RoomListProps) {
  const { t } = useLanguage()
  const [tab, setTab] = useState<'direct' | 'dept'>('direct')
  const [query, setQuery] = useState('')
  const listed = tab === 'direct' ? peers : rooms

  const search = useMemo(() => textSearch(listed.map(({ name }) => name)), [listed])
  const found = query.trim() ? search(query, AT_ONCE).map(place => listed[place]) : listed
  const isUnread = ({ id }: ListedRoom) => unread.includes(id)
  const shown = [...found.filter(isUnread), ...found.filter(room => !isUnread(room)).slice(0, AT_ONCE)]
  const countIn = (list: ListedRoom[]) => list.filter(isUnread).length

  return (
    <>
      <div className="px-4 pt-2">
        <TabBar
          label={t('chat_title')}
          testId="chat-tab"
          selected={tab}
          onSelect={key => setTab(key === 'dept' ? 'dept' : 'direct')}
          tabs={[
            { key: 'direct', label: t('chat_direct'), badge: countIn(peers) },
            { key: 'dept', label: t('chat_depts'), badge: countIn(rooms) },
          ]}
        />
      </div>
      {tab === 'direct' && peers.length > 8 && (
        <div className="flex px-4 pt-3">
          <SearchBox testId="chat-search" value={query} onChange={setQuery} />
        </div>
      )}
      <ul className="min-h-0 grow overflow-y-auto overscroll-contain p-2">
        {shown.map(room => (
          <li key={room.id}>
            <button
              type="button"
              data-testid={`${tab === 'direct' ? 'peer' : 'room'}-${room.testId}`}
              onClick={() => onOpen(room)}
              className="flex w-full cursor-pointer items-center gap-3 rounded-lg px-2 py-2 text-start hover:bg-brand-tint"
            >
              {tab === 'direct' && (
                <span
                  aria-hidden
                  className="grid size-9 shrink-0 place-content-center rounded-full bg-brand-soft font-semibold text-brand-dark"
                >
                  {room.name.trim().charAt(0)}
                </span>
              )}
              <span className="min-w-0 grow break-words text-slate-900 text-sm">
                <bdi>{room.name}</bdi>
                {room.about && (
                  <span className="block text-slate-600 text-xs leading-5">
                    <bdi>{room.about}</bdi>
                  </span>
                )}
              </span>
              {isUnread(room) && <UnreadDot />}
            </button>
          </li>
        ))}
        {shown.length === 0 && (
          <li>
            <EmptyNote text={t(tab === 'direct' ? 'chat_no_peers' : 'chat_no_rooms')} />
          </li>
        )}
      </ul>
      {isShared && (
        <p className="border-t border-slate-200 px-4 py-3 text-slate-500 text-xs leading-5">{t('chat_limit_note')}</p>
      )}
    </>
  )
}
