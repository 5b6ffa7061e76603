import { Stamp } from 'lucide-react'
import { useHubToday } from '../../foundation/collaboration/useHubToday'
import { BellMenu } from '../../foundation/kit/BellMenu'
import { typeLabel } from '../../foundation/reference/requestTypes'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { useWorkspace } from '../../foundation/workspace'
import { RequestAbout } from './RequestAbout'
import { RequestDecision } from './RequestDecision'

/** The departmental requests that wait for the decision of whoever works now. `quiet` hides it while there is none. */
export function ApprovalsBell({ quiet }: { quiet: boolean }) {
  const { t, lang } = useLanguage()
  const { isAdmin } = useWorkspace()
  const { today } = useHubToday()
  const waiting = today?.requests.filter(({ awaits }) => awaits) ?? []
  if (quiet && waiting.length === 0) return null

  const title = t(isAdmin ? 'final_approvals' : 'dept_approvals')
  return (
    <BellMenu id="approvals" icon={Stamp} label={title} count={waiting.length}>
      {() => (
        <>
          <h2 className="sticky top-0 bg-white px-2 pt-3 pb-2 font-semibold text-slate-900">{title}</h2>
          {waiting.length === 0 && <p className="py-4 text-center text-slate-600">{t('no_pending_requests')}</p>}
          <ul className="divide-y divide-slate-100">
            {waiting.map(request => (
              <li key={request.id} data-testid={`approval-${request.id}`} className="px-2 py-3 leading-6">
                <p className="font-medium text-slate-900">
                  {typeLabel(t, request.type)} · <bdi>{shownPerson(request.requested_by_name, lang)}</bdi>
                </p>
                <RequestAbout request={request} />
                {request.dept_remarks && (
                  <p className="text-slate-600 italic">
                    {t('dept_remarks')}: {request.dept_remarks}
                  </p>
                )}
                <RequestDecision request={request} place="bell-" />
              </li>
            ))}
          </ul>
        </>
      )}
    </BellMenu>
  )
}
