import { supabase } from '../../foundation/backend/client'
import type { Customer, RecurringDigest, RecurringTemplate } from '../../foundation/backend/schema'
import { failureReason, saveErrorText } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/notices/toasts'
import { todayISO } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { storedLang } from '../../foundation/text/language'
import { pickLang } from '../../foundation/text/pickLang'
import { tellTracked } from '../posting'
import { MANAGED_ERROR_TEXT } from './labels'
import { afterRecurringChange, recurringTables } from './recurringTables'
import { validateManagedTemplate } from './templateChecks'
import type { TemplateEntry } from './templateFields'
import { templateRecord } from './templateRecord'
import { recurringText } from './texts'

const { templates, digests } = recurringTables
type Template = Pick<RecurringTemplate, 'id'>
type Text = Parameters<typeof recurringText>[1]

const say = (text: Text, values: Parameters<typeof fillCounts>[1] = {}) =>
  fillCounts(recurringText(storedLang(), text), values)

const tellFailure = (message: string) => showToast(say('issue_failed', { message }))

/** Has the server bill what is due of each template, one after the other. A refusal holds up no other. */
async function issueDue(due: readonly Template[], by: string) {
  let issued = 0
  let failed = 0
  const reasons: string[] = []
  const problems = new Set<string>()
  for (const { id } of due) {
    const { data, error } = await supabase.rpc('recurring_issue_now', { p_template_id: id, p_actor: by })
    if (error) tellFailure(failureReason(error))
    issued += data?.issued ?? 0
    failed += data ? data.failed : 1
    if (data?.reason) reasons.push(data.reason)
    for (const problem of data?.problems ?? []) problems.add(problem)
  }
  await afterRecurringChange()
  tellTracked([...problems])
  return { issued, failed, reasons }
}

function tellIssued(issued: number): void {
  if (issued) showToast(say('issued', { issued }), 'success')
  else showToast(say('nothing_due'), 'info')
}

/** Bills what is due where templates aren't managed. Nothing else will tell of a failure. */
export async function issueDueRunsBasic(due: readonly Template[], by: string): Promise<void> {
  const { issued, failed, reasons } = await issueDue(due, by)
  for (const reason of reasons) tellFailure(saveErrorText(reason))
  if (issued || !failed) tellIssued(issued)
}

/** Saves a template where they aren't managed. False when it wasn't saved, which the user was told. */
export async function saveBasicTemplate(
  entry: TemplateEntry & Pick<RecurringTemplate, 'payment_method'>,
  customer: Customer | undefined,
  by: string,
  editing?: RecurringTemplate,
): Promise<boolean> {
  const record = templateRecord(entry, customer)
  if (editing) return templates.actions.updateRow(editing.id, record)
  return (await templates.actions.insertRow({ ...record, created_by: by })) !== null
}

export type TemplateActionKind = 'pause' | 'resume' | 'stop' | 'auto' | 'remind'

export interface TemplateAction {
  kind: TemplateActionKind
  row: RecurringTemplate
  reason: string
  /** The day on which a pause ends by itself; empty without one. */
  until: string
  /** What happens to the cycles that passed during a pause. */
  policy: 'skip' | 'catch'
}

function changesOf({ kind, reason, until, policy }: TemplateAction): Partial<RecurringTemplate> {
  switch (kind) {
    case 'pause':
      return { status: 'paused', pause_reason: reason, paused_until: until || null }
    case 'resume':
      return {
        status: 'active',
        paused_until: null,
        pause_reason: null,
        skip_before: policy === 'skip' ? todayISO() : null,
      }
    case 'stop':
      return { status: 'stopped', stop_reason: reason, stopped_at: new Date().toISOString() }
    default:
      return { mode: kind }
  }
}

/** What is done with managed templates, and by whom. The server logs each change. */
export function recurringSteps(by: string) {
  const change = (template: Template, changes: Partial<RecurringTemplate>) =>
    templates.actions.updateRow(template.id, { ...changes, last_changed_by: by })
  const review = (template: Template) =>
    change(template, { last_reviewed_at: new Date().toISOString(), reviewed_by: by })

  return {
    /** False when it wasn't saved, which the user was told. */
    async saveManagedTemplate(
      entry: TemplateEntry & { open_ended: boolean; notify_days: number | null },
      customer: Customer | undefined,
      editing?: RecurringTemplate,
    ): Promise<boolean> {
      if (editing?.status === 'stopped') {
        showToast(say('template_stopped'))
        return false
      }
      const record = { ...templateRecord(entry, customer), notify_days: entry.notify_days ?? 3 }
      const saved = editing
        ? await change(editing, record)
        : await templates.actions.insertRow({ ...record, created_by: by })
      if (saved) await afterRecurringChange()
      return Boolean(saved)
    },

    async issueNowManaged(due: readonly Template[]): Promise<void> {
      const { issued, failed } = await issueDue(due, by)
      if (failed) showToast(say('issued_and_failed', { issued, failed }))
      else tellIssued(issued)
    },

    /** False when nothing changed, which the user was told. */
    async applyTemplateAction(action: TemplateAction): Promise<boolean> {
      const { kind, row } = action
      const fault = kind === 'auto' && validateManagedTemplate({ ...row, mode: 'auto', payment_method: 'credit' })
      if (fault) {
        showToast(pickLang(MANAGED_ERROR_TEXT[fault], storedLang()))
        return false
      }
      if (!(await change(row, changesOf(action)))) return false
      await afterRecurringChange()
      showToast(say('done'), 'success')
      return true
    },

    async markTemplateReviewed(template: Template): Promise<void> {
      if (await review(template)) await afterRecurringChange()
    },

    async reviewAllTemplates(): Promise<void> {
      const live = templates.state.get().rows.filter(({ status }) => status !== 'stopped')
      const reviewed = await Promise.all(live.map(review))
      await afterRecurringChange()
      if (reviewed.every(Boolean)) showToast(say('all_reviewed'), 'success')
    },

    markDigestSeen: (digest: RecurringDigest): Promise<boolean> =>
      digests.actions.updateRow(digest.id, { seen_at: new Date().toISOString() }),
  }
}

export type RecurringSteps = ReturnType<typeof recurringSteps>
