/*
 * Shows the operator the requests to open a locked section and stores his decision on each.
 * `useRequests` supplies the rows and a `reload`; `RequestQueue` draws a card for a request, and
 * the card writes the new status straight to the `unlock_requests` table. After a decision the
 * card calls that same `reload`, so the list is read anew instead of being patched here. The
 * stored status alone settles which decisions a card offers next.
 */
import { supabase } from '../../foundation/backend/client'
import type { UnlockRequest } from '../../foundation/backend/schema'
import { isOutage, tellFailure } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/notices/toasts'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { cardCls } from '../../foundation/kit/theme'
import { DecisionForm } from '../../foundation/records/DecisionForm'
import { StatusBadge } from '../../foundation/records/statuses'
import { LOCKED_FEATURES } from '../../foundation/reference/lockedFinance'
import { riyadhDate } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { wholeCodes } from '../../foundation/text/wholeCodes'
import { RequestQueue } from '../requests/RequestQueue'
import { queueText } from '../requests/texts'
import { useRequests } from '../requests/useRequests'
import { useConsoleText } from '../texts'
import { UNLOCK_STATUSES, unlockText } from './texts'

/**
 * Kept outside the component so that `useRequests` is handed the same array at each render.
 */
const WAITING = ['pending']
/**
 * From the button pressed to the status stored: `approve` writes 'approved'. `as const` keeps the
 * values literal, since each also serves as a key of `unlockText` for the message after saving.
 */
const LEADS_TO = { approve: 'approved', reject: 'rejected', revoke: 'revoked' } as const

/** Formal requests of companies to open a locked section of their finances. */
export function UnlockRequestsQueue() {
  const { lang } = useLanguage()
  const text = useConsoleText()
  const source = useRequests('unlock_requests', WAITING)
  return (
    <div className="grid grid-cols-1 gap-3">
      <PageHeading title={text('nav_unlocks')} />
      <RequestQueue
        testId="unlock-queue"
        source={source}
        missing={unlockText(lang, 'missing')}
        missingTestId="unlock-sql-needed"
        empty={unlockText(lang, 'none')}
      >
        {request => <UnlockCard request={request} onDecided={source.reload} />}
      </RequestQueue>
    </div>
  )
}

interface UnlockCardProps {
  request: UnlockRequest
  onDecided: () => Promise<void>
}

function UnlockCard({ request, onDecided }: UnlockCardProps) {
  const { lang } = useLanguage()
  const { id, feature, status, company_name, requester_email, requester_name, requester_title } = request

  // Resolves to true when the row was written, and to false when the note was missing or the write
  // failed.
  async function decide(decision_note: string, decision: keyof typeof LEADS_TO) {
    // Approving and revoking go through with an empty note. A rejection without one ends here,
    // before anything is sent.
    if (decision === 'reject' && !decision_note) {
      showToast(queueText(lang, 'rejection_needs_reason'))
      return false
    }
    // From here on `status` is the new one and hides the request's own, which the card still
    // shows.
    const status = LEADS_TO[decision]
    const { error } = await supabase.from('unlock_requests').update({ status, decision_note }).eq('id', id)
    if (error) tellFailure(error)
    else showToast(unlockText(lang, status), 'success')
    // An error that `isOutage` recognises skips the reload. After other errors the list is still
    // read again, as the request may have changed on the server.
    if (!isOutage(error)) await onDecided()
    return !error
  }

  // Shared by both forms below. They never appear together, because a request can't be pending and
  // approved at once.
  const form = {
    id: 'unlock',
    of: id,
    minor: true,
    onDecide: decide,
    reasonLabel: unlockText(lang, 'note'),
    reasonTestId: `unlock-note-${id}`,
  }
  // A pending request offers approval and rejection, an approved one only withdrawal, and a
  // rejected or revoked one no form at all. A feature without an entry in `LOCKED_FEATURES` is
  // shown by its raw key.
  return (
    <article data-testid={`unlock-row-${id}`} className={`${cardCls} grid gap-2 p-4 text-sm leading-6`}>
      <header className="flex flex-wrap items-center justify-between gap-x-3">
        <h2 className="font-semibold text-slate-900">{LOCKED_FEATURES[feature]?.title[lang] ?? feature}</h2>
        <StatusBadge of={UNLOCK_STATUSES} status={status} />
      </header>
      <p className="break-words text-slate-700">
        <bdi>{company_name || '—'}</bdi> · <bdi>{requester_email}</bdi>
        <br />
        <bdi>{requester_name}</bdi> — <bdi>{requester_title}</bdi> — <bdi dir="ltr">{request.requester_id_number}</bdi>{' '}
        · {wholeCodes(riyadhDate(request.created_at))}
      </p>
      <details>
        <summary className="cursor-pointer text-brand">{unlockText(lang, 'letter')}</summary>
        <p dir="auto" className="mt-2 whitespace-pre-line break-words rounded-lg bg-slate-50 p-3 text-slate-800">
          {request.letter_text}
        </p>
      </details>
      {request.decision_note && (
        <p className="break-words text-slate-800">
          {unlockText(lang, 'note')}: <bdi>{request.decision_note}</bdi>
        </p>
      )}
      {status === 'pending' && (
        <DecisionForm
          {...form}
          placeholder={unlockText(lang, 'note_hint')}
          decisions={[
            { key: 'approve', label: unlockText(lang, 'approve'), reason: 'welcome' },
            { key: 'reject', label: unlockText(lang, 'reject'), reason: 'welcome', danger: true },
          ]}
        />
      )}
      {status === 'approved' && (
        <DecisionForm {...form} decisions={[{ key: 'revoke', label: unlockText(lang, 'revoke'), reason: 'welcome' }]} />
      )}
    </article>
  )
}
