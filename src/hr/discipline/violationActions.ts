import { supabase } from '../../foundation/backend/client'
import type { ViolationRecord } from '../../foundation/backend/schema'
import { tableText } from '../../foundation/backend/texts'
import type { TableSource } from '../../foundation/backend/useTenantTable'
import { failureReason } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/toasts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, storedLang } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { disciplineText } from './texts'
import type { newViolationRecord } from './violationRecords'

export type NewViolationRecord = ReturnType<typeof newViolationRecord>
export type ViolationPatch = Partial<ViolationRecord>

/** Sends violations together; the server works out what each of them costs. */
async function send(violations: readonly object[]): Promise<ViolationRecord[]> {
  const { data, error } = await supabase.rpc('record_violations', { p_violations: violations })
  if (error) throw error
  return data
}

async function change(id: string, patch: ViolationPatch): Promise<ViolationRecord> {
  const { data, error } = await supabase.from('hr_violations').update(patch).eq('id', id).select().maybeSingle()
  if (error) throw error
  if (!data) throw new Error(tableText(storedLang(), 'gone'))
  return data
}

export type ViolationActions = ReturnType<typeof violationActions>

/** What can be done with violations, and what the user is told of it. */
export function violationActions(source: TableSource<'hr_violations'>, actor: string, lang: Lang) {
  const save = ({ id }: ViolationRecord, patch: ViolationPatch) => source.changeRow(() => change(id, patch))

  return {
    save,

    record: (violation: NewViolationRecord) =>
      source.insertRow(violation, async row => {
        const [saved] = await send([row])
        if (!saved) throw new Error(tableText(storedLang(), 'gone'))
        return saved
      }),

    async recordAll(violations: NewViolationRecord[]): Promise<boolean> {
      let sent: ViolationRecord[]
      try {
        sent = await send(violations)
      } catch (error) {
        showToast(failureReason(error))
        return false
      }
      source.takeRows(sent)
      showToast(fillTemplate(disciplineText(lang, 'sent'), { n: sent.length }), 'success')
      return true
    },

    /** Takes the same decision on each record. Whoever approves approves the amount that he saw. */
    async decide(records: readonly ViolationRecord[], patch: ViolationPatch): Promise<boolean> {
      const isApproval = patch.status === 'approved'
      const signed = isApproval || patch.status === 'rejected' ? { approved_by: actor || null } : {}
      const decided = await Promise.all(
        records.map(record => save(record, { ...(isApproval && { amount: record.amount }), ...patch, ...signed })),
      )
      const done = decided.filter(record => record !== null)
      if (done.length > 0) {
        const told = !isApproval ? 'done' : done.some(({ amount }) => num(amount) > 0) ? 'told_approved' : 'told_warned'
        showToast(disciplineText(lang, told), 'success')
      }
      return done.length === records.length
    },

    remove: ({ id }: ViolationRecord) => source.deleteRow(id),
  }
}
