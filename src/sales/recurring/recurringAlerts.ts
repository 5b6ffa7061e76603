import type { Procedures, RecurringDigest, RecurringRun, RecurringTemplate } from '../../foundation/backend/schema'
import { daysBetween } from '../../foundation/charts/series'
import { saveErrorText } from '../../foundation/forms/saveMessages'
import { riyadhDate } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { apart, ltr } from '../../foundation/text/ltr'
import { isTemplateActive, managedNextRun, shiftIsoDate } from './schedule'
import { isAutoIssuing, isOpenEnded, needsReview } from './templateChecks'
import { alertText } from './texts'

export interface RecurringAlert {
  /** Not unique: a template can fail several times. */
  id: string
  level: 'danger' | 'warn' | 'info'
  kind: (typeof KINDS)[Said][1]
  /** What it is about: a template, for some kinds a run or a report. */
  template_id: string | null
  ar: string
  en: string
}

type Said = keyof typeof KINDS
const KINDS = {
  failed: ['danger', 'failed'],
  cron: ['danger', 'cron'],
  due_auto: ['info', 'due'],
  due: ['warn', 'due'],
  soon_auto: ['warn', 'soon'],
  soon: ['warn', 'soon'],
  open: ['warn', 'open'],
  review: ['warn', 'review'],
  resume: ['info', 'resume'],
  paused: ['info', 'paused'],
  issued: ['info', 'issued'],
  digest: ['info', 'digest'],
} as const
const LEVELS: RecurringAlert['level'][] = ['danger', 'warn', 'info']

interface Told {
  title?: string
  customer?: string
  /** A day, a month or the number of a document. */
  date?: string | null
  number?: string | null
  days?: number
  /** Why, in the words of a user or with a code of the server. */
  note?: string | null
}

function newAlert(said: Said, about: string | null, told: Told = {}): RecurringAlert {
  const [level, kind] = KINDS[said]
  const names = { title: apart(told.title ?? ''), customer: apart(told.customer ?? ''), n: told.days }
  const note = (lang: 'ar' | 'en') => saveErrorText(told.note ?? '', lang)
  const reason = (lang: 'ar' | 'en') => (told.note ? ` (${apart(note(lang))})` : '')
  const { date, number } = told
  return {
    id: `${kind}:${about ?? 'x'}`,
    level,
    kind,
    template_id: about,
    ar: fillCounts(alertText('ar', said), {
      ...names,
      date: ltr(date ?? ''),
      number: ltr(number ?? ''),
      note: note('ar'),
      reason: reason('ar'),
    }),
    en: fillCounts(alertText('en', said), { ...names, date, number, note: note('en'), reason: reason('en') }),
  }
}

/** What the server billed by itself is told for a week. */
export const toldSince = (today: string): string => shiftIsoDate(today, -7) ?? today

/** Whether a cycle that failed is still to be billed: nothing went past it since, and nobody ended its template. */
function stillFails({ run_date }: RecurringRun, template: RecurringTemplate | undefined): boolean {
  if (!template) return true
  const next = managedNextRun(template)
  return template.status !== 'stopped' && next !== null && next <= run_date
}

function templateAlerts(template: RecurringTemplate, today: string, hasFailed: boolean): RecurringAlert[] {
  const { id, title, customer_name: customer, paused_until, pause_reason } = template
  const alerts: RecurringAlert[] = []
  const tell = (said: Said, told: Told = {}) => alerts.push(newAlert(said, id, { title, ...told }))

  if (isTemplateActive(template)) {
    const date = managedNextRun(template)
    const days = date ? daysBetween(today, date) : Number.POSITIVE_INFINITY
    const isAuto = isAutoIssuing(template)
    if (days <= 0) tell(isAuto ? 'due_auto' : 'due')
    else if (days <= (template.notify_days ?? 3)) tell(isAuto ? 'soon_auto' : 'soon', { customer, days, date })
    if (isOpenEnded(template)) tell('open')
  }
  if (needsReview(template, today)) tell('review')
  if (template.status === 'paused') {
    if (!paused_until) {
      if (!hasFailed && riyadhDate(template.created_at) < today) tell('paused', { note: pause_reason })
    } else if (paused_until >= today && daysBetween(today, paused_until) <= 7) tell('resume', { date: paused_until })
  }
  return alerts
}

interface Watched {
  templates: readonly RecurringTemplate[]
  runs: readonly RecurringRun[]
  digests: readonly RecurringDigest[]
  today: string
  /** Null while it isn't known. */
  cron: Procedures['recurring_cron_status']['Returns'] | null
}

/** What somebody should know of the recurring invoices, the worst first. */
export function recurringAlerts({ templates, runs, digests, today, cron }: Watched): RecurringAlert[] {
  const byId = new Map(templates.map(template => [template.id, template]))
  const failed = runs.filter(run => run.outcome === 'failed' && stillFails(run, byId.get(run.template_id)))
  const withFailure = new Set(failed.map(({ template_id }) => template_id))
  const issued = runs.filter(
    ({ outcome, source, run_date }) => outcome === 'generated' && source === 'auto' && run_date >= toldSince(today),
  )

  const alerts = [
    ...failed.map(({ template_id, template_title: title, run_date: date, note }) =>
      newAlert('failed', byId.has(template_id) ? template_id : null, { title, date, note }),
    ),
    ...(cron && !cron.installed && templates.some(isAutoIssuing) ? [newAlert('cron', null)] : []),
    ...templates
      .filter(({ status }) => status !== 'stopped')
      .flatMap(template => templateAlerts(template, today, withFailure.has(template.id))),
    ...issued.map(({ id, template_title: title, run_date: date, invoice_number: number }) =>
      newAlert('issued', id, { title, date, number }),
    ),
    ...digests.filter(({ seen_at }) => !seen_at).map(({ id, month }) => newAlert('digest', id, { date: month })),
  ]
  return alerts.sort((a, b) => LEVELS.indexOf(a.level) - LEVELS.indexOf(b.level))
}
