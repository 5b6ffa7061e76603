import { useCallback, useEffect } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { Meeting } from '../../foundation/backend/schema'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useAskedAgain } from '../../foundation/backend/useAskedAgain'
import { shownNow } from '../../foundation/backend/useFresh'
import { useHubToday } from '../../foundation/collaboration/useHubToday'
import { useSignedIn } from '../../foundation/collaboration/useSignedIn'
import { recall, remember } from '../../foundation/remember'
import { createStore, useStore } from '../../foundation/store'

const ASKED_EVERY_MS = 20_000

interface News {
  /** Whose news these are: the key under which the browser keeps when he last had his messages open. */
  reader: string | null
  /** Those that aren't over; null until they are known. */
  meetings: Meeting[] | null
  /** When colleagues last wrote, by the room. */
  written: Record<string, number>
  /** When he last saw that they did. */
  seenAt: number
  /** When he last opened a room. */
  opened: Record<string, number>
}

const NOTHING_YET: News = { reader: null, meetings: null, written: {}, seenAt: 0, opened: {} }
const teamNews = createStore(NOTHING_YET)

let questions = 0
let latestMoment: string | null = null
let openRequests: string | null = null
let clockAhead = 0
let askNow: (() => Promise<void>) | null = null

/** The service's time, so that a device with a wrong clock still reminds in time. */
export const serviceTime = (): number => Date.now() + clockAhead

/** Keeps meetings, signs of new messages and open requests up to date. One question serves all: this is mounted once. */
export function TeamNews(): null {
  const { id, depts } = useSignedIn()
  const { retry: renewRequests } = useHubToday()
  const company = useStore(tenantContext, context => (context.scoped && context.p4c ? context.id : null))
  const rooms = depts.map(dept => `dept:${dept}`).join()

  const ask = useCallback(async () => {
    const reader = `navo_chat_seen_${company}_${id}`
    const seen = recall(reader)
    if (teamNews.get().reader !== reader) {
      latestMoment = seen
      openRequests = null
      teamNews.set({ ...NOTHING_YET, reader })
    }
    const question = ++questions
    const { data } = await supabase.rpc('team_news', { p_rooms: rooms.split(','), p_since: latestMoment })
    if (!data || question !== questions) return
    if (openRequests !== null && openRequests !== data.requests) renewRequests()
    openRequests = data.requests
    const { meetings, written } = teamNews.get()
    latestMoment = data.moment
    clockAhead = Date.parse(data.moment) - Date.now()
    const news = Object.entries(data.written).map(([room, at]) => [room, Date.parse(at)])
    teamNews.set({
      meetings: JSON.stringify(data.meetings) === JSON.stringify(meetings) ? meetings : data.meetings,
      written: news.length ? { ...written, ...Object.fromEntries(news) } : written,
      // He may have looked at them in another tab.
      seenAt: Date.parse(seen ?? '') || 0,
    })
  }, [company, id, rooms, renewRequests])

  const asked = company ? ask : null
  useEffect(() => {
    askNow = asked
    if (!asked) return
    // A step that changes many tables at once can bring meetings too.
    shownNow.add(asked)
    return () => {
      shownNow.delete(asked)
    }
  }, [asked])
  useAskedAgain(asked, ASKED_EVERY_MS, true)
  return null
}

/** Asks at once, after something was changed here. */
export const renewTeamNews = async (): Promise<void> => askNow?.()

export const useComingMeetings = (): Meeting[] | null => useStore(teamNews, ({ meetings }) => meetings)

/** Whether somebody wrote since the messages were last open. */
export const useHasUnread = (): boolean =>
  useStore(teamNews, ({ written, seenAt }) => Object.values(written).some(at => at > seenAt))

/** The rooms in which somebody wrote since they were last open, as far as this page knows. */
export function useUnreadRooms(): string[] {
  const written = useStore(teamNews, news => news.written)
  const opened = useStore(teamNews, news => news.opened)
  return Object.keys(written).filter(room => written[room] > (opened[room] ?? 0))
}

/** Notes that the messages are open now, and which room. */
export function noteSeen(room?: string): void {
  const { reader, opened } = teamNews.get()
  if (!reader) return
  const seenAt = serviceTime()
  remember(reader, new Date(seenAt).toISOString())
  teamNews.set({ seenAt, opened: room ? { ...opened, [room]: seenAt } : opened })
}
