/*
 * Checks requests and approval flows before they are stored, and works out request numbers and
 * lengths of periods. Its functions keep no state and give errors as codes instead of throwing
 * them for bad values. Input is taken as unknown in many places and turned into text or numbers
 * here, so numbers typed as text are accepted.
 */
import { diffDays, isIsoDate } from '../foundation/text/dates'
import { textOf } from '../foundation/text/numbers'
import { REQUEST_DEPARTMENTS, type RequestDepartment, type RequestStage } from './workflow'

/** The next free number of a year; the sequence begins again every year. @spare */
export function nextRequestNumber(requests: readonly { number: string }[], year: number): string {
  // Numbers of other years or of another shape don't match and count as 0. With REQ-2026-000041 as
  // the highest of 2026 the next is REQ-2026-000042; with none it is REQ-2026-000001.
  const shape = new RegExp(`^REQ-${year}-(\\d{6})$`)
  const highest = requests.reduce((top, { number }) => Math.max(top, Number(shape.exec(number)?.[1] ?? 0)), 0)
  return `REQ-${year}-${String(highest + 1).padStart(6, '0')}`
}

/**
 * Zero and false count as given, which a plain test for truth would miss.
 */
const given = (value: unknown): boolean => value !== '' && value !== null && value !== undefined

export function validateRequestDraft(draft: { type_code?: string; title?: string; amount?: unknown }): {
  ok: boolean
  errors: ('type' | 'title' | 'amount')[]
} {
  const errors: ('type' | 'title' | 'amount')[] = []
  if (!draft.type_code?.trim()) errors.push('type')
  if (!draft.title?.trim()) errors.push('title')
  // Written as "not at least 0" so that text which is no number fails too: NaN >= 0 is false, and
  // so is NaN < 0.
  if (given(draft.amount) && !(Number(draft.amount) >= 0)) errors.push('amount')
  return { ok: errors.length === 0, errors }
}

/** Days from one date to another, both counted; null when they give no period. */
export function inclusiveDays(from: unknown, to: unknown): number | null {
  // The first ten characters are the date, so a time behind it doesn't matter.
  const [first, last] = [textOf(from).slice(0, 10), textOf(to).slice(0, 10)]
  // ISO dates sort as text in the order of time, so <= is enough. From 2026-03-01 to 2026-03-03
  // are 2 days apart, plus 1 gives 3; the same day twice gives 1.
  return isIsoDate(first) && isIsoDate(last) && first <= last ? diffDays(first, last) + 1 : null
}

export function requestTypeErrors(
  typeCode: string,
  values: { date_from?: unknown; date_to?: unknown; amount?: unknown },
): ('leave_dates' | 'advance_amount')[] {
  if (typeCode === 'leave' && inclusiveDays(values.date_from, values.date_to) === null) return ['leave_dates']
  // An advance needs an amount above 0. An empty one becomes 0 or NaN and fails as well.
  if (typeCode === 'advance' && !(Number(values.amount) > 0)) return ['advance_amount']
  return []
}

export const MAX_REQUEST_STAGES = 8
const STAGE_KEY_PATTERN = /^[a-z0-9_]{1,30}$/
const MAX_SLA_HOURS = 720

/** Checks the approval flow of a request type, and gives it as it is stored. */
export function validateRequestFlow(flow: unknown): { ok: boolean; errors: string[]; stages: RequestStage[] } {
  if (!Array.isArray(flow) || flow.length === 0) return { ok: false, errors: ['flow_empty'], stages: [] }
  // Too many stages is an error, but the first eight are still checked, so their faults are
  // reported along with it.
  const errors = flow.length > MAX_REQUEST_STAGES ? ['flow_too_long'] : []
  const keys = new Set<string>()
  const stages = flow.slice(0, MAX_REQUEST_STAGES).map((stage, index): RequestStage => {
    // The index counts from 0: a bad key in the first stage gives "stage_0_key".
    const fail = (suffix: string) => errors.push(`stage_${index}_${suffix}`)
    const key = textOf(stage.key).trim()
    const department = textOf(stage.department).trim() as RequestDepartment
    if (!STAGE_KEY_PATTERN.test(key)) fail('key')
    if (keys.has(key)) fail('duplicate_key')
    keys.add(key)
    // The cast above checks nothing; this line does.
    if (!REQUEST_DEPARTMENTS.includes(department)) fail('department')

    const label = (text: unknown) => textOf(text).trim().slice(0, 60)
    const hours = Number(stage.sla_hours)
    // Hours are optional. "24" is stored as the number 24, while 0, 1.5 and 721 are errors and
    // leave sla_hours out of the stage.
    const timed = given(stage.sla_hours)
    const valid = Number.isInteger(hours) && hours >= 1 && hours <= MAX_SLA_HOURS
    if (timed && !valid) fail('sla')
    return {
      key,
      department,
      label_ar: label(stage.label_ar),
      label_en: label(stage.label_en),
      ...(timed && valid && { sla_hours: hours }),
    }
  })
  // The stages are returned even when there are errors, so a caller has to look at ok before
  // storing them.
  return { ok: errors.length === 0, errors, stages }
}
