import type { RecurringTemplate } from '../../foundation/backend/schema'
import { addDays, addMonths, isIsoDate } from '../../foundation/text/dates'
import { num } from '../../foundation/text/numbers'

export const FREQUENCIES = ['weekly', 'biweekly', 'monthly', 'quarterly', 'semiannual', 'yearly'] as const
export type Frequency = (typeof FREQUENCIES)[number]

/** How often each comes in a month, which turns one invoice into a monthly figure. */
export const MONTHLY_FACTORS: Record<Frequency, number> = {
  weekly: 52 / 12,
  biweekly: 26 / 12,
  monthly: 1,
  quarterly: 1 / 3,
  semiannual: 1 / 6,
  yearly: 1 / 12,
}

const STEPS: Record<Frequency, { days: number } | { months: number }> = {
  weekly: { days: 7 },
  biweekly: { days: 14 },
  monthly: { months: 1 },
  quarterly: { months: 3 },
  semiannual: { months: 6 },
  yearly: { months: 12 },
}

/** The day that lies some days after another; null for a text that is no date. */
export function shiftIsoDate(date: string, days: number): string | null {
  const day = date.slice(0, 10)
  return isIsoDate(day) ? addDays(days, new Date(day)) : null
}

/**
 * The day of a cycle, where 0 is the first; null where there is none. Months are counted from the first day, so that a
 * schedule from the 31st comes back to it after a shorter month. The server bills on the same days (app.cycle_date).
 */
export function nthRunDate(start: string, frequency: string, k: number): string | null {
  const step = STEPS[frequency as Frequency]
  if (!step || k < 0) return null
  return 'days' in step ? shiftIsoDate(start, k * step.days) : addMonths(start, k * step.months)
}

/** What a schedule depends on. */
export type Schedule = Pick<RecurringTemplate, 'start_date' | 'frequency' | 'end_date' | 'max_runs' | 'runs_done'> &
  Partial<Pick<RecurringTemplate, 'cursor_k' | 'active' | 'status'>>

/** The index of the next cycle; skipped ones are passed as well. */
export const scheduleCursor = (template: Pick<Schedule, 'cursor_k' | 'runs_done'>): number =>
  num(template.cursor_k ?? template.runs_done)

export const isTemplateActive = (template: Pick<Schedule, 'active' | 'status'>): boolean =>
  template.active !== false && (template.status ?? 'active') === 'active'

export interface Cycle {
  k: number
  date: string
}

/**
 * The cycles of a template through a day, from the next one on, as far as its end and its number of invoices let them; at
 * most `max`. Whether it is paused is left to the caller.
 */
export function cyclesThrough(template: Schedule, lastDay: string, max: number, issued = num(template.runs_done)) {
  const cursor = scheduleCursor(template)
  const left = template.max_runs === null ? max : Math.min(max, template.max_runs - issued)
  const cycles: Cycle[] = []
  while (cycles.length < left) {
    const k = cursor + cycles.length
    const date = nthRunDate(template.start_date, template.frequency, k)
    if (!date || date > lastDay || (template.end_date && date > template.end_date)) break
    cycles.push({ k, date })
  }
  return cycles
}

const NEVER = '9999-12-31'

/** The day of the next cycle, also of a paused template; null when none is left. */
export const managedNextRun = (template: Schedule): string | null =>
  cyclesThrough(template, NEVER, 1).at(0)?.date ?? null

export type TemplateStatus = 'due' | 'scheduled' | 'paused' | 'stopped' | 'finished'

function statusOf(template: Schedule, today: string, next: string | null): TemplateStatus {
  if (template.status === 'stopped') return 'stopped'
  if (!isTemplateActive(template)) return 'paused'
  if (!next) return 'finished'
  return next <= today ? 'due' : 'scheduled'
}

export const managedStatus = (template: Schedule, today: string): TemplateStatus =>
  statusOf(template, today, managedNextRun(template))

// Without the management of templates no cycle is ever skipped: each that passed was an invoice.

/** As many as one press bills of a template. */
export const CYCLES_AT_ONCE = 12

/** The cycles that are due. */
export const dueRuns = (template: Schedule, today: string, max = CYCLES_AT_ONCE): Cycle[] =>
  isTemplateActive(template) ? cyclesThrough(template, today, max, scheduleCursor(template)) : []

export const nextRunDate = (template: Schedule): string | null => dueRuns(template, NEVER, 1).at(0)?.date ?? null

export const templateStatus = (template: Schedule, today: string): TemplateStatus =>
  statusOf(template, today, nextRunDate(template))
