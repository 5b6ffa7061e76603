import type { EmployeeHome } from '../employeeHome'
import type { Spot } from './positions'

const MINUTE_MS = 60_000
/** How long somebody can be outside before that is his check-out. */
export const LEAVE_GRACE_MS = 5 * MINUTE_MS
const ENDING_WINDOW_MS = 10 * MINUTE_MS

export type DayState = 'absent' | 'in' | 'done'

export type ShiftPhase =
  | { phase: 'done' | 'ready' | 'blocked' }
  | { phase: 'left'; leftMs: number }
  /** Without a shift, nothing to count down to. */
  | { phase: 'working'; ms?: number }
  | { phase: 'ending'; ms: number; progress: number }
  /** In approved overtime, or past it, nobody is checked out by himself. */
  | { phase: 'manual'; ms: number }
  | { phase: 'end'; ms: 0; manual: boolean }

/** Whoever left a site within his shift can check in again once he stands in one; for all others the day is over. */
export const dayState = ({ check_in, check_out, underway }: EmployeeHome, { kind }: Spot): DayState => {
  const arrived = underway && (kind === 'inside' || kind === 'open')
  return !check_in || arrived ? 'absent' : check_out ? 'done' : 'in'
}

/** Whether the break of somebody's shift lasts, in which going out isn't leaving. */
export const isBreak = (shift: EmployeeHome['shift'], now: number): boolean =>
  Boolean(shift?.pause) && Date.parse(shift?.pause?.from ?? '') <= now && now < Date.parse(shift?.pause?.to ?? '')

interface Moment {
  state: DayState
  spot: Spot
  shift: EmployeeHome['shift']
  ot: EmployeeHome['ot']
  now: number
  /** Since when he is seen outside. */
  leftAt: number | null
}

/** Where the working day stands. */
export function shiftPhase({ state, spot, shift, ot, now, leftAt }: Moment): ShiftPhase {
  if (state === 'done') return { phase: 'done' }
  if (state === 'absent') return { phase: spot.kind === 'inside' || spot.kind === 'open' ? 'ready' : 'blocked' }
  if (spot.kind === 'outside') {
    const outside = Math.max(0, now - (leftAt ?? now))
    return { phase: 'left', leftMs: Math.max(0, LEAVE_GRACE_MS - outside) }
  }
  const shiftEnd = Date.parse(shift?.end_at ?? '')
  if (Number.isNaN(shiftEnd)) return { phase: 'working' }
  const overtime = ot?.status === 'approved' ? ot.minutes * MINUTE_MS : 0
  const ms = shiftEnd + overtime - now
  if (ms <= 0) return { phase: 'end', ms: 0, manual: overtime > 0 }
  if (overtime > 0 && now >= shiftEnd) return { phase: 'manual', ms }
  if (ms <= ENDING_WINDOW_MS) return { phase: 'ending', ms, progress: 1 - ms / ENDING_WINDOW_MS }
  return { phase: 'working', ms }
}

const two = (part: number): string => String(part).padStart(2, '0')

/** "1:05" for hours and minutes, below an hour for minutes and seconds. */
export function countdownText(ms: number): string {
  const seconds = Math.max(0, Math.ceil(ms / 1000))
  const minutes = Math.floor(seconds / 60)
  return seconds >= 3600 ? `${Math.floor(minutes / 60)}:${two(minutes % 60)}` : `${minutes}:${two(seconds % 60)}`
}

/** "45 د", "1:05 س". */
export function minutesText(minutes: number | null | undefined): string {
  const whole = Math.max(0, Math.round(minutes ?? 0))
  return whole < 60 ? `${whole} د` : `${Math.floor(whole / 60)}:${two(whole % 60)} س`
}
