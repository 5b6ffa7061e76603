import type { FreeDay } from '../attendance/phone/phoneDay'
import type { PhoneZone } from '../attendance/phone/phoneZone'
import { riyadhDate } from '../foundation/text/dates'
import type { FeedCategory } from './feedCategories'

/** What the first page shows. */
export interface EmployeeHome {
  name: string
  job_title: string | null
  code: string | null
  check_in: string | null
  check_out: string | null
  /** Nobody pressed for the check-out. */
  out_auto: boolean
  /** Left one site within the shift, so that a check-in at another one goes on with the day. */
  underway?: boolean
  /** When the 24 hours of a guard ended, after which the next can begin at once. */
  just_left?: string | null
  late_minutes: number
  /** Works elsewhere today, wherever that is. */
  remote: boolean
  ramadan: boolean
  /** Why nobody expects him today; absent in what an older app remembered. */
  free?: FreeDay | null
  shift: {
    name: string
    start: string
    end: string
    end_at: string
    /** The break, in which he may go out. */
    pause?: { from: string; to: string } | null
  } | null
  site: string | null
  sites: PhoneZone[]
  ot: { status: 'pending' | 'approved' | 'rejected'; minutes: number } | null
  /** How much is new of each kind; absent in what an older app remembered. */
  feed?: Partial<Record<FeedCategory, number>>
  /** Messages and notifications that nobody has read. */
  unread?: number
  is_supervisor?: boolean
}

const DAY_MS = 24 * 3_600_000

/** What a phone remembered, for a start without an answer: a working day that is over says nothing about today. */
export function rememberedHome(home: EmployeeHome | null, now = Date.now()): EmployeeHome | null {
  if (!home?.check_in) return home && { ...home, just_left: null }
  const over = home.check_out
    ? riyadhDate(home.check_out) !== riyadhDate(now)
    : now - Date.parse(home.check_in) > DAY_MS
  return over ? { ...home, check_in: null, check_out: null, out_auto: false, late_minutes: 0 } : home
}
