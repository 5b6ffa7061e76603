import { riyadhDate, riyadhTimestamp } from '../../foundation/text/dates.ts'
import { num } from '../../foundation/text/numbers.ts'
import { attendanceDay, type DayRow } from '../attendanceDay.ts'
import { openSites } from '../checkIn/openSites.ts'
import { punchedDay } from '../checkIn/punchedDay.ts'
import { type Assignment, type Rotation, type ShiftContext, shiftsInForce } from '../shiftInForce.ts'
import type { DatedZone } from '../sites/zoneStatus.ts'
import type { ShownDay } from '../storedDays.ts'
import { isLate, workingDay } from '../workingDay.ts'
import { closestPolicy, type StoredPolicy } from '../workPolicy.ts'
import {
  DAY_MINUTES,
  minutesToTime,
  parseTimeToMinutes,
  type SeasonalHours,
  type ShiftHours,
  shiftWindow,
} from '../workShift.ts'
import { type Fix, type PhoneZone, phoneZone, type ZoneSpot } from './phoneZone.ts'

const MINUTE_MS = 60_000

type Shift = ShiftHours & { name: string }
type Site = PhoneZone & DatedZone & { id: string; employee_ids?: string[] | null }

/** What the server knows of a phone's owner and the days around today. */
export interface PhoneOwner {
  /** The clock on the wall, "YYYY-MM-DDTHH:MM". */
  now: string
  employee: {
    id: string
    name: string
    job_title: string | null
    code: string | null
    department: string | null
    branch_id: string | null
  }
  shifts: Shift[]
  assignments: Assignment[]
  rotations: Rotation[]
  periods: SeasonalHours[]
  members: ShiftContext['members']
  sites: Site[]
  policies: (StoredPolicy & { bio_required: boolean })[]
  /** Days on which he works elsewhere. */
  remote: string[]
  days: ShownDay[]
  /** The last check-out that nobody pressed. */
  closed_by_itself: string | null
  /** Asked for or ordered; of a day's, what counts comes first. */
  overtime: { date: string; status: 'pending' | 'approved' | 'rejected'; minutes: number }[]
  is_supervisor: boolean
}

export const REMOTE_SITE = 'عن بُعد'

const timeOf = (stamp: string | null | undefined): string => stamp?.slice(11, 16) ?? ''
export const shiftOnOf = ({ assignments, shifts, periods, employee, rotations, members, sites }: PhoneOwner) => {
  const inForce = shiftsInForce(assignments, shifts, periods, { employees: [employee], rotations, members, sites })
  return (date: string) => inForce(employee, date)
}
const overtimeOn = ({ overtime }: PhoneOwner, date: string) => overtime.find(asked => asked.date === date)

/** A stored day. It is open again when his overtime was approved after the shift's end, at which it was closed for him. */
function dayOf(owner: PhoneOwner, date: string): ShownDay | undefined {
  const stored = owner.days.find(day => day.date === date)
  const stays = stored?.check_out === owner.closed_by_itself && overtimeOn(owner, date)?.status === 'approved'
  return stored && stays ? { ...stored, check_out: null } : stored
}
const policyOf = ({ policies, employee }: PhoneOwner) => closestPolicy(policies, employee)

/** Whether the company asks the fingerprint of him. */
export const needsFingerprint = (owner: PhoneOwner): boolean => policyOf(owner)?.bio_required ?? false

const instantOf = (date: string, time: string): number => Date.parse(`${date}T${time}:00+03:00`)

/** When somebody came. Whoever is late for a night can come on its second day. */
function cameAt(date: string, time: string, shift: ShiftHours | null): number {
  const overnight = num(shiftWindow(shift)?.end) - DAY_MINUTES > num(parseTimeToMinutes(time))
  return instantOf(date, time) + (overnight ? DAY_MINUTES * MINUTE_MS : 0)
}

/** When he went: the first time after that at which the clock showed it. */
function wentAt(came: number, time: string): number {
  const sameDay = instantOf(riyadhDate(came), time)
  return sameDay < came ? sameDay + DAY_MINUTES * MINUTE_MS : sameDay
}

const endOf = (date: string, shift: ShiftHours): number =>
  instantOf(date, '00:00') + num(shiftWindow(shift)?.end) * MINUTE_MS

export type PhoneCheck =
  | { ok: false; error: string; distance_m?: number; radius_m?: number }
  | { ok: true; day: DayRow & { date: string; version: number | null; site_name?: string } }

const refuse = (error: string): PhoneCheck => ({ ok: false, error })

