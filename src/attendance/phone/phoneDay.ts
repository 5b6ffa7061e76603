import { addDays, riyadhDate, riyadhTimestamp } from '../../foundation/text/dates.ts'
import { num } from '../../foundation/text/numbers.ts'
import { attendanceDay, type DayRow, paidMinutes } from '../attendanceDay.ts'
import { checkGeofence } from '../checkGeofence.ts'
import { openSites } from '../checkIn/openSites.ts'
import { cameAt, cameBefore, instantOf, type PunchedDay, punchedDay } from '../checkIn/punchedDay.ts'
import { dayState, holidayOn, type LeaveRequest } from '../dayStates.ts'
import { type Assignment, type Rotation, type ShiftContext, shiftsInForce } from '../shiftInForce.ts'
import type { DatedZone } from '../sites/zoneStatus.ts'
import type { ShownDay } from '../storedDays.ts'
import type { EmployeeMove } from '../unitOn.ts'
import { workingDay } from '../workingDay.ts'
import { closestPolicy, resolveWorkPolicy, type StoredPolicy } from '../workPolicy.ts'
import { breakWindow, DAY_MINUTES, type SeasonalHours, type ShiftHours, shiftWindow } from '../workShift.ts'
import type { Position } from '../zoneMath.ts'
import { type Fix, type PhoneZone, phoneZone, type ZoneSpot } from './phoneZone.ts'

const MINUTE_MS = 60_000
/** Among so many days lies one on which somebody works, whatever holidays there are. */
const LONGEST_BREAK_DAYS = 31
/** As long as a drive from one site to another can take. */
const DRIVE_MS = 120 * MINUTE_MS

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
    moves?: readonly EmployeeMove[]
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
  holidays?: readonly { name?: string; date_from: string; date_to: string }[]
  /** Asked for, whatever the answer was. */
  leaves?: readonly LeaveRequest[]
  /** The last ones, and those before them that are still open. */
  days: ShownDay[]
  /** The last check-out that nobody pressed. */
  closed_by_itself: string | null
  /** The last check-out that came of his walking out of his zone. */
  left_zone?: string | null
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

/**
 * A stored day. It is open again when his overtime was approved after the shift's end, at which it was closed for him; not where it
 * ends with that overtime, which was over by then.
 */
function dayOf(owner: PhoneOwner, date: string): ShownDay | undefined {
  const stored = owner.days.find(day => day.date === date)
  const allowed = stored?.check_out === owner.closed_by_itself ? overtimeOn(owner, date) : undefined
  if (!stored?.check_out || allowed?.status !== 'approved') return stored
  const shift = shiftOnOf(owner)(date)
  const isOver = shift && timeOf(stored.check_out) === timeOf(clockAt(worksUntil(owner, date, shift)))
  return isOver ? stored : { ...stored, check_out: null }
}
const rulesOf = ({ policies, employee }: PhoneOwner, date: string) => resolveWorkPolicy(policies, employee, date)

/** What his day is paid by. */
export const paidDay = (owner: PhoneOwner, day: Parameters<typeof paidMinutes>[0] & { date: string }) =>
  paidMinutes(day, holidayOn(owner.holidays ?? [], day.date) && rulesOf(owner, day.date))

/** Whether the company asks the fingerprint of him. */
export const needsFingerprint = ({ policies, employee, now }: PhoneOwner): boolean =>
  closestPolicy(policies, employee, now.slice(0, 10))?.bio_required ?? false

/** Why nobody expects somebody on a day. */
export interface FreeDay {
  kind: 'holiday' | 'leave' | 'rest'
  /** Of a holiday. */
  name?: string
}

export function freeDay(
  { holidays = [], leaves = [], employee }: PhoneOwner,
  date: string,
  shift: ShiftHours | null,
): FreeDay | null {
  const { kind } = dayState({ shift, date, holidays, leaves, emp: employee })
  if (kind === 'holiday') return { kind, name: holidayOn(holidays, date)?.name }
  return kind === 'leave_auto' ? { kind: 'leave' } : kind === 'rest' ? { kind } : null
}

/** When he went: the first time after that at which the clock showed it. */
function wentAt(came: number, time: string): number {
  const sameDay = instantOf(riyadhDate(came), time)
  return sameDay < came ? sameDay + DAY_MINUTES * MINUTE_MS : sameDay
}

const endOf = (date: string, shift: ShiftHours): number =>
  instantOf(date, '00:00') + num(shiftWindow(shift)?.end) * MINUTE_MS

