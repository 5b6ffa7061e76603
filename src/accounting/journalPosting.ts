import { supabase } from '../foundation/backend/client'
import { untilMade } from '../foundation/backend/lostAnswers'
import { tenantContext } from '../foundation/backend/tenantContext'
import { failureReason, messageOf } from '../foundation/forms/saveMessages'
import { showToast } from '../foundation/kit/notices/toasts'
import { newJournalEntryId } from '../foundation/reference/journal'
import { todayISO } from '../foundation/text/dates'
import { fillTemplate } from '../foundation/text/fillTemplate'
import type { Translate } from '../foundation/text/language'

export interface JournalEntryDraft {
  id?: string
  date: string
  memo?: string
  source?: string
  source_id?: string
  lines: {
    account: string
    debit: number
    credit: number
    cost_center_id?: string
    /** Whose debt it is, on the accounts of customers and suppliers. */
    party_id?: string
    party_name?: string
  }[]
}

/** The text for a posting that the server refused. */
export function journalErrorText(error: { message?: string }, t: Translate): string {
  const message = error.message?.toLowerCase() ?? ''
  if (message.includes('unbalanced')) return t('jr_err_unbalanced')
  if (message.includes('duplicate key')) return t('jr_err_dup')
  // A closed period, a missing right or a lost connection is told as everywhere.
  const reason = failureReason(error)
  return reason === messageOf(error) ? t('jr_err_generic') : reason
}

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
    const accounts = draft.lines.map(({ account }) => account).join(' · ')
    const reason = error.message.includes('unknown_account')
      ? fillTemplate(t('jr_err_account'), { accounts })
      : journalErrorText(error, t)
    // What was typed here is no consequence of something else that was saved.
    showToast(draft.source_id ? `${t('jr_err_post')}: ${reason}` : reason)
  }
  return !error
}

/**
 * Posted entries are never changed: a second one takes the first back. It counts on the same day, as if nothing had been
 * posted, or from today on, where the first was right until then.
 */
export async function reverseJournalEntry(
  entry: { id: string; memo?: string | null },
  t: Translate,
  wasRight = false,
): Promise<boolean> {
  // Its kind says that it takes this one back, in the language of whoever reads it.
  const sent = { p_id: entry.id, p_date: todayISO(), p_memo: entry.memo || entry.id, p_was_right: wasRight }
  const reverse = (p_new_id: string) => supabase.rpc('reverse_journal_entry', { ...sent, p_new_id })
  const { error } = await untilMade(entry.id, reverse, newJournalEntryId)
  if (error) {
    showToast(journalErrorText(error, t))
    return false
  }
  showToast(t('jr_reversed_ok'), 'success')
  return true
}
