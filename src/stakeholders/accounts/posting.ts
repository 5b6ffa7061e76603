import { postJournalEntry } from '../../accounting/journalPosting'
import { supabase } from '../../foundation/backend/client'
import type { StakeholderMovement } from '../../foundation/backend/schema'
import { createTableSource } from '../../foundation/backend/tableSource'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/notices/toasts'
import { fillCounts } from '../../foundation/text/fillCounts'
import { storedLang, type Translate } from '../../foundation/text/language'
import type { PartnerRules } from '../settings'
import { partnerText } from '../texts'
import { type Booked, stakeholderJournalEntry } from './journalEntry'

/** Books a movement. The server notes its entry with it, so that no movement has two. */
export async function postMovement(
  movement: Booked,
  rules: PartnerRules,
  t: Translate,
): Promise<'skip' | 'ok' | 'fail'> {
  const entry = stakeholderJournalEntry(movement, rules)
  if (!entry || tenantContext.get().p5a !== true) return 'skip'
  if (await postJournalEntry(entry, t)) return 'ok'
  showToast(partnerText(storedLang(), 'posting_failed'))
  return 'fail'
}

/** Posts what the books lack, one movement after the other. */
export async function postMissing(rules: PartnerRules, t: Translate): Promise<void> {
  const { data, error } = await supabase
    .from('stk_ledger')
    .select()
    .eq('status', 'posted')
    .is('journal_id', null)
    .in('kind', ['contribution', 'withdrawal'])
    .in('method', ['cash', 'bank'])
    .is('takes_back', null)
    .is('taken_back_by', null)
    .order('entry_date')
  if (error) return tellFailure(error)
  const counts = { ok: 0, skip: 0, fail: 0 }
  for (const movement of data) counts[await postMovement(movement, rules, t)]++
  const say = (key: 'posted_n' | 'posting_failed_n', n: number) => fillCounts(partnerText(storedLang(), key), { n })
  if (counts.ok > 0 || counts.fail === 0) showToast(say('posted_n', counts.ok), 'success')
  if (counts.fail > 0) showToast(say('posting_failed_n', counts.fail))
}

/** Records a movement; null when that failed, which the user is told. */
export const { insertRow: insertMovement } = createTableSource('stk_ledger').actions

/** Approves or rejects what waits. The server knows who recorded it, and who decides. */
export async function decideMovement(id: string, approve: boolean, actor: string): Promise<StakeholderMovement | null> {
  const { data, error } = await supabase
    .from('stk_ledger')
    .update({ status: approve ? 'posted' : 'rejected', approved_by: actor, approved_at: new Date().toISOString() })
    .eq('id', id)
    .select()
    .single()
  if (error) tellFailure(error)
  return data
}

export async function takeBackMovement(id: string): Promise<boolean> {
  const { error } = await supabase.rpc('stk_take_back_movement', { p_id: id })
  if (error) tellFailure(error)
  else showToast(partnerText(storedLang(), 'taken_back'), 'success')
  return !error
}
