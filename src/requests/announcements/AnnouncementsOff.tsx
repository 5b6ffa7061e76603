/*
 * Lists the announcements that aren't on the wall, behind a button that unfolds them. The table is
 * read by an inner component that is mounted only while the list is open, so a closed list costs
 * no read. How a row looks is left to the caller, whose function receives each announcement with
 * the reason for its absence.
 */
import { ChevronDown } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import type { Announcement } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { CardSkeleton, ShowMoreList } from '../../foundation/collaboration/cards'
import { latestAnnouncements, offTheWall } from '../../foundation/collaboration/hubContent'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { announcementText } from './texts'

type Listed = (announcement: Announcement, why: string) => ReactNode

/** The way back to announcements that are stopped, over or still to come, for whoever changes them. */
export function AnnouncementsOff({ children }: { children: Listed }) {
  const { lang } = useLanguage()
  const [open, setOpen] = useState(false)
  return (
    <div className="mt-2 border-slate-200 border-t pt-2">
      <button
        type="button"
        data-testid="ann-off"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
        className="flex w-full cursor-pointer items-center gap-1 rounded-lg px-1 py-2 text-slate-600 text-sm hover:bg-slate-50"
      >
        <ChevronDown aria-hidden className={`size-4 ${open ? 'rotate-180' : ''}`} />
        {announcementText(lang, 'off_wall')}
      </button>
      {open && <OffList>{children}</OffList>}
    </div>
  )
}

/** Read only once somebody looks for them. */
function OffList({ children }: { children: Listed }) {
  const { lang } = useLanguage()
  const { rows, loading } = useSharedTable('announcements')
  // Taken once for each render, so that the filter and the reason below judge by the same day.
  const today = todayISO()
  const off = latestAnnouncements(rows.filter(row => offTheWall(row, today)))
  // Rows that are already there are shown even while loading goes on. The skeleton appears only
  // while there is nothing to list, and the text for an empty list waits until loading has ended.
  if (off.length === 0) {
    return loading ? (
      <CardSkeleton />
    ) : (
      <p className="px-1 py-2 text-slate-600 text-sm">{announcementText(lang, 'none')}</p>
    )
  }
  // `offTheWall` serves twice, as the test in the filter and as the key of the reason's text. The
  // rows here have all passed that filter, so `'stopped'` is only a fallback for its empty answer.
  return (
    <ShowMoreList items={off} limit={10} testId="ann-off-more">
      {announcement => children(announcement, announcementText(lang, offTheWall(announcement, today) ?? 'stopped'))}
    </ShowMoreList>
  )
}