/** Until when he works on a day: as long as his shift and the overtime that he was allowed. */
function worksUntil(owner: PhoneOwner, date: string, shift: ShiftHours): number {
  const allowed = overtimeOn(owner, date)
  return endOf(date, shift) + (allowed?.status === 'approved' ? allowed.minutes : 0) * MINUTE_MS
}

/** Whether somebody whose day ended as he walked out of his zone is on his way to another one: a check-in opens it again. */
function isUnderway(owner: PhoneOwner, date: string): boolean {
  const [stored, shift] = [dayOf(owner, date), shiftOnOf(owner)(date)]
  if (!shift || !stored?.check_out || stored.check_out !== owner.left_zone) return false
  const now = Date.parse(`${owner.now}:00+03:00`)
  const went = wentAt(cameAt(date, timeOf(stored.check_in), shift, now), timeOf(stored.check_out))
  return now - went <= DRIVE_MS && now < worksUntil(owner, date, shift)
}

export type PhoneCheck =
  | { ok: false; error: string; distance_m?: number; radius_m?: number; gap_m?: number }
  | { ok: true; day: DayRow & { date: string; version: number | null; site_name?: string } }

const refuse = (error: string): PhoneCheck => ({ ok: false, error })

/** From when to when the break of a shift lasts, where it has its time. */
function breakOf(date: string, shift: Shift | null): { start: number; end: number } | null {
  const pause = breakWindow(shift)
  const midnight = instantOf(date, '00:00')
  return pause && { start: midnight + pause.start * MINUTE_MS, end: midnight + pause.end * MINUTE_MS }
}

/** The day to store when somebody checks in or out on his phone at a moment; or why he can't. */
export function phoneCheck(owner: PhoneOwner, way: 'in' | 'out', fix: Fix | null, leftAt?: number): PhoneCheck {
  const now = Date.parse(`${owner.now}:00+03:00`)
  const left = leftAt !== undefined
  const moment = left ? clockAt(Math.min(leftAt, now)) : owner.now
  const shiftOn = shiftOnOf(owner)
  const punched = punchedDay(way, moment, shiftOn, date => dayOf(owner, date))
  if (!punched) return refuse('not_checked_in')
  const { date, inn } = punched
  const stored = dayOf(owner, date)
  if (way === 'in' && isUnderway(owner, date)) punched.out = ''
  else if (way === 'in' && stored?.check_in) return refuse(stored.check_out ? 'already_done' : 'already_in')
  const shift = shiftOn(date)
  if (left) {
    // Who goes out for his break hasn't left, unless he stays away.
    const pause = breakOf(date, shift)
    if (pause && pause.start <= leftAt && leftAt < pause.end) {
      return pause.end <= now ? phoneCheck(owner, way, fix, pause.end) : refuse('still_inside')
    }
  }
  // Nobody saw him at work after the overtime that he was allowed.
  if (left && shift && overtimeOn(owner, date)?.status === 'approved') {
    const end = worksUntil(owner, date, shift)
    if (leftAt > end) return phoneCheck(owner, way, fix, end)
  }
  if (way === 'out' && stored?.check_out) {
    // A phone without a connection tells late that he left before the shift's end, at which the day was closed for him.
    const wasAssumed = left && stored.check_out === owner.closed_by_itself
    const went = wentAt(cameAt(date, inn, shift, now), timeOf(stored.check_out))
    if (!wasAssumed || leftAt >= went) return refuse('already_out')
  }

  const spot = spotOf(owner, date, fix, phoneZone)
  if ('error' in spot) return spot
  // Who works elsewhere has no gate to walk out of, and so no way around the fingerprint.
  if (left && spot.kind !== 'outside') return refuse('still_inside')
  if (!left && spot.kind === 'outside') return tooFar(spot)
  return dayToStore(owner, punched, spot)
}

/**
 * The same for somebody at a computer, who is asked for no fingerprint and measured by the circles of the sites. A second
 * check-in changes nothing there, and a second check-out counts.
 */
export function deskCheck(owner: PhoneOwner, way: 'in' | 'out', fix: Position | null): PhoneCheck {
  const punched = punchedDay(way, owner.now, shiftOnOf(owner), date => dayOf(owner, date))
  if (!punched) return refuse('not_checked_in')
  const stored = dayOf(owner, punched.date)
  if (way === 'out' && stored?.check_out && stored.check_out === owner.closed_by_itself) return refuse('already_out')
  if (way === 'in' && isUnderway(owner, punched.date)) punched.out = ''
  const spot = spotOf(owner, punched.date, fix, deskZone)
  if ('error' in spot) return spot
  return spot.kind === 'outside' ? tooFar(spot) : dayToStore(owner, punched, spot)
}

