import { supabase } from '../../foundation/backend/client'
import type { HoldingLink } from '../../foundation/backend/schema'
import { isOutage, noteAnswer } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/notices/toasts'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { cardCls } from '../../foundation/kit/theme'
import { DecisionForm } from '../../foundation/records/DecisionForm'
import { StatusBadge } from '../../foundation/records/statuses'
import { useLanguage } from '../../foundation/text/language'
import { linkFailure } from '../../stakeholders/links/callLinkRpc'
import { linkText } from '../../stakeholders/links/texts'
import { RequestQueue } from '../requests/RequestQueue'
import { useRequests } from '../requests/useRequests'
import { useConsoleText } from '../texts'
import { LinkVerification } from './LinkVerification'
import { HOLDING_STATUSES, holdingText } from './texts'

const WAITING = ['requested']
const SHORTEST_REASON = 3

/** Requests of holdings for a link to a subsidiary: the operator finds out who is asking, and whom the request concerns. */
export function HoldingLinkRequestsQueue() {
  const { lang } = useLanguage()
  const text = useConsoleText()
  const source = useRequests('stk_links', WAITING)
  return (
    <div className="grid grid-cols-1 gap-3">
      <PageHeading title={text('nav_stklinks')} />
      <RequestQueue
        testId="stklinks"
        source={source}
        missing={holdingText(lang, 'missing')}
        missingTestId="stklinks-sql-needed"
        empty={holdingText(lang, 'none')}
      >
        {link => <LinkCard link={link} onDone={source.reload} />}
      </RequestQueue>
    </div>
  )
}

interface LinkCardProps {
  link: HoldingLink
  onDone: () => Promise<void>
}

function LinkCard({ link, onDone }: LinkCardProps) {
  const { lang } = useLanguage()
  const { id, status, mode, scope, note } = link

  async function call(
    request: PromiseLike<{ error: { message: string } | null }>,
    done: 'fwd' | 'rej' | 'sus' | 'rev',
  ) {
    const { error } = await request
    if (error) showToast(linkFailure(error, lang))
    else showToast(holdingText(lang, `${done}_done`), 'success')
    noteAnswer(error)
    if (!isOutage(error)) await onDone()
    return !error
  }

  return (
    <article data-testid={`stklink-${id}`} className={`${cardCls} grid gap-2 p-4 text-sm leading-6`}>
      <header className="flex flex-wrap items-center justify-between gap-x-3">
        <h2 className="min-w-0 break-words font-semibold text-slate-900">
          <bdi>{link.holding_name}</bdi> <span className="rtl:hidden">→</span>
          <span className="ltr:hidden">←</span> <bdi>{link.sub_name}</bdi>
        </h2>
        <StatusBadge of={HOLDING_STATUSES} status={status} />
      </header>
      <p dir="ltr" className="text-slate-600 rtl:text-right">
        <span className="inline-block">
          {link.holding_cr} / {link.holding_vat || '—'}
        </span>{' '}
        →{' '}
        <span className="inline-block">
          {link.sub_cr} / {link.sub_vat || '—'}
        </span>
      </p>
      <p className="break-words text-slate-700">
        {linkText(lang, mode)} · {linkText(lang, scope)}
        {note && (
          <>
            {' — '}
            <bdi>{note}</bdi>
          </>
        )}
      </p>
      {status === 'requested' && <LinkVerification link={link} call={call} />}
      {(status === 'active' || status === 'suspended') && (
        <DecisionForm
          key={status}
          id="stklink"
          of={id}
          minor
          reasonLabel={holdingText(lang, 'reason')}
          shortest={SHORTEST_REASON}
          decisions={
            status === 'active'
              ? [
                  { key: 'sus', label: holdingText(lang, 'sus') },
                  { key: 'rev', label: holdingText(lang, 'rev'), danger: true },
                ]
              : [{ key: 'rev', label: holdingText(lang, 'rev') }]
          }
          onDecide={(p_reason, step: 'sus' | 'rev') =>
            call(
              step === 'sus'
                ? supabase.rpc('stk_link_suspend', { p_link: id, p_reason })
                : supabase.rpc('stk_link_revoke', { p_link: id, p_reason, p_seen: status }),
              step,
            )
          }
        />
      )}
    </article>
  )
}
