import type { AuditEntry, Procedures } from '../../foundation/backend/schema'
import type { DateRange } from '../../foundation/lists/filters/periods'
import { addDays } from '../../foundation/text/dates'

export const AUDIT_PAGE_SIZE = 25

/** Pairs, since an object would put the numbers first. */
export const AUDIT_PERIODS = [
  ['all', { ar: 'الكل', en: 'All' }],
  ['today', { ar: 'اليوم', en: 'Today' }],
  ['7', { ar: 'آخر 7 أيام', en: 'Last 7 days' }],
  ['30', { ar: 'آخر 30 يومًا', en: 'Last 30 days' }],
  ['month', { ar: 'هذا الشهر', en: 'This month' }],
  ['custom', { ar: 'فترة محددة', en: 'Custom range' }],
] as const

/** What the log is searched by; "all" leaves a list open. */
export interface AuditFilter extends DateRange {
  actor: string
  table: string
  action: 'all' | AuditEntry['action']
  field: string
  period: (typeof AUDIT_PERIODS)[number][0]
}

export const EVERYTHING: AuditFilter = {
  actor: 'all',
  table: 'all',
  action: 'all',
  field: 'all',
  period: 'all',
  from: '',
  to: '',
}

/** The days of a period that ends today; "custom" takes those that were entered. */
export function auditPeriodRange(period: string, today: string, { from = '', to = '' }: Partial<DateRange> = {}) {
  const daysBefore = (days: number): DateRange => ({ from: addDays(-days, new Date(today)), to: today })
  switch (period) {
    case 'today':
      return daysBefore(0)
    case '7':
      return daysBefore(6)
    case '30':
      return daysBefore(29)
    case 'month':
      return { from: `${today.slice(0, 8)}01`, to: today }
    case 'custom':
      return { from, to }
    default:
      return { from: '', to: '' }
  }
}

/** What the server is asked for. */
export function auditQuestion(filter: AuditFilter, today: string): Procedures['audit_page']['Args'] {
  const chosen = (value: string) => (value === 'all' ? null : value)
  const { from, to } = auditPeriodRange(filter.period, today, filter)
  return {
    p_actor: chosen(filter.actor),
    p_table: chosen(filter.table),
    p_action: chosen(filter.action),
    p_field: chosen(filter.field),
    p_from: from || null,
    p_to: to || null,
  }
}
