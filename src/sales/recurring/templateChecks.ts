import type { RecurringTemplate } from '../../foundation/backend/schema'
import { diffDays, isIsoDate, riyadhDate } from '../../foundation/text/dates'
import { num, textOf } from '../../foundation/text/numbers'
import { FREQUENCIES, isTemplateActive } from './schedule'

/** A template as a form holds it. */
export interface TemplateValues {
  title?: unknown
  customer_name?: unknown
  items?: unknown
  frequency?: unknown
  start_date?: unknown
  end_date?: unknown
  max_runs?: unknown
  credit_days?: unknown
  notify_days?: unknown
  notes?: unknown
}

type BasicFault = 'title' | 'customer' | 'items' | 'lines' | 'start' | 'end' | 'frequency'
type ManagedFault = 'needs_end' | 'auto_credit' | 'max_runs'
export type TemplateFault = BasicFault | ManagedFault

const isEmpty = (value: unknown): boolean => textOf(value) === ''

/** The first thing that keeps a template from being saved, if any. */
export function validateRecurringTemplate(values: TemplateValues): BasicFault | null {
  const { items } = values
  if (!textOf(values.title).trim()) return 'title'
  if (!textOf(values.customer_name).trim()) return 'customer'
  if (!Array.isArray(items) || items.length === 0) return 'items'
  if (items.some(line => !(num(line.qty) > 0) || num(line.unit_price) < 0)) return 'lines'
  if (!isIsoDate(textOf(values.start_date).slice(0, 10))) return 'start'
  if (!isEmpty(values.end_date) && textOf(values.end_date) < textOf(values.start_date)) return 'end'
  if (!FREQUENCIES.some(known => known === values.frequency)) return 'frequency'
  return null
}

interface ManagedValues {
  end_date?: unknown
  max_runs?: unknown
  open_ended?: boolean | null
  mode?: string | null
  payment_method?: string | null
}

/** The same where templates are managed, once a template is right by itself. */
export function validateManagedTemplate(values: ManagedValues): ManagedFault | null {
  if (isOpenEnded(values) && values.open_ended !== true) return 'needs_end'
  if (values.mode === 'auto' && (values.payment_method || 'credit') !== 'credit') return 'auto_credit'
  if (!isEmpty(values.max_runs) && !(num(values.max_runs) >= 1)) return 'max_runs'
  return null
}

/** Whether nothing ends a template but somebody who stops it. */
export const isOpenEnded = ({ end_date, max_runs }: Pick<ManagedValues, 'end_date' | 'max_runs'>): boolean =>
  !end_date && isEmpty(max_runs)

/** Whether the server bills it without being asked. */
export const isAutoIssuing = (template: Pick<RecurringTemplate, 'mode' | 'active' | 'status'>): boolean =>
  template.mode === 'auto' && isTemplateActive(template)

/** A template that nobody has looked at for longer than this may bill what is over. */
export const REVIEW_DAYS = 90

export const needsReview = (template: Pick<RecurringTemplate, 'status' | 'last_reviewed_at'>, today: string): boolean =>
  template.status !== 'stopped' &&
  template.last_reviewed_at !== null &&
  diffDays(riyadhDate(template.last_reviewed_at), today) > REVIEW_DAYS
