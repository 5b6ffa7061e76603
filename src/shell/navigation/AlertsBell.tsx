import { Bell, Timer } from 'lucide-react'
import { Fragment, useState } from 'react'
import { rightsOf } from '../../foundation/access/permissions'
import { leadsSomewhere } from '../../foundation/access/tabs'
import type { ViewKey } from '../../foundation/access/views'
import type { RequestType, Vacancy } from '../../foundation/backend/schema'
import { Unanswered } from '../../foundation/collaboration/cards'
import type { FollowedRequest } from '../../foundation/collaboration/jsonColumns'
import { BellMenu } from '../../foundation/kit/screens/BellMenu'
import type { ScreenHint } from '../../foundation/kit/screens/navHints'
import { typeLabel } from '../../foundation/reference/requestTypes'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { pickLang } from '../../foundation/text/pickLang'
import { useWorkspace } from '../../foundation/workspace'
import type { ListedRequest, RequestsInbox } from '../../requests/answers'
import { requestName } from '../../requests/requestName'
import type { RequestViewer } from '../../requests/workflow'
import { RecurringAlertsProbe } from '../../sales/recurring/RecurringAlertsProbe'
import type { RecurringAlert } from '../../sales/recurring/recurringAlerts'
import { requestsMenuText } from './texts'

const SHOWN = 5
const NOTHING = { approvals: 0, fulfil: 0, mine: 0, late: 0 }

interface AlertsBellProps {
  /** Null until the first answer. */
  inbox: RequestsInbox | null
  /** The departmental requests that wait for whoever works now; null until the first answer. */
  departmental: FollowedRequest[] | null
  /** One of these can't be had. */
  failed: boolean
  onRetry: () => void
  types: RequestType[]
  viewer: RequestViewer
  hiringRows: Vacancy[]
  onGo: (view: ViewKey, hint: ScreenHint) => void
}

interface AlertItem {
  id: string
  parts?: string[]
  late?: boolean
  /** In place of the parts, in the language of the page. */
  sentence?: string
  danger?: boolean
}

