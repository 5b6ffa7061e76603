import type { RequestFulfillment, RequestStep, RequestType, WorkflowRequest } from '../foundation/backend/schema'
import { groupBy } from '../foundation/perList'
import { newestFirst } from '../foundation/text/order'

export type RequestStage = WorkflowRequest['stages_snapshot'][number]
export type RequestDepartment = RequestStage['department']
export type TargetModule = RequestType['target_module']

export const REQUEST_DEPARTMENTS: RequestDepartment[] = ['hr', 'warehouse', 'finance', 'owner']
export const REQUEST_TARGET_MODULES: TargetModule[] = ['none', 'hr', 'inventory', 'finance', 'procurement', 'sales']

/** Who carries out what was approved. */
export const MODULE_DEPARTMENT: Partial<Record<TargetModule, RequestDepartment>> = {
  hr: 'hr',
  inventory: 'warehouse',
  procurement: 'warehouse',
  finance: 'finance',
  sales: 'finance',
}

/** The signed-in person as the workflow sees them. */
export interface RequestViewer {
  employeeId: string | null
  name: string
  title: string
  department: string
  isAdmin: boolean
  approvalDepts: readonly string[]
  /** Sees every request that was sent. */
  oversight: boolean
}

type Requester = Pick<WorkflowRequest, 'requester_employee_id'>
type Progress = Pick<WorkflowRequest, 'status' | 'stages_snapshot' | 'current_stage'>
type Started = Progress & Pick<WorkflowRequest, 'id' | 'submitted_at' | 'created_at'>
type Step = Pick<RequestStep, 'request_id' | 'stage_index' | 'acted_at'>

/** Names can be shared, and change. A request without an employee is the owner's, who isn't one either. */
export const isRequester = (request: Requester, viewer: Pick<RequestViewer, 'employeeId'>): boolean =>
  (request.requester_employee_id ?? null) === viewer.employeeId

export function canViewRequest(request: Requester & Progress, viewer: RequestViewer): boolean {
  if (isRequester(request, viewer)) return true
  if (request.status === 'draft') return false
  return (
    viewer.isAdmin ||
    viewer.oversight ||
    request.stages_snapshot.some(stage => viewer.approvalDepts.includes(stage.department))
  )
}

/** @spare */
export const visibleRequests = <R extends WorkflowRequest>(requests: R[], viewer: RequestViewer): R[] =>
  requests.filter(request => canViewRequest(request, viewer)).sort((a, b) => newestFirst(a.created_at, b.created_at))

/** Whether the viewer may still take the request back. @spare */
export const canEditRequest = (request: Requester & Pick<Progress, 'status'>, viewer: RequestViewer): boolean =>
  (request.status === 'draft' || request.status === 'in_progress') && isRequester(request, viewer)

export const currentStage = (request: Progress): RequestStage | null =>
  request.status === 'in_progress' ? (request.stages_snapshot[request.current_stage] ?? null) : null

type Authority =
  | { ok: true; actorDepartment: RequestDepartment; stage: RequestStage }
  | { ok: false; reason: 'not_open' | 'self_approval' | 'not_authorised' }

/** Nobody approves a request of their own; administrators act as the general manager on any stage. */
export function canActOnRequest(request: Requester & Progress, viewer: RequestViewer): Authority {
  const stage = currentStage(request)
  if (!stage) return { ok: false, reason: 'not_open' }
  if (request.requester_employee_id && request.requester_employee_id === viewer.employeeId) {
    return { ok: false, reason: 'self_approval' }
  }
  if (viewer.isAdmin) return { ok: true, actorDepartment: 'owner', stage }
  if (stage.department !== 'owner' && viewer.approvalDepts.includes(stage.department)) {
    return { ok: true, actorDepartment: stage.department, stage }
  }
  return { ok: false, reason: 'not_authorised' }
}

/** @spare */
export const awaitingMyApproval = <R extends Requester & Progress>(requests: R[], viewer: RequestViewer): R[] =>
  requests.filter(request => canActOnRequest(request, viewer).ok)

export interface StageNode {
  index: number
  key: string
  department: RequestDepartment
  label_ar: string
  label_en: string
  state: 'todo' | 'current' | 'done' | 'rejected'
  actedBy: string
  actedAt: string | null
  remarks: string
}

