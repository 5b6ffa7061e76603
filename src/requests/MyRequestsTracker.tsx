import { Check, CircleCheck, CircleX, Clock, Hourglass, type LucideIcon, Pencil } from 'lucide-react'
import type { RequestStep, RequestType, WorkflowRequest } from '../foundation/backend/schema'
import { EmptyState } from '../foundation/kit/EmptyState'
import { OneLine } from '../foundation/kit/OneLine'
import { cardCls } from '../foundation/kit/theme'
import { type Lang, useLanguage } from '../foundation/text/language'
import { departmentLabel, requestsText, requestTypeLabel, stageLabel } from './texts'
import {
  currentStage,
  isRequester,
  type RequestViewer,
  requestStageTimeline,
  type StageNode,
  visibleRequests,
} from './workflow'

const SHOWN = 4

const STATUS_STYLES: Record<WorkflowRequest['status'], string> = {
  draft: 'bg-slate-100 text-slate-700',
  in_progress: 'bg-brand-soft text-brand-dark',
  approved: 'bg-emerald-50 text-emerald-800',
  rejected: 'bg-rose-50 text-rose-800',
  cancelled: 'bg-slate-100 text-slate-600',
}

const STATUS_ICONS: Record<WorkflowRequest['status'], LucideIcon> = {
  draft: Pencil,
  in_progress: Hourglass,
  approved: CircleCheck,
  rejected: CircleX,
  cancelled: CircleX,
}

interface MyRequestsTrackerProps {
  data: { requests: WorkflowRequest[]; types: RequestType[]; steps: RequestStep[] }
  viewer: RequestViewer
  /** Opens one request, or the whole list. */
  onOpen: (requestId?: string) => void
}

/** The viewer's latest requests and where each stands. */
export function MyRequestsTracker({ data, viewer, onOpen }: MyRequestsTrackerProps) {
  const { lang } = useLanguage()
  const mine = visibleRequests(data.requests, viewer)
    .filter(request => isRequester(request, viewer))
    .slice(0, SHOWN)

  return (
    <section data-testid="card-tracking" className={`${cardCls} p-4`}>
      <header className="mb-2 flex items-center justify-between gap-3">
        <h2 className="font-semibold text-slate-900">{requestsText(lang, 'tab_mine')}</h2>
        <button
          type="button"
          data-testid="tracking-open-all"
          onClick={() => onOpen()}
          className="cursor-pointer text-sm text-brand pointer-coarse:-my-2 pointer-coarse:py-2 hover:underline"
        >
          {requestsText(lang, 'title')}
        </button>
      </header>
      {mine.length === 0 && <EmptyState text={requestsText(lang, 'empty')} />}
      <div className="divide-y divide-slate-100">
        {mine.map(request => {
          const stage = currentStage(request)
          const type = requestTypeLabel(
            lang,
            data.types.find(({ code }) => code === request.type_code),
          )
          return (
            <button
              key={request.id}
              type="button"
              data-testid="tracking-row"
              onClick={() => onOpen(request.id)}
              className="block w-full cursor-pointer rounded-lg px-2 py-3 text-start hover:bg-slate-50"
            >
              <span className="flex items-center justify-between gap-3">
                <OneLine text={type || request.title} className="font-medium text-slate-900" />
                <span className={`shrink-0 rounded-full px-2 py-0.5 text-xs ${STATUS_STYLES[request.status]}`}>
                  {requestsText(lang, `st_${request.status}`)}
                </span>
              </span>
              <span className="flex gap-1 text-sm text-slate-600">
                {request.title && <OneLine text={request.title} />}
                <span className="shrink-0">
                  {request.title && '· '}
                  <bdi dir="ltr">{request.number}</bdi>
                  {stage && ` · ${departmentLabel(lang, stage.department)}`}
                </span>
              </span>
              <RequestTrackingStages
                request={request}
                nodes={requestStageTimeline(
                  request,
                  data.steps.filter(step => step.request_id === request.id),
                )}
                lang={lang}
              />
            </button>
          )
        })}
      </div>
    </section>
  )
}

const DOTS: Record<StageNode['state'], string> = {
  done: 'bg-emerald-600 text-white',
  current: 'bg-brand ring-3 ring-brand/25',
  rejected: 'bg-rose-600',
  todo: 'bg-slate-300',
}

