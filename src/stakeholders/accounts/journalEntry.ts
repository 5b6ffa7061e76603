import type { JournalEntryDraft } from '../../accounting/journalPosting'
import type { StakeholderMovement } from '../../foundation/backend/schema'
import { roundCents } from '../../foundation/text/numbers'
import type { PartnerRules } from '../settings'

export type Booked = Pick<StakeholderMovement, 'id' | 'entry_date' | 'kind' | 'method' | 'amount' | 'note' | 'status'>

// Stored in one language for all readers; the journal shows them in theirs.
const MEMOS = { withdrawal: 'سحب أصحاب المصلحة', contribution: 'مساهمة أصحاب المصلحة' }

/** What a movement comes to in the company's books; null where no money moved. */
export function stakeholderJournalEntry(
  { id, entry_date, kind, method, amount, note, status }: Booked,
  { equity_account }: Pick<PartnerRules, 'equity_account'>,
): JournalEntryDraft | null {
  const sum = roundCents(amount)
  if (status !== 'posted' || (kind !== 'withdrawal' && kind !== 'contribution') || method === 'other' || sum <= 0) {
    return null
  }
  const cash = method === 'bank' ? '1010' : '1000'
  const [taken, given] = kind === 'withdrawal' ? [equity_account, cash] : [cash, equity_account]
  return {
    id: `je-stk-${id}`,
    date: entry_date.slice(0, 10),
    memo: [MEMOS[kind], note].filter(Boolean).join(' — '),
    source: 'stakeholder',
    source_id: id,
    lines: [
      { account: taken, debit: sum, credit: 0 },
      { account: given, debit: 0, credit: sum },
    ],
  }
}
