const JITSI_HOST = 'meet.jit.si'
const MEETING_HOSTS = ['meet.google.com', 'zoom.us', JITSI_HOST]

export interface MeetingTimes {
  status?: string | null
  starts_at?: string | null
  duration_min?: number | null
}
type MeetingAudience = { audience?: string | null }
interface Attendee {
  isAdmin: boolean
  depts: readonly string[]
}

/** Only https links to one of the known services are ever opened or saved. */
export function isMeetingLink(address: unknown): address is string {
  try {
    const { protocol, hostname } = new URL(String(address).trim())
    return protocol === 'https:' && MEETING_HOSTS.some(host => hostname === host || hostname.endsWith(`.${host}`))
  } catch {
    return false
  }
}

/** A fresh room that nobody can guess. */
export function newJitsiRoomLink(
  randomBytes = (count: number): Uint8Array => crypto.getRandomValues(new Uint8Array(count)),
): string {
  const name = [...randomBytes(10)].map(byte => byte.toString(16).padStart(2, '0')).join('')
  return `https://${JITSI_HOST}/NAVO-${name}`
}

export function meetingState(meeting: MeetingTimes, now: number): 'cancelled' | 'upcoming' | 'live' | 'ended' {
  if (meeting.status === 'cancelled') return 'cancelled'
  const start = Date.parse(meeting.starts_at ?? '')
  if (now < start) return 'upcoming'
  return now < start + (meeting.duration_min || 30) * 60_000 ? 'live' : 'ended'
}

export function meetingVisibleTo({ audience }: MeetingAudience, { isAdmin, depts }: Attendee): boolean {
  return isAdmin || audience === 'all' || (!!audience?.startsWith('dept:') && depts.includes(audience.slice(5)))
}

/** The meetings to announce now: live ones first, then those that start within the window. */
export function meetingReminders<M extends MeetingTimes & MeetingAudience>(
  meetings: M[],
  now: number,
  person: Attendee,
  minutes = 15,
): { meeting: M; state: 'upcoming' | 'live'; startsIn: number }[] {
  return meetings
    .filter(meeting => meetingVisibleTo(meeting, person))
    .flatMap(meeting => {
      const state = meetingState(meeting, now)
      const startsIn = Date.parse(meeting.starts_at ?? '') - now
      const due = state === 'live' || (state === 'upcoming' && startsIn <= minutes * 60_000)
      return due ? [{ meeting, state, startsIn }] : []
    })
    .sort((a, b) => a.startsIn - b.startsIn)
}

export function meetingCountdown(milliseconds: number): { h: number; m: number; s: number } {
  const seconds = Math.max(0, Math.floor(milliseconds / 1000))
  return { h: Math.floor(seconds / 3600), m: Math.floor((seconds % 3600) / 60), s: seconds % 60 }
}