/** Where each stage stands, from the request and its own steps. */
export function requestStageTimeline(request: Progress, steps: RequestStep[]): StageNode[] {
  const { status, current_stage: current } = request
  return request.stages_snapshot.map((stage, index) => {
    const step = steps.find(({ stage_index }) => stage_index === index)
    const state = (): StageNode['state'] => {
      if (step?.status === 'approved' || status === 'approved') return 'done'
      if (step?.status === 'rejected' || (status === 'rejected' && index === current)) return 'rejected'
      if (status === 'in_progress' && index === current) return 'current'
      return index < (current ?? 0) && status !== 'draft' ? 'done' : 'todo'
    }
    return {
      index,
      key: stage.key,
      department: stage.department,
      label_ar: stage.label_ar,
      label_en: stage.label_en,
      state: state(),
      actedBy: step?.acted_by_name ?? '',
      actedAt: step?.acted_at ?? null,
      remarks: step?.remarks ?? '',
    }
  })
}

/** When the current stage began: with the decision before it, or with the request. */
export function stageStartedAt(request: Started, steps: readonly Step[]): string | null {
  if (request.status !== 'in_progress') return null
  if (!request.current_stage) return request.submitted_at ?? request.created_at
  const before = steps.find(step => step.request_id === request.id && step.stage_index === request.current_stage - 1)
  return before?.acted_at ?? request.submitted_at
}

const HOUR_MS = 3_600_000

export function slaStatus(
  request: Started,
  steps: readonly Step[],
  now = Date.now(),
): { overdue: boolean; hoursLate: number; stage: RequestStage | null } {
  const stage = currentStage(request)
  const start = Date.parse(stageStartedAt(request, steps) ?? '')
  if (!stage?.sla_hours || Number.isNaN(start)) return { overdue: false, hoursLate: 0, stage }
  const excess = (now - start) / HOUR_MS - stage.sla_hours
  return { overdue: excess > 0, hoursLate: Math.max(0, Math.floor(excess)), stage }
}

/** @spare */
export function overdueRequests<R extends Started>(requests: R[], steps: readonly Step[], now = Date.now()): R[] {
  const stepsOf = groupBy(steps, step => step.request_id)
  return requests.filter(request => slaStatus(request, stepsOf.get(request.id) ?? [], now).overdue)
}

/** Approved requests that wait to be carried out by the viewer's department. @spare */
export function fulfilmentQueue<R extends Pick<WorkflowRequest, 'id' | 'status' | 'type_code'>>(
  requests: R[],
  types: Pick<RequestType, 'code' | 'target_module'>[],
  fulfilments: Pick<RequestFulfillment, 'request_id'>[],
  viewer: Pick<RequestViewer, 'isAdmin' | 'approvalDepts'>,
): (R & { target_module: TargetModule })[] {
  const targets = new Map(types.map(type => [type.code, type.target_module]))
  const carriedOut = new Set(fulfilments.map(({ request_id }) => request_id))
  return requests.flatMap(request => {
    const target = targets.get(request.type_code) ?? 'none'
    if (request.status !== 'approved' || carriedOut.has(request.id) || target === 'none') return []
    const department = MODULE_DEPARTMENT[target]
    const mine = viewer.isAdmin || (department && viewer.approvalDepts.includes(department))
    return mine ? [{ ...request, target_module: target }] : []
  })
}

interface InfoNote {
  id: string
  request_id: string
  kind: 'info_request' | 'info_reply' | 'delay_reason' | 'comment'
  reply_to?: string | null
}

/** Questions about a request that nobody has answered. */
export function openInfoRequests<N extends InfoNote>(notes: N[], requestId: string): N[] {
  const own = notes.filter(note => note.request_id === requestId)
  const answered = new Set(own.flatMap(note => (note.kind === 'info_reply' && note.reply_to) || []))
  return own.filter(note => note.kind === 'info_request' && !answered.has(note.id))
}

/** @spare */
export const requestsAwaitingMyInfo = <R extends WorkflowRequest>(
  requests: R[],
  notes: InfoNote[],
  viewer: RequestViewer,
): R[] =>
  requests.filter(
    request =>
      request.status === 'in_progress' &&
      isRequester(request, viewer) &&
      openInfoRequests(notes, request.id).length > 0,
  )
