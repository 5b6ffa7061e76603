import { supabase } from '../../foundation/backend/client'
import type { Customer, Procedures, RecurringDigest, RecurringTemplate } from '../../foundation/backend/schema'
import { failureReason } from '../../foundation/kit/saveMessages'
import { showToast } from '../../foundation/kit/toasts'
import { todayISO } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { storedLang } from '../../foundation/text/language'
import { num, textOf } from '../../foundation/text/numbers'
import { pickLang } from '../../foundation/text/pickLang'
import { tellTracked } from '../posting'
import { MANAGED_ERROR_TEXT } from './labels'
import { afterRecurringChange, recurringTables } from './recurringTables'
import { type TemplateValues, validateManagedTemplate } from './templateChecks'
import { templateRecord } from './templateRecord'
import { recurringText } from './texts'

const { templates, digests } = recurringTables
type Template = Pick<RecurringTemplate, 'id'>
type Text = Parameters<typeof recurringText>[1]

const say = (text: Text, values: Parameters<typeof fillTemplate>[1] = {}) =>
  fillTemplate(recurringText(storedLang(), text), values)

/** Has the server bill what is due of a template. Null when it refused, which the user was told. */
export async function issueDue(
  template: Template,
  by: string,
): Promise<Procedures['recurring_issue_now']['Returns'] | null> {
  const { data, error } = await supabase.rpc('recurring_issue_now', { p_template_id: template.id, p_actor: by })
  if (!error) return data
  showToast(say('issue_failed', { message: failureReason(error) }))
  return null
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
      values: TemplateValues & { open_ended_ui?: unknown },
      customer: Customer | undefined,
      editing?: RecurringTemplate,
    ): Promise<boolean> {
      if (editing?.status === 'stopped') {
        showToast(say('template_stopped'))
        return false
      }
      const record = {
        ...templateRecord(values, customer),
        open_ended: values.open_ended_ui === 'yes',
        notify_days: textOf(values.notify_days) === '' ? 3 : num(values.notify_days),
      }
      const saved = editing
        ? await change(editing, record)
        : await templates.actions.insertRow({ ...record, created_by: by })
      if (saved) await afterRecurringChange()
      return Boolean(saved)
    },

    /** Has the server bill what is due of each, one after the other. */
    async issueNowManaged(due: readonly Template[]): Promise<void> {
      let issued = 0
      let failed = 0
      const problems = new Set<string>()
      for (const template of due) {
        const answer = await issueDue(template, by)
        issued += answer?.issued ?? 0
        failed += answer ? answer.failed : 1
        for (const problem of answer?.problems ?? []) problems.add(problem)
      }
      await afterRecurringChange()
      tellTracked([...problems])
      if (failed) showToast(say('issued_and_failed', { issued, failed }))
      else if (issued) showToast(say('issued', { issued }), 'success')
      else showToast(say('nothing_due'), 'info')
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
      let all = true
      for (const template of templates.state.get().rows.filter(({ status }) => status !== 'stopped')) {
        if (!(await review(template))) all = false
      }
      await afterRecurringChange()
      if (all) showToast(say('all_reviewed'), 'success')
    },

    markDigestSeen: (digest: RecurringDigest): Promise<boolean> =>
      digests.actions.updateRow(digest.id, { seen_at: new Date().toISOString() }),
  }
}

export type RecurringSteps = ReturnType<typeof recurringSteps>
