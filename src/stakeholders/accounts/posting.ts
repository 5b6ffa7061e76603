import { type JournalEntryDraft, postJournalEntry } from '../../accounting/journalPosting'
import { supabase } from '../../foundation/backend/client'
import type { NewRow, StakeholderMovement } from '../../foundation/backend/schema'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/toasts'
import { storedLang, type Translate } from '../../foundation/text/language'
import type { PartnerRules } from '../settings'
import { partnerText } from '../texts'

type Booked = Pick<StakeholderMovement, 'id' | 'entry_date' | 'kind' | 'method' | 'amount' | 'note' | 'status'>

// Stored in one language for all readers; the journal shows them in theirs.
const MEMOS = { withdrawal: 'سحب أصحاب المصلحة', contribution: 'مساهمة أصحاب المصلحة' }

/** What a movement comes to in the company's books; null where no money moved. */
export function stakeholderJournalEntry(
  { id, entry_date, kind, method, amount, note, status }: Booked,
  { equity_account }: Pick<PartnerRules, 'equity_account'>,
): JournalEntryDraft | null {
  const sum = Math.round(amount * 100) / 100
  if (status !== 'posted' || (kind !== 'withdrawal' && kind !== 'contribution') || method === 'other' || sum <= 0) {
    return null
  }
  const cash = method === 'bank' ? '1010' : '1000'
  const [taken, given] = kind === 'withdrawal' ? [equity_account, cash] : [cash, equity_account]
  return {
    id: `je-stk-${id}`,
    date: entry_date.slice(0, 10),
    memo: [MEMOS[kind], note].filter(Boolean).join(' — '),
    ...{ source: 'stakeholder', source_id: id },
    lines: [
      { account: taken, debit: sum, credit: 0 },
      { account: given, debit: 0, credit: sum },
    ],
  }
}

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
    .order('entry_date')
  if (error) return tellFailure(error)
  const counts = { ok: 0, skip: 0, fail: 0 }
  for (const movement of data) counts[await postMovement(movement, rules, t)]++
  const say = (key: 'posted_n' | 'posting_failed_n', n: number) =>
    partnerText(storedLang(), key).replace('{n}', String(n))
  if (counts.ok > 0 || counts.fail === 0) showToast(say('posted_n', counts.ok), 'success')
  if (counts.fail > 0) showToast(say('posting_failed_n', counts.fail))
}

/** Records a movement; null when that failed, which the user is told. */
export async function insertMovement(movement: NewRow<'stk_ledger'>): Promise<StakeholderMovement | null> {
  const { data, error } = await supabase.from('stk_ledger').insert(movement).select().single()
  if (!error) return data
  // The answer to the first try was lost.
  if (error.code === '23505' && movement.id) {
    const stored = await supabase.from('stk_ledger').select().eq('id', movement.id).maybeSingle()
    if (stored.data) return stored.data
  }
  tellFailure(error)
  return null
}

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
