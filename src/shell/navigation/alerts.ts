import type { RequestStep, RequestType, Vacancy, WorkflowRequest } from '../../foundation/backend/schema'
import {
  awaitingMyApproval,
  fulfilmentQueue,
  isRequester,
  overdueRequests,
  type RequestViewer,
} from '../../requests/workflow'

export interface AlertSources {
  requests: WorkflowRequest[]
  types: RequestType[]
  steps: RequestStep[]
  fulfillments: { request_id: string }[]
  /** False until it is known what was carried out. */
  fulfillReady: boolean
}

/** What a person should act on, and what they wait for themselves. */
export function pendingAlerts(data: AlertSources, viewer: RequestViewer, hiringRows: Vacancy[], now = Date.now()) {
  const seesHiring = viewer.isAdmin || viewer.approvalDepts.includes('hr')
  const approvals = awaitingMyApproval(data.requests, viewer)
  const awaiting = new Set(approvals)
  const overdue = new Set(overdueRequests(data.requests, data.steps, now))
  const late = viewer.isAdmin ? [...overdue].filter(request => !awaiting.has(request)) : []
  const fulfil = data.fulfillReady ? fulfilmentQueue(data.requests, data.types, data.fulfillments, viewer) : []
  const hiring = seesHiring ? hiringRows.filter(({ status }) => status === 'pending_hr') : []
  const mine = data.requests.filter(request => request.status === 'in_progress' && isRequester(request, viewer))
  return {
    late,
    approvals,
    fulfil,
    hiring,
    mine,
    overdue,
    seesHiring,
    /** What the person waits for calls for no action. */
    count: late.length + approvals.length + fulfil.length + hiring.length,
  }
}
