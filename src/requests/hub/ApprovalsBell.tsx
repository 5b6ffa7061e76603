/*
 * Gathers in one bell menu what waits for a decision today: customers' returns and departmental
 * requests. Both come from `useHubToday`, and their sum is the number on the bell. A request is
 * decided inside the menu by `RequestDecision`, whereas pressing a return closes the menu and
 * opens the dialog that the caller passed in.
 */
import { Stamp } from 'lucide-react'
import { type ComponentType, useState } from 'react'
import { tabName } from '../../foundation/access/tabs'
import { Unanswered } from '../../foundation/collaboration/cards'
import { useHubToday } from '../../foundation/collaboration/useHubToday'
import { AboutRecord, RecordName } from '../../foundation/kit/presses/recordAround'
import { BellMenu } from '../../foundation/kit/screens/BellMenu'
import { typeLabel } from '../../foundation/reference/requestTypes'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { SAR } from '../../foundation/text/numbers'
import { shownName } from '../../foundation/text/storedNames'
import { useWorkspace } from '../../foundation/workspace'
import { RequestAbout } from './RequestAbout'
import { RequestDecision } from './RequestDecision'

/**
 * The id and number are those of the return that was pressed. `onClose` has to be called by the
 * dialog, since that is what takes it off the page.
 */
export interface ReturnDialogProps {
  id: string
  number: string | null
  onClose: () => void
}

interface ApprovalsBellProps {
  /** Hides it while nothing waits. */
  quiet: boolean
  /** Where somebody decides on a customer's return. */
  ReturnDialog: ComponentType<ReturnDialogProps>
}

/** The departmental requests and the returns that wait for the decision of whoever works now. */
export function ApprovalsBell({ quiet, ReturnDialog }: ApprovalsBellProps) {
  const { t, lang } = useLanguage()
  const { isAdmin } = useWorkspace()
  // The return whose dialog is open, or undefined while there is none. `onClose` is left out of
  // the type because it is added when the dialog is drawn.
  const [shownReturn, setShownReturn] = useState<Omit<ReturnDialogProps, 'onClose'>>()
  const { today, failed, retry } = useHubToday()
  // Requests that are merely followed are in the list too; a filled `awaits` marks those on which
  // this person has to decide. Of five requests with two such marks, two are shown.
  const waiting = today?.requests.filter(({ awaits }) => awaits) ?? []
  const returns = today?.returns ?? []
  // It is 0 as well before `today` has arrived, so the menu tests `today` first: otherwise it
  // would say that nothing waits when nobody knows yet.
  const count = waiting.length + returns.length
  const title = t(isAdmin ? 'final_approvals' : 'dept_approvals')
  // Kept as a value because it is drawn under a condition below. Returns stand above the requests.
  const bell = (
    <BellMenu id="approvals" icon={Stamp} label={title} count={count}>
      {close => (
        <>
          <h2 className="sticky top-0 bg-white px-2 pt-3 pb-2 font-semibold text-slate-900">{title}</h2>
          {today ? (
            count === 0 && <p className="py-4 text-center text-slate-600">{t('no_pending_requests')}</p>
          ) : (
            <Unanswered failed={failed} onRetry={retry} />
          )}
          {/* The customer may stand at the till. */}
          {returns.map(({ id, number, customer_name, total }) => (
            <button
              key={id}
              type="button"
              data-testid={`bell-return-${id}`}
              onClick={() => {
                // The menu goes first, so that it doesn't stay open behind the dialog.
                close()
                setShownReturn({ id, number })
              }}
              className="block w-full cursor-pointer rounded-lg px-2 py-2 text-start text-slate-900 leading-6 hover:bg-slate-100"
            >
              <span className="font-medium">{tabName('sales', 'sreturns', lang)}</span> · <bdi>{number}</bdi>
              <span className="block text-slate-600">
                <bdi>{shownName(customer_name, lang)}</bdi> · <bdi>{SAR(total)}</bdi>
              </span>
            </button>
          ))}
          <ul className="divide-y divide-slate-100">
            {waiting.map(request => (
              <AboutRecord key={request.id}>
                <li data-testid={`approval-${request.id}`} className="px-2 py-3 leading-6">
                  <p className="font-medium text-slate-900">
                    <RecordName>
                      {typeLabel(t, request.type)} · <bdi>{shownPerson(request.requested_by_name, lang)}</bdi>
                    </RecordName>
                  </p>
                  <RequestAbout request={request} />
                  {request.dept_remarks && (
                    <p className="text-slate-600 italic">
                      {t('dept_remarks')}: {request.dept_remarks}
                    </p>
                  )}
                  <RequestDecision request={request} place="bell-" />
                </li>
              </AboutRecord>
            ))}
          </ul>
        </>
      )}
    </BellMenu>
  )
  // The dialog stands beside the bell and not inside it. Closing the menu, or a count that falls
  // to 0 and hides a quiet bell, thus leaves an open dialog in place.
  return (
    <>
      {(!quiet || count > 0) && bell}
      {shownReturn && <ReturnDialog {...shownReturn} onClose={() => setShownReturn(undefined)} />}
    </>
  )
}
