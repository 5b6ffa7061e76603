import { type Fix, type PhoneZone, phoneZone } from '../../attendance/phone/phoneZone'
import { LEAVE_GRACE_MS } from '../checkIn/shiftPhase'

export interface LeaveTimer {
  outsideSince: number | null
  /** The leave was told. */
  fired: boolean
}

export const INSIDE: LeaveTimer = { outsideSince: null, fired: false }

/** What a position says of somebody at work. Whoever stays outside for long left when he was first seen there. */
export function stepLeaveTimer(
  timer: LeaveTimer,
  fix: Fix,
  sites: readonly PhoneZone[],
  now: number,
): { next: LeaveTimer; leave: { leftAt: number } | null } {
  const { kind } = phoneZone(fix, sites)
  // A vague position neither brings him back nor starts the time.
  if (timer.fired || kind === 'weak') return { next: timer, leave: null }
  if (kind !== 'outside') return { next: INSIDE, leave: null }
  const leftAt = timer.outsideSince ?? now
  const fired = now - leftAt >= LEAVE_GRACE_MS
  return { next: { outsideSince: leftAt, fired }, leave: fired ? { leftAt } : null }
}