/** What the signed-in person should act on, and the way there. */
export function AlertsBell(props: AlertsBellProps) {
  const { inbox, departmental, failed, onRetry, types, viewer, hiringRows, onGo } = props
  const { t, lang } = useLanguage()
  const workspace = useWorkspace()
  const rights = rightsOf(workspace)
  const [recurring, setRecurring] = useState<RecurringAlert[]>([])

  const seesHiring = viewer.isAdmin || viewer.approvalDepts.includes('hr')
  const hiring = seesHiring ? hiringRows.filter(({ status }) => status === 'pending_hr') : []
  const billing = recurring.filter(({ level, kind }) => level !== 'info' || kind === 'digest')
  const counts = {
    ...NOTHING,
    ...inbox?.counts,
    departments: departmental?.length ?? 0,
    hiring: hiring.length,
    recurring: billing.length,
  }
  // What the person waits for calls for no action.
  const count = counts.late + counts.approvals + counts.departments + counts.fulfil + counts.hiring + counts.recurring

  const ofOthers = (request: ListedRequest): AlertItem => ({
    id: request.id,
    parts: [requestName(lang, types, request), request.title, shownPerson(request.requester_name, lang)],
  })
  const timed = (request: ListedRequest): AlertItem => ({ ...ofOthers(request), late: request.hours_late !== null })

  const counters = [
    { key: 'approvals', look: 'text-rose-700', shown: true },
    { key: 'departments', look: 'text-rose-700', shown: !!departmental?.length },
    { key: 'fulfil', look: 'text-amber-800', shown: true },
    { key: 'mine', look: 'text-brand', shown: true },
    { key: 'late', look: 'text-rose-700', shown: viewer.isAdmin },
    { key: 'hiring', look: 'text-amber-800', shown: seesHiring },
  ] as const

  const sections: {
    key: (typeof counters)[number]['key'] | 'recurring'
    view: ViewKey
    tab: string
    items: AlertItem[]
  }[] = [
    {
      key: 'recurring',
      view: 'sales',
      tab: 'recurring',
      // A template can fail several times.
      items: billing.map((alert, at) => ({
        id: `${alert.id} ${at}`,
        sentence: pickLang(alert, lang),
        danger: alert.level === 'danger',
      })),
    },
    { key: 'late', view: 'requests', tab: 'all', items: (inbox?.late ?? []).map(timed) },
    { key: 'approvals', view: 'requests', tab: 'approvals', items: (inbox?.approvals ?? []).map(timed) },
    {
      key: 'departments',
      view: 'requests',
      tab: 'departments',
      items: (departmental ?? []).map(({ id, type, requested_by_name }) => ({
        id,
        parts: [typeLabel(t, type), shownPerson(requested_by_name ?? '', lang)],
      })),
    },
    { key: 'fulfil', view: 'requests', tab: 'fulfil', items: (inbox?.fulfil ?? []).map(ofOthers) },
    {
      key: 'mine',
      view: 'requests',
      tab: 'mine',
      items: (inbox?.mine ?? []).map(one => ({ id: one.id, parts: [requestName(lang, types, one), one.title] })),
    },
    {
      key: 'hiring',
      // Whoever approves for human resources decides at home where he has no more of it.
      ...(rights.includes('hr') ? { view: 'hr', tab: 'recruitment' } : { view: 'hub', tab: 'jobs' }),
      items: hiring.map(one => ({
        id: one.id,
        parts: [one.job_title, one.department, shownPerson(one.requested_by_name ?? '', lang)],
      })),
    },
  ]

  function go(close: () => void, view: ViewKey, tab: string) {
    close()
    onGo(view, { tab })
  }

  return (
    <>
      {workspace.access.approvals.includes('finance') &&
        leadsSomewhere({ view: 'sales', tab: 'recurring' }, rights) && (
          <RecurringAlertsProbe today={todayISO()} onAlerts={setRecurring} />
        )}
      <BellMenu id="alerts" icon={Bell} label={requestsMenuText(lang, 'head')} count={count}>
        {close => (
          <>
            <h2 className="sticky top-0 bg-white px-2 pt-3 pb-2 font-semibold text-slate-900">
              {requestsMenuText(lang, 'summary')}
            </h2>
            {inbox && (
              <ul data-testid="alerts-summary" className="grid gap-1 border-b border-slate-100 px-2 pb-3 text-xs">
                {counters.map(
                  ({ key, look, shown }) =>
                    shown && (
                      <li key={key} className={counts[key] ? look : 'text-slate-500'}>
                        {requestsMenuText(lang, key)}: {counts[key]}
                      </li>
                    ),
                )}
              </ul>
            )}
            {inbox && departmental ? (
              count === 0 && <p className="py-4 text-center text-slate-600">{requestsMenuText(lang, 'empty')}</p>
            ) : (
              <Unanswered failed={failed} onRetry={onRetry} />
            )}
            {sections.map(
              ({ key, view, tab, items }) =>
                items.length > 0 && (
                  <section key={key} className="pt-3">
                    <h3 className="px-2 pb-0.5 text-xs font-medium text-slate-600">
                      {requestsMenuText(lang, key)} ({counts[key]})
                    </h3>
                    {items.slice(0, SHOWN).map(item => (
                      <button
                        key={item.id}
                        type="button"
                        onClick={() => go(close, view, tab)}
                        className="flex w-full cursor-pointer rounded-lg px-2 py-1.5 text-start text-slate-800 hover:bg-slate-100"
                      >
                        <span
                          className={`line-clamp-2 min-w-0 break-words ${item.danger ? 'font-semibold text-rose-700' : ''}`}
                        >
                          {item.sentence}
                          {item.parts?.map((part, at) => (
                            // biome-ignore lint/suspicious/noArrayIndexKey: two parts can say the same
                            <Fragment key={at}>
                              {at > 0 && ' · '}
                              <bdi>{part}</bdi>
                            </Fragment>
                          ))}
                        </span>
                        {item.late && (
                          <Timer
                            role="img"
                            aria-label={requestsMenuText(lang, 'late')}
                            className="mt-0.5 ms-1.5 size-4 shrink-0 text-rose-700"
                          />
                        )}
                      </button>
                    ))}
                  </section>
                ),
            )}
            <button
              type="button"
              data-testid="alerts-open-all"
              onClick={() => go(close, 'requests', 'all')}
              className="mt-3 w-full cursor-pointer rounded-lg bg-brand-tint px-3 py-2 text-center font-medium text-brand-dark hover:bg-brand-soft"
            >
              {requestsMenuText(lang, 'all')}
            </button>
          </>
        )}
      </BellMenu>
    </>
  )
}