const NAMES: Record<StageNode['state'], string> = {
  done: 'text-slate-600',
  current: 'font-semibold text-brand',
  rejected: 'font-semibold text-rose-700',
  todo: 'text-slate-500',
}

interface RequestTrackingStagesProps {
  request: WorkflowRequest
  nodes: StageNode[]
  lang: Lang
}

function RequestTrackingStages({ request, nodes, lang }: RequestTrackingStagesProps) {
  const focus = nodes.find(node => node.state === 'current' || node.state === 'rejected')
  const rejected = nodes.find(node => node.state === 'rejected')
  const { id, status } = request
  const StatusIcon = STATUS_ICONS[status]
  return (
    <span
      data-testid={`tracking-stages-${id}`}
      data-states={nodes.map(node => node.state).join(',')}
      className="mt-2 block"
    >
      <span className="flex flex-wrap items-center gap-x-3 gap-y-1 text-xs">
        <span
          data-testid={`tracking-stage-${id}`}
          className={`inline-flex items-center gap-1 rounded-md px-2 py-1 ${STATUS_STYLES[status]}`}
        >
          <StatusIcon aria-hidden className="size-3.5" />
          {requestsText(lang, 'trk_stage')}: {stageText(status, focus, lang)}
        </span>
        {nextText(status, focus, lang) && (
          <span data-testid={`tracking-next-${id}`} className="inline-flex items-center gap-1 text-slate-600">
            <Clock aria-hidden className="size-3.5" />
            {requestsText(lang, 'trk_next')}: {nextText(status, focus, lang)}
          </span>
        )}
      </span>
      {nodes.length > 0 && (
        <span className="mt-2.5 flex">
          {nodes.map((node, at) => (
            <span key={node.key} className="min-w-0 flex-1 last:flex-none">
              <span className="flex items-center">
                <span className={`grid size-4 shrink-0 place-content-center rounded-full ${DOTS[node.state]}`}>
                  {node.state === 'done' && <Check aria-hidden className="size-3" />}
                </span>
                {at < nodes.length - 1 && (
                  <span className={`mx-1 h-0.5 flex-1 ${node.state === 'done' ? 'bg-emerald-600' : 'bg-slate-200'}`} />
                )}
              </span>
              <span className={`mt-1 block truncate pe-2 text-xs ${NAMES[node.state]}`}>{stageLabel(node, lang)}</span>
            </span>
          ))}
        </span>
      )}
      {rejected && (
        <span data-testid={`tracking-reject-${id}`} className="mt-1 block text-xs text-rose-800">
          {requestsText(lang, 'trk_reason')}: {rejected.remarks || '—'}
        </span>
      )}
    </span>
  )
}

function stageText(status: WorkflowRequest['status'], focus: StageNode | undefined, lang: Lang): string {
  if (status === 'draft') return requestsText(lang, 'st_draft')
  if (status === 'approved') return requestsText(lang, 'trk_final')
  if (status === 'cancelled') return requestsText(lang, 'trk_closed')
  return focus ? stageLabel(focus, lang) : requestsText(lang, `st_${status}`)
}

function nextText(status: WorkflowRequest['status'], focus: StageNode | undefined, lang: Lang): string {
  if (status === 'draft') return requestsText(lang, 'trk_submit')
  if (status === 'approved') return requestsText(lang, 'trk_final')
  if (status === 'in_progress' && focus) return requestsText(lang, 'trk_wait').replace('{d}', stageLabel(focus, lang))
  return ''
}

/** Holds the card's place until it is known whether the company uses the workflow. */
export function TrackingCardSkeleton() {
  const { lang } = useLanguage()
  return (
    <section data-testid="card-tracking-loading" aria-busy className={`${cardCls} p-4`}>
      <h2 className="mb-3 font-semibold text-slate-900">{requestsText(lang, 'tab_mine')}</h2>
      <div className="grid gap-3 motion-safe:animate-pulse">
        <div className="h-12 rounded-lg bg-slate-100" />
        <div className="h-12 rounded-lg bg-slate-100" />
      </div>
    </section>
  )
}
