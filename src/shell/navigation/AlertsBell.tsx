import { Bell } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import type { ViewKey } from '../../foundation/access/views'
import type { Vacancy, WorkflowRequest } from '../../foundation/backend/schema'
import type { ScreenHint } from '../../foundation/kit/navHints'
import { iconBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { requestTypeLabel } from '../../requests/texts'
import {
  awaitingMyApproval,
  fulfilmentQueue,
  isRequester,
  type RequestViewer,
  slaStatus,
} from '../../requests/workflow'
import type { RequestsData } from '../root/useRequestsData'

const REQUESTS_MENU_TEXTS = {
  ar: {
    head: 'الطلبات',
    summary: 'ملخص الطلبات',
    empty: 'لا توجد طلبات تحتاج إجراءً',
    approvals: 'بانتظار اعتمادك',
    fulfil: 'اعتُمد وينتظر التنفيذ في قسمك',
    mine: 'طلباتي الجارية (بانتظار الاعتماد)',
    late: 'متأخرة عن مهلتها (تصعيد)',
    hiring: 'طلبات توظيف بانتظار الموارد البشرية',
    all: 'فتح الطلبات والمعاملات',
  },
  en: {
    head: 'Requests',
    summary: 'Request summary',
    empty: 'No requests need action',
    approvals: 'Waiting for your approval',
    fulfil: 'Approved — awaiting action by your department',
    mine: 'My requests in progress',
    late: 'Past their SLA (escalated)',
    hiring: 'Hiring requests awaiting HR',
    all: 'Open Requests',
  },
}

const SHOWN = 5

interface AlertsBellProps {
  data: RequestsData
  viewer: RequestViewer
  hiringRows: Vacancy[]
  onGo: (view: ViewKey, hint: ScreenHint) => void
}

interface AlertItem {
  id: string
  text: string
}

/** What the signed-in person should act on, and the way there. */
export function AlertsBell({ data, viewer, hiringRows, onGo }: AlertsBellProps) {
  const { lang } = useLanguage()
  const texts = REQUESTS_MENU_TEXTS[lang]
  const [open, setOpen] = useState(false)
  const bell = useRef<HTMLDivElement>(null)

  useEffect(() => {
    if (!open) return
    const onPress = (event: MouseEvent) => {
      if (event.target instanceof Node && !bell.current?.contains(event.target)) setOpen(false)
    }
    document.addEventListener('mousedown', onPress)
    return () => document.removeEventListener('mousedown', onPress)
  }, [open])

  const overdue = (request: WorkflowRequest) => slaStatus(request, data.steps).overdue
  const seesHiring = viewer.isAdmin || viewer.approvalDepts.includes('hr')
  const approvals = awaitingMyApproval(data.requests, viewer)
  const fulfil = fulfilmentQueue(data.requests, data.types, data.fulfillments, viewer)
  const hiring = seesHiring ? hiringRows.filter(({ status }) => status === 'pending_hr') : []
  const late = viewer.isAdmin ? data.requests.filter(request => overdue(request) && !approvals.includes(request)) : []
  const mine = data.requests.filter(request => request.status === 'in_progress' && isRequester(request, viewer))
  const count = late.length + approvals.length + fulfil.length + hiring.length

  function requestItem(request: WorkflowRequest, { requester = true, late: marksLate = false } = {}): AlertItem {
    const type = requestTypeLabel(
      lang,
      data.types.find(({ code }) => code === request.type_code),
    )
    const parts = [type || request.type_code, request.title, ...(requester ? [request.requester_name] : [])]
    return { id: request.id, text: parts.join(' · ') + (marksLate && overdue(request) ? ' ⏱' : '') }
  }

  function go(view: ViewKey, tab: string) {
    setOpen(false)
    onGo(view, { tab })
  }

  const counters = [
    { key: 'approvals', size: approvals.length, look: 'text-rose-700', shown: true },
    { key: 'fulfil', size: fulfil.length, look: 'text-amber-800', shown: true },
    { key: 'mine', size: mine.length, look: 'text-brand', shown: true },
    { key: 'late', size: late.length, look: 'text-rose-700', shown: viewer.isAdmin },
    { key: 'hiring', size: hiring.length, look: 'text-amber-800', shown: seesHiring },
  ] as const

  const sections: { key: keyof typeof texts; view: ViewKey; tab: string; items: AlertItem[] }[] = [
    { key: 'late', view: 'requests', tab: 'all', items: late.map(one => requestItem(one, { late: true })) },
    {
      key: 'approvals',
      view: 'requests',
      tab: 'approvals',
      items: approvals.map(one => requestItem(one, { late: true })),
    },
    { key: 'fulfil', view: 'requests', tab: 'fulfil', items: fulfil.map(one => requestItem(one)) },
    { key: 'mine', view: 'requests', tab: 'mine', items: mine.map(one => requestItem(one, { requester: false })) },
    {
      key: 'hiring',
      view: 'hr',
      tab: 'recruitment',
      items: hiring.map(one => ({
        id: one.id,
        text: [one.job_title, one.department, one.requested_by_name ?? ''].join(' · '),
      })),
    },
  ]

  return (
    <div ref={bell} data-testid="alerts-bell" className="relative">
      <button
        type="button"
        data-testid="alerts-btn"
        aria-label={texts.head}
        aria-expanded={open}
        title={texts.head}
        onClick={() => setOpen(!open)}
        className={`${iconBtnCls} relative`}
      >
        <Bell aria-hidden className="size-5" />
        {count > 0 && (
          <span
            data-testid="alerts-count"
            className="absolute -end-0.5 -top-0.5 min-w-4 rounded-full bg-rose-700 px-1 text-center text-[11px] leading-4 font-semibold text-white"
          >
            {count}
          </span>
        )}
      </button>
      {open && (
        <div className="z-30 max-h-[70vh] overflow-y-auto border border-slate-200 bg-white p-3 text-sm shadow-xl max-sm:fixed max-sm:inset-x-0 max-sm:top-14 sm:absolute sm:end-0 sm:top-full sm:mt-2 sm:w-96 sm:rounded-xl">
          <h2 className="sticky -top-3 bg-white py-1 font-semibold text-slate-900">{texts.summary}</h2>
          <ul data-testid="alerts-summary" className="grid gap-0.5 border-b border-slate-100 pb-2 text-xs">
            {counters.map(
              ({ key, size, look, shown }) =>
                shown && (
                  <li key={key} className={size ? look : 'text-slate-500'}>
                    {texts[key]}: {size}
                  </li>
                ),
            )}
          </ul>
          {count === 0 && <p className="py-4 text-center text-slate-600">{texts.empty}</p>}
          {sections.map(
            ({ key, view, tab, items }) =>
              items.length > 0 && (
                <section key={key} className="pt-3">
                  <h3 className="px-2 text-xs font-medium text-slate-600">
                    {texts[key]} ({items.length})
                  </h3>
                  {items.slice(0, SHOWN).map(item => (
                    <button
                      key={item.id}
                      type="button"
                      onClick={() => go(view, tab)}
                      className="block w-full cursor-pointer truncate rounded-lg px-2 py-1.5 text-start text-slate-800 hover:bg-slate-100"
                    >
                      {item.text}
                    </button>
                  ))}
                </section>
              ),
          )}
          <button
            type="button"
            data-testid="alerts-open-all"
            onClick={() => go('requests', 'all')}
            className="mt-3 w-full cursor-pointer rounded-lg bg-brand-tint px-3 py-2 text-center font-medium text-brand-dark hover:bg-brand-soft"
          >
            {texts.all}
          </button>
        </div>
      )}
    </div>
  )
}
