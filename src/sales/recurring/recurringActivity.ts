/*
 * Merges template changes and cycle outcomes into one log and words the details of each entry.
 * Both sources are mapped to the same entry shape in a fresh array, so sorting it leaves the
 * inputs as they were. An entry's kind then decides which keys of its detail are read.
 */
import type { RecurringEvent, RecurringRun } from '../../foundation/backend/schema'
import { saveErrorText } from '../../foundation/forms/saveMessages'
import type { Lang } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { SAR, textOf } from '../../foundation/text/numbers'
import { newestFirst } from '../../foundation/text/order'
import { MODE_TEXT, type RECURRING_EVENT_KINDS } from './labels'
import { activityText } from './texts'

/** Something that happened to a template, or to one of its cycles. */
export interface ActivityEntry {
  /**
   * Prefixed by source, so event 7 ("e7") and run 7 ("r7") can't clash in the merged list.
   */
  id: string
  /**
   * When the row was recorded; the cycle's own date is in `detail.date`.
   */
  at: string
  template_id: string
  template: string
  kind: keyof typeof RECURRING_EVENT_KINDS
  /** Empty where the server did it. */
  by: string
  /**
   * Events bring their stored detail, or an empty object for null; runs bring date, invoice,
   * amount and note.
   */
  detail: Record<string, unknown>
}

/**
 * A generated run by 'auto' becomes "generated_auto"; other outcomes drop the source. `as const`
 * keeps the literal type that `kind` requires.
 */
const kindOf = ({ outcome, source }: RecurringRun) =>
  outcome === 'generated' ? (`${outcome}_${source}` as const) : outcome

/** The changes of templates and what became of their cycles as one log, newest first. */
export const recurringActivity = (events: readonly RecurringEvent[], runs: readonly RecurringRun[]): ActivityEntry[] =>
  [
    ...events.map(({ id, created_at, template_id, template_title, event, actor, detail }) => ({
      id: `e${id}`,
      at: created_at,
      template_id,
      template: template_title,
      kind: event,
      by: actor ?? '',
      detail: detail ?? {},
    })),
    ...runs.map(run => ({
      id: `r${run.id}`,
      at: run.created_at,
      template_id: run.template_id,
      template: run.template_title,
      kind: kindOf(run),
      by: run.created_by ?? '',
      detail: { date: run.run_date, invoice: run.invoice_number, amount: run.amount, note: run.note },
    })),
  ].sort((a, b) => newestFirst(a.at, b.at))

/** From what to what, in this order in either language. */
const change = (from: unknown, to: unknown): string =>
  ltr(`${apart(textOf(from) || '—')} → ${apart(textOf(to) || '—')}`)

/**
 * Invoice lines are only named as changed, not printed. The instanceof test comes first because
 * `in` throws on a primitive. A `frequency` going from monthly to weekly reads "frequency: monthly
 * → weekly".
 */
function editedText(lang: Lang, key: string, value: unknown): string {
  if (key === 'items') return activityText(lang, 'lines')
  const isChange = value instanceof Object && 'from' in value && 'to' in value
  return `${key}: ${isChange ? change(value.from, value.to) : textOf(value)}`
}

/** What there is to tell of an entry, on one line. */
export function activityDetailText({ kind, detail }: Pick<ActivityEntry, 'kind' | 'detail'>, lang: Lang): string {
  const { reason, until, from, to, date, invoice, amount, note } = detail
  const day = ltr(textOf(date))
  // Empty parts are dropped, so a missing note leaves no dangling separator.
  const list = (...parts: string[]) => parts.filter(Boolean).join(' · ')
  const worded = (text: unknown) => saveErrorText(textOf(text), lang)
  switch (kind) {
    case 'paused':
      return list(
        worded(reason),
        until ? `${activityText(lang, 'until')} ${ltr(textOf(until))}` : activityText(lang, 'no_resume'),
      )
    case 'stopped':
      return textOf(reason)
    // Anything but 'auto' counts as a reminder, so the lookup can't miss. The cast is needed
    // because `map` loses the length that spreading into two parameters requires.
    case 'mode':
      return change(
        ...([from, to].map(mode => MODE_TEXT[mode === 'auto' ? 'auto' : 'remind'][lang]) as [string, string]),
      )
    case 'edited':
      return Object.entries(detail)
        .map(([key, value]) => editedText(lang, key, value))
        .join(' | ')
    case 'generated_auto':
    case 'generated_manual':
      return list(ltr(textOf(invoice)), day, SAR(amount), worded(note))
    case 'skipped':
    case 'failed':
      return list(day, worded(note))
    // Kinds such as created or resumed have no detail to add.
    default:
      return ''
  }
}