const clockAt = (instant: number): string => riyadhTimestamp(instant).slice(0, 16).replace(' ', 'T')

type Spot = { kind: 'open' | 'remote' } | Extract<ZoneSpot, { dist: number }>

/** Of a circle people know how far from its middle they may be, of corners only where these end. */
const tooFar = ({ dist, gap, radius }: Extract<Spot, { dist: number }>): PhoneCheck => ({
  ok: false,
  error: 'outside_site',
  ...(radius === null ? { gap_m: gap } : { distance_m: dist, radius_m: radius }),
})

function dayToStore(owner: PhoneOwner, { date, inn, out }: PunchedDay, spot: Spot): PhoneCheck {
  const shift = shiftOnOf(owner)(date)
  const measured = (left: string) =>
    attendanceDay({ shift, policy: rulesOf(owner, date), date, status: 'present', inn, out: left })
  const day = measured(out)
  if (!day.ok) return refuse('bad_request')
  // An open day doesn't know of midnight. Whoever comes past it for a night isn't told that he is in time.
  const whole = !out && shift && !day.row.late_minutes ? measured(shift.end_time) : null
  if (whole?.ok) day.row.late_minutes = whole.row.late_minutes
  const site = spot.kind === 'remote' ? REMOTE_SITE : spot.kind === 'inside' ? spot.site : undefined
  const version = dayOf(owner, date)?.version ?? null
  return { ok: true, day: { ...day.row, date, version, ...(site && { site_name: site }) } }
}

/** Where he stands, or why nobody can tell. */
function spotOf<Reading>(
  owner: PhoneOwner,
  date: string,
  fix: Reading | null,
  measure: (fix: Reading, sites: readonly Site[]) => ZoneSpot,
): Spot | { ok: false; error: string } {
  if (owner.remote.includes(date)) return { kind: 'remote' }
  if (!owner.sites.some(({ active }) => active !== false)) return { kind: 'open' }
  const open = openSites(owner.sites, owner.employee.id, date)
  if (open.length === 0) return { ok: false, error: 'no_site_assigned' }
  if (!fix) return { ok: false, error: 'no_location' }
  const spot = measure(fix, open)
  return spot.kind === 'weak' ? { ok: false, error: 'low_accuracy' } : spot
}

/** Computers know only roughly where they stand. */
function deskZone(position: Position, sites: readonly Site[]): ZoneSpot {
  const answer = checkGeofence(position, sites)
  if (!('distance' in answer)) return { kind: 'open' }
  const { ok, site, distance } = answer
  const radius = num(sites.find(({ name }) => name === site)?.radius_m)
  return { kind: ok ? 'inside' : 'outside', dist: distance, gap: Math.max(0, distance - radius), site, radius }
}

/** The working day that he is in. */
export const ownDate = (owner: PhoneOwner): string =>
  workingDay(owner.now.slice(0, 10), owner.now.slice(11), shiftOnOf(owner), day => timeOf(dayOf(owner, day)?.check_in))

/**
 * The working days that somebody with a phone left open and whose shift is over, closed at its end, whoever entered his
 * check-in. He checks out himself from overtime that he was allowed, until his next working day begins. Nobody was expected
 * on a day of rest, of leave or a holiday, so that no end of it can be assumed: it waits for the office.
 */
export function forgottenDays(owner: PhoneOwner) {
  const now = Date.parse(`${owner.now}:00+03:00`)
  const shiftOn = shiftOnOf(owner)
  const isWorked = (date: string) => shiftOn(date) !== null && freeDay(owner, date, shiftOn(date)) === null
  const nextStart = (date: string): number => {
    const after = Array.from({ length: LONGEST_BREAK_DAYS }, (_, at) => addDays(at + 1, new Date(date))).find(isWorked)
    return after ? instantOf(after, shiftOn(after)?.start_time.slice(0, 5) ?? '') : Number.POSITIVE_INFINITY
  }
  return owner.days.flatMap(stored => {
    const { date, check_in, check_out } = stored
    const shift = shiftOn(date)
    if (!check_in || check_out || !shift || !isWorked(date)) return []
    const end = endOf(date, shift)
    const closesAt =
      overtimeOn(owner, date)?.status === 'approved'
        ? nextStart(date)
        : end + num(rulesOf(owner, date).ot_auto_minutes) * MINUTE_MS
    if (closesAt > now || cameAt(date, timeOf(check_in), shift, now) >= end) return []
    return closedDay(owner, stored, shift, shift.end_time)
  })
}

