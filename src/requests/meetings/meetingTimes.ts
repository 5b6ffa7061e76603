import { meetingState } from '../../foundation/collaboration/meetings'
import { riyadhTimestamp } from '../../foundation/text/dates'
import type { Translate } from '../../foundation/text/language'

const MINUTE_MS = 60_000

/** A moment as a date-time field holds it, by the company's clock; empty for a text that is none. */
export function toLocalDateTimeValue(moment: string | number | null): string {
  const instant = new Date(moment ?? '')
  return Number.isNaN(instant.getTime()) ? '' : riyadhTimestamp(instant).slice(0, 16).replace(' ', 'T')
}

/** The moment that such a field holds; null while there is none. */
export function momentOfField(value: string): string | null {
  const instant = new Date(`${value}:00+03:00`)
  return Number.isNaN(instant.getTime()) ? null : instant.toISOString()
}

/** Half an hour leaves time to read the invitation. */
export function proposedStart(now: number): string {
  const minutes = Math.floor(now / MINUTE_MS) + 30
  return toLocalDateTimeValue(Math.ceil(minutes / 5) * 5 * MINUTE_MS)
}

/** What is wrong with the time of a meeting: nobody would see one that is over. */
export function startFault(starts_at: string | null, duration_min: number, t: Translate, now: number) {
  if (!starts_at) return t('mt_err_time')
  return meetingState({ starts_at, duration_min }, now) === 'ended' ? t('mt_err_past') : null
}
