import { supabase } from '../../foundation/backend/client'
import { inPieces } from '../../foundation/backend/inPieces'
import { thenShow } from '../../foundation/backend/lostAnswers'
import type { ViolationRecord } from '../../foundation/backend/schema'
import { tableText } from '../../foundation/backend/texts'
import type { TableSource } from '../../foundation/backend/useTenantTable'
import { failureReason, isOutage } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/notices/toasts'
import { groupBy } from '../../foundation/perList'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, storedLang } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import { disciplineText } from './texts'
import type { newViolationRecord } from './violationRecords'

export type NewViolationRecord = ReturnType<typeof newViolationRecord>
export type ViolationPatch = Partial<ViolationRecord>

/** The server works out what it costs. */
async function send(violation: object): Promise<ViolationRecord> {
  const { data, error } = await supabase.rpc('record_violations', { p_violations: [violation] })
  if (error) throw error
  return data[0]
}

async function change(id: string, patch: ViolationPatch): Promise<ViolationRecord> {
  const { data, error } = await supabase.from('hr_violations').update(patch).eq('id', id).select().maybeSingle()
  if (error) throw error
  if (!data) throw new Error(tableText(storedLang(), 'gone'))
  return data
}

export type ViolationActions = ReturnType<typeof violationActions>

/**
 * What can be done with violations, and what the user is told of it. `source` holds those that wait for a decision;
 * `onChanged` has the other lists and figures read again.
 */
export function violationActions(
  source: TableSource<'hr_violations'>,
  { actor, lang, onChanged }: { actor: string; lang: Lang; onChanged: () => void },
) {
  const told = <Done>(step: Promise<Done>): Promise<Done> => thenShow(step, onChanged)
  const save = ({ id }: ViolationRecord, patch: ViolationPatch) => told(source.changeRow(() => change(id, patch)))

  async function decideOne(record: ViolationRecord, decision: ViolationPatch): Promise<ViolationRecord[]> {
    const amount = decision.status === 'approved' && { amount: record.amount }
    const decided = await save(record, { ...amount, ...decision })
    return decided ? [decided] : []
  }

  async function decideAll(seen: Pick<ViolationRecord, 'id' | 'amount'>[], p_decision: ViolationPatch) {
    const { answers, error } = await told(
      inPieces(seen, piece => supabase.rpc('decide_violations', { p_seen: piece, p_decision })),
    )
    const decided = answers.flat()
    source.takeRows(decided)
    if (decided.length < seen.length) {
      showToast(error ? failureReason(error) : disciplineText(lang, 'violation_decided'))
      if (!isOutage(error)) source.refresh()
    }
    return decided
  }

  return {
    save,

    record: (violation: NewViolationRecord) => told(source.insertRow(violation, send)),

    async recordAll(violations: NewViolationRecord[]): Promise<boolean> {
      // What is sent together is no repetition of itself, so everybody's own stays together.
      const named = violations.map(violation => ({ ...violation, id: uid() }))
      const byEmployee = groupBy(named, violation => violation.employee_id)
      const { answers, error } = await inPieces(
        [...byEmployee.values()],
        piece => supabase.rpc('record_violations', { p_violations: piece.flat() }),
        { size: 200 },
      )
      const sent = answers.flat()
      source.takeRows(sent)
      onChanged()
      if (error) {
        showToast(failureReason(error))
        return false
      }
      showToast(fillTemplate(disciplineText(lang, 'sent'), { n: sent.length }), 'success')
      return true
    },

    /** Takes one decision on all records. Whoever approves approves the amounts that he saw. */
    async decide(records: readonly ViolationRecord[], patch: ViolationPatch): Promise<boolean> {
      const isApproval = patch.status === 'approved'
      const decision = {
        ...patch,
        ...((isApproval || patch.status === 'rejected') && { approved_by: actor || null }),
      }
      const seen = records.map(({ id, amount }) => ({ id, amount }))
      const done = seen.length > 1 ? await decideAll(seen, decision) : await decideOne(records[0], decision)
      if (done.length === 0) return false
      const told = !isApproval ? 'done' : done.some(({ amount }) => num(amount) > 0) ? 'told_approved' : 'told_warned'
      showToast(disciplineText(lang, told), 'success')
      return true
    },

    remove: ({ id }: ViolationRecord) => told(source.deleteRow(id)),
  }
}