/** A day with an end that he didn't press, to be stored. */
function closedDay(owner: PhoneOwner, stored: ShownDay, shift: Shift, out: string) {
  const { date, check_in, source, site_name, version } = stored
  const day = attendanceDay({
    shift,
    policy: rulesOf(owner, date),
    date,
    status: 'present',
    inn: timeOf(check_in),
    out,
  })
  if (!day.ok) return []
  // It stays as it came in, and a terminal can still tell when he really went.
  const origin = { source: source ?? 'manual', ...(source === 'device' && { edit_reason: source }) }
  return [{ ...day.row, ...origin, date, version, ...(site_name && { site_name }) }]
}

/**
 * A day that was closed for somebody at the shift's end, once his supervisor has said how long he stayed: he couldn't press any
 * more. As long as that goes on he checks out himself. Null also where he did so, and where nothing changes.
 */
export function dayOfOvertime(known: PhoneOwner, date: string, minutes: number) {
  const closed = forgottenDays(known).filter(day => day.date === date)
  const owner = withClosed(known, closed)
  const [stored, shift] = [owner.days.find(day => day.date === date), shiftOnOf(owner)(date)]
  if (!stored?.check_out || stored.check_out !== owner.closed_by_itself) return null
  if (!shift || freeDay(owner, date, shift)) return null
  const until = clockAt(endOf(date, shift) + minutes * MINUTE_MS)
  const end = shift.end_time.slice(0, 5)
  const out = until > owner.now ? end : timeOf(until)
  const [day] = out === timeOf(stored.check_out) ? [] : closedDay(owner, stored, shift, out)
  return day ? { day, stayed: out !== end } : null
}

/** What is known of somebody once these days are closed. */
export function withClosed(owner: PhoneOwner, closed: ReturnType<typeof forgottenDays>): PhoneOwner {
  const days = owner.days.map(stored => ({ ...stored, ...closed.find(({ date }) => date === stored.date) }))
  return { ...owner, days, closed_by_itself: closed.at(-1)?.check_out ?? owner.closed_by_itself }
}

/** The first page of the phone. */
export function phoneHome(owner: PhoneOwner) {
  const shiftOn = shiftOnOf(owner)
  const cameOn = cameBefore(shiftOn, day => dayOf(owner, day))
  const date = workingDay(owner.now.slice(0, 10), owner.now.slice(11), shiftOn, cameOn)
  const ended = ownDate(owner)
  const asked = overtimeOn(owner, date)
  const stored = dayOf(owner, date)
  const shift = shiftOn(date)
  const free = freeDay(owner, date, shift)
  const pause = breakOf(date, shift)
  const now = Date.parse(`${owner.now}:00+03:00`)
  const sites = openSites(owner.sites, owner.employee.id, date)
  const came = stored?.check_in ? cameAt(date, timeOf(stored.check_in), shift, now) : null
  const went = came && stored?.check_out ? wentAt(came, timeOf(stored.check_out)) : null
  const { name, job_title, code } = owner.employee
  return {
    name,
    job_title,
    code,
    check_in: came && new Date(came).toISOString(),
    check_out: went && new Date(went).toISOString(),
    out_auto: Boolean(stored?.check_out) && stored?.check_out === owner.closed_by_itself,
    underway: isUnderway(owner, date),
    just_left: ended === date ? null : (dayOf(owner, ended)?.check_out ?? null),
    late_minutes: stored ? paidDay(owner, stored).late : 0,
    remote: owner.remote.includes(date),
    ramadan: Boolean(shift?._ramadan),
    free,
    // Nobody waits for its end on a day that is free.
    shift:
      shift && !free
        ? {
            name: shift.name,
            start: shift.start_time,
            end: shift.end_time,
            end_at: new Date(endOf(date, shift)).toISOString(),
            pause: pause && { from: new Date(pause.start).toISOString(), to: new Date(pause.end).toISOString() },
          }
        : null,
    site: sites.length === 1 ? sites[0].name : null,
    sites: sites.map(({ name, lat, lng, radius_m, polygon, max_accuracy_m, edge_buffer_m }) => ({
      name,
      lat,
      lng,
      radius_m,
      polygon,
      max_accuracy_m,
      edge_buffer_m,
    })),
    ot: asked ? { status: asked.status, minutes: asked.minutes } : null,
    is_supervisor: owner.is_supervisor,
  }
}
