import { supabase } from '../foundation/backend/client'
import { sharedTables } from '../foundation/backend/sharedTables'
import { tenantContext } from '../foundation/backend/tenantContext'
import { showToast } from '../foundation/kit/toasts'
import { newJournalEntryId } from '../foundation/reference/journal'
import { todayISO } from '../foundation/text/dates'
import type { Translate } from '../foundation/text/language'

export interface JournalEntryDraft {
  id?: string
  date: string
  memo?: string
  source?: string
  source_id?: string
  lines: { account: string; debit: number; credit: number; cost_center_id?: string }[]
}

/** The text for a posting that the server refused. */
export function journalErrorText(error: { message?: string }, t: Translate): string {
  const message = error.message?.toLowerCase() ?? ''
  if (message.includes('unbalanced')) return t('jr_err_unbalanced')
  return t(message.includes('duplicate key') ? 'jr_err_dup' : 'jr_err_generic')
}

const refreshJournal = () =>
  Promise.all([sharedTables.journal_entries.actions.refresh(), sharedTables.journal_lines.actions.refresh()])

export async function postJournalEntry(draft: JournalEntryDraft, t: Translate): Promise<boolean> {
  if (tenantContext.get().p5a !== true) return false
  const { error } = await supabase.rpc('post_journal_entry', {
    p_id: draft.id ?? newJournalEntryId(),
    p_date: draft.date,
    p_memo: draft.memo ?? '',
    p_source: draft.source ?? 'manual',
    p_source_id: draft.source_id ?? null,
    p_lines: draft.lines,
  })
  if (error) {
    showToast(`${t('jr_err_post')}: ${journalErrorText(error, t)}`)
    return false
  }
  await refreshJournal()
  return true
}

/** Posted entries are never changed: a second one takes the first back. */
export async function reverseJournalEntry(entry: { id: string; memo?: string | null }, t: Translate): Promise<boolean> {
  const { error } = await supabase.rpc('reverse_journal_entry', {
    p_id: entry.id,
    p_new_id: newJournalEntryId(),
    p_date: todayISO(),
    p_memo: `${t('jr_reverse_memo')}: ${entry.memo || entry.id}`,
  })
  if (error) {
    showToast(journalErrorText(error, t))
    return false
  }
  await refreshJournal()
  showToast(t('jr_reversed_ok'), 'success')
  return true
}