/** The day to store when somebody checks in or out on his phone at a moment, by the rules of the web; or why he can't. */
export function phoneCheck(owner: PhoneOwner, way: 'in' | 'out', fix: Fix | null, leftAt?: number): PhoneCheck {
  const now = Date.parse(`${owner.now}:00+03:00`)
  const left = leftAt !== undefined
  const moment = left ? riyadhTimestamp(Math.min(leftAt, now)).slice(0, 16).replace(' ', 'T') : owner.now
  const shiftOn = shiftOnOf(owner)
  const punched = punchedDay(way, moment, shiftOn, date => dayOf(owner, date))
  if (!punched) return refuse('not_checked_in')
  const { date, inn } = punched
  const stored = dayOf(owner, date)
  if (way === 'in' && stored?.check_in) return refuse(stored.check_out ? 'already_done' : 'already_in')
  const shift = shiftOn(date)
  // Nobody saw him at work after the overtime that he was allowed.
  const allowed = overtimeOn(owner, date)
  if (left && shift && allowed?.status === 'approved') {
    const end = endOf(date, shift) + allowed.minutes * MINUTE_MS
    if (leftAt > end) return phoneCheck(owner, way, fix, end)
  }
  if (way === 'out' && stored?.check_out) {
    // A phone without a connection tells late that he left before the shift's end, at which the day was closed for him.
    const wasAssumed = left && stored.check_out === owner.closed_by_itself
    const went = wentAt(cameAt(date, inn, shift), timeOf(stored.check_out))
    if (!wasAssumed || leftAt >= went) return refuse('already_out')
  }

  const remote = owner.remote.includes(date)
  // Who works elsewhere has no gate to walk out of, and so no way around the fingerprint.
  if (left && remote) return refuse('still_inside')
  let site = remote ? REMOTE_SITE : undefined
  if (!remote) {
    const spot = spotOf(owner, date, fix)
    if ('error' in spot) return spot
    if (left && spot.kind !== 'outside') return refuse('still_inside')
    if (!left && spot.kind === 'outside') {
      return { ok: false, error: 'outside_site', distance_m: spot.dist, radius_m: spot.radius }
    }
    if (spot.kind === 'inside') site = spot.site
  }

  // Nobody leaves before he came, and a day of no minute would read as one of 24 hours.
  const tooSoon = way === 'out' && instantOf(moment.slice(0, 10), timeOf(moment)) <= cameAt(date, inn, shift)
  const out = tooSoon ? minutesToTime(num(parseTimeToMinutes(inn)) + 1) : punched.out
  const day = attendanceDay({ shift, date, status: 'present', inn, out })
  if (!day.ok) return refuse('bad_request')
  return { ok: true, day: { ...day.row, date, version: stored?.version ?? null, ...(site && { site_name: site }) } }
}

/** Where he stands, or why nobody can tell. */
function spotOf(
  owner: PhoneOwner,
  date: string,
  fix: Fix | null,
): Exclude<ZoneSpot, { kind: 'weak' }> | { ok: false; error: string } {
  if (!owner.sites.some(({ active }) => active !== false)) return { kind: 'open' }
  const open = openSites(owner.sites, owner.employee.id, date)
  if (open.length === 0) return { ok: false, error: 'no_site_assigned' }
  if (!fix) return { ok: false, error: 'no_location' }
  const spot = phoneZone(fix, open)
  return spot.kind === 'weak' ? { ok: false, error: 'low_accuracy' } : spot
}

/** The working day that he is in. */
export const ownDate = (owner: PhoneOwner, shiftOn = shiftOnOf(owner)): string =>
  workingDay(owner.now.slice(0, 10), owner.now.slice(11), shiftOn, day => isLate(timeOf(dayOf(owner, day)?.check_in)))

/** The days that he left open and whose shift is over, closed at its end. Who stays for overtime checks out himself. */
export function forgottenDays(owner: PhoneOwner) {
  const now = Date.parse(`${owner.now}:00+03:00`)
  const shiftOn = shiftOnOf(owner)
  return owner.days.flatMap(({ date, check_in, check_out, source, site_name, version }) => {
    const shift = shiftOn(date)
    if (source !== 'mobile' || !check_in || check_out || !shift) return []
    if (overtimeOn(owner, date)?.status === 'approved') return []
    const end = endOf(date, shift)
    const inn = timeOf(check_in)
    if (end + num(policyOf(owner)?.ot_auto_minutes) * MINUTE_MS > now || cameAt(date, inn, shift) >= end) return []
    const day = attendanceDay({ shift, date, status: 'present', inn, out: shift.end_time })
    return day.ok ? [{ ...day.row, date, version, ...(site_name && { site_name }) }] : []
  })
}

/** The first page of the phone. */
export function phoneHome(owner: PhoneOwner) {
  const shiftOn = shiftOnOf(owner)
  const date = ownDate(owner, shiftOn)
  const asked = overtimeOn(owner, date)
  const stored = dayOf(owner, date)
  const shift = shiftOn(date)
  const sites = openSites(owner.sites, owner.employee.id, date)
  const came = stored?.check_in ? cameAt(date, timeOf(stored.check_in), shift) : null
  const went = came && stored?.check_out ? wentAt(came, timeOf(stored.check_out)) : null
  const { name, job_title, code } = owner.employee
  return {
    ...{ name, job_title, code },
    check_in: came && new Date(came).toISOString(),
    check_out: went && new Date(went).toISOString(),
    out_auto: Boolean(stored?.check_out) && stored?.check_out === owner.closed_by_itself,
    late_minutes: num(stored?.late_minutes),
    remote: owner.remote.includes(date),
    ramadan: Boolean(shift?._ramadan),
    shift: shift && {
      name: shift.name,
      start: shift.start_time,
      end: shift.end_time,
      end_at: new Date(endOf(date, shift)).toISOString(),
    },
    site: sites.length === 1 ? sites[0].name : null,
    sites: sites.map(({ name, lat, lng, radius_m, polygon, max_accuracy_m, edge_buffer_m }) => ({
      ...{ name, lat, lng, radius_m, polygon, max_accuracy_m, edge_buffer_m },
    })),
    ot: asked ? { status: asked.status, minutes: asked.minutes } : null,
    is_supervisor: owner.is_supervisor,
  }
}
