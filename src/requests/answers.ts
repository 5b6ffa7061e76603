import type {
  RequestApproval,
  RequestFulfillment,
  RequestStep,
  RequestType,
  WorkflowRequest,
} from '../foundation/backend/schema'
import type { RankedItem, SeriesPoint } from '../foundation/charts/series'
import type { FollowedRequest } from '../foundation/collaboration/jsonColumns'
import type { RequestDepartment, TargetModule } from './workflow'

/** A request in a list: whose desk it is on, and since when. */
export interface ListedRequest
  extends Omit<WorkflowRequest, 'tenant_id' | 'details' | 'payload' | 'rejection_reason' | 'legacy_hr_request_id'> {
  /** When the current stage began. */
  waiting_since: string | null
  /** Past the time that its stage has; null while it is in time. */
  hours_late: number | null
  target_module: TargetModule
  is_mine: boolean
  /** Of maintenance. */
  maintenance_kind?: string | null
  /** Of leave. */
  date_from?: string | null
  date_to?: string | null
}

/** What waits for the person who works, and what they wait for. */
export interface RequestsInbox {
  counts: { approvals: number; fulfil: number; mine: number; late: number; info: number }
  approvals: ListedRequest[]
  fulfil: ListedRequest[]
  mine: ListedRequest[]
  late: ListedRequest[]
  /** The newest of their requests with a question that nobody answered. */
  info_id: string | null
  /** Their newest requests, whatever became of them. */
  latest: (ListedRequest & { steps: RequestStep[] })[]
}

/** A question about a request, its answer, the reason of a delay or a remark. */
export interface RequestNote {
  id: string
  created_at: string
  request_id: string
  kind: 'info_request' | 'info_reply' | 'delay_reason' | 'comment'
  body: string
  party: 'requester' | 'approver' | 'other' | null
  reply_to: string | null
  due_at: string | null
  created_by: string
  created_by_dept: string | null
}

/** One request with all that happened to it, and what the person who works may do about it. */
export interface RequestDetails {
  request: WorkflowRequest
  type: RequestType | null
  steps: RequestStep[]
  approvals: RequestApproval[]
  /** Null where the database doesn't keep any yet. */
  notes: RequestNote[] | null
  fulfillment: RequestFulfillment | null
  is_mine: boolean
  authority:
    | { ok: true; actorDepartment: RequestDepartment }
    | { ok: false; reason: 'not_open' | 'self_approval' | 'not_authorised' }
  may_cancel: boolean
  /** It is approved leave or an advance, of which he may say that it doesn't apply after all. */
  may_drop: boolean
}

/** A departmental request, which the hub shows in the same way. */
interface DepartmentalDetails {
  departmental: FollowedRequest
}
export type FoundRequest = RequestDetails | DepartmentalDetails

/** The figures of the dashboard, over the requests that the person who works may see. */
export interface RequestFigures {
  total: number
  inProgress: number
  approved: number
  rejected: number
  /** Null while too little was decided. */
  avgDays: number | null
  approvalRate: number | null
  onTimeRate: number | null
  overdue: number
  stuck: RankedItem[]
  byDept: RankedItem[]
  byType: RankedItem[]
  /** From Sunday on. */
  weekdays: number[]
  funnel: RankedItem[]
  series: SeriesPoint[]
  recent: ListedRequest[]
  /** The moment by which `overdue` was judged. */
  at: string
}

/** A question to a requester, and how long its answer took. */
export interface InfoWait {
  id: string
  asked: string
  askedBy: string
  body: string
  due: string | null
  answeredAt: string | null
  hours: number | null
  overdue: boolean
}

/** A request as the oversight sees it. */
export interface OversightRow {
  id: string
  number: string
  type_code: string
  maintenance_kind: string | null
  title: string
  status: WorkflowRequest['status']
  requester: string
  requesterDept: string
  createdAt: string
  closedAt: string | null
  cycleHours: number | null
  /** Of the stage where it waits; empty for a closed one. */
  stageDept: RequestDepartment | ''
  stageKey: string
  stageLabel_ar: string
  stageLabel_en: string
  waitingSince: string | null
  waitingHours: number | null
  overdue: boolean
  hoursLate: number
  sla: number | null
  waitingOnRequester: boolean
  openInfo: number
  lastDelayReason: string
  lastDelayBy: string
  lastDelayParty: string
  delayCount: number
  lateStages: number
  completedLate: boolean
}

export interface OversightSummary {
  total: number
  open: number
  approved: number
  rejected: number
  cancelled: number
  overdue: number
  completedLate: number
  waitingOnRequester: number
  overdueWithoutReason: number
  avgCycleHours: number | null
  avgInfoResponseHours: number | null
  byDept: {
    dept: string
    open: number
    overdue: number
    avgWaitHours: number | null
    stagesDone: number
    stagesLate: number
  }[]
}

/** What the oversight tells of the requests that it looks at; of the questions to requesters the newest. */
export interface OversightFigures {
  summary: OversightSummary
  info: (InfoWait & { row: Pick<OversightRow, 'id' | 'number' | 'title' | 'requester'> })[]
  infoCount: number
}

/** What the server finds of the code beside an approval. */
export interface ApprovalVerification {
  valid: boolean
  reason?: 'not_found' | 'error'
  /** Why it couldn't be checked. */
  message?: string
  approver_name?: string
  approver_title?: string | null
  approver_department?: RequestDepartment
  decision?: RequestApproval['decision']
  decided_at?: string
  request_number?: string
  request_title?: string
  requester_name?: string
  content_unchanged?: boolean
  chain_intact?: boolean
  record_intact?: boolean
}

/** What a form sends of a new request; the rest of it the server knows. */
export interface NewRequest {
  /** Made once for each opened form: sent again, it files the same request. */
  id: string
  type_code: string
  title: string
  details: string | null
  amount: number | null
  payload: Record<string, unknown>
}

export interface NewRequestNote {
  id: string
  kind: RequestNote['kind']
  body: string
  party?: RequestNote['party']
  reply_to?: string
  due_at?: string | null
}

/** What can be done with requests. Each tells by itself why nothing was saved. */
export interface RequestActions {
  create: (
    values: NewRequest,
    options: { submit: boolean },
  ) => Promise<{ request: WorkflowRequest; submitted: boolean } | null>
  submit: (request: Pick<WorkflowRequest, 'id' | 'type_code'>) => Promise<boolean>
  /** Decides on the stage that the request shows, and on no other. */
  act: (
    request: Pick<
      WorkflowRequest,
      'id' | 'current_stage' | 'type_code' | 'amount' | 'stages_snapshot' | 'requester_employee_id' | 'requester_name'
    >,
    decision: RequestApproval['decision'],
    remarks: string,
  ) => Promise<{ request: WorkflowRequest } | null>
  cancel: (request: Pick<WorkflowRequest, 'id'>, reason: string) => Promise<boolean>
  verify: (code: string) => Promise<ApprovalVerification>
  fulfill: (
    request: Pick<WorkflowRequest, 'id'>,
    outcome: RequestFulfillment['outcome'],
    note: string,
  ) => Promise<boolean>
  /** Says of what was approved, and perhaps carried out, that it doesn't apply after all. */
  drop: (request: Pick<WorkflowRequest, 'id'>) => Promise<boolean>
  addNote: (request: Pick<WorkflowRequest, 'id'>, note: NewRequestNote) => Promise<unknown>
  saveType: (type: RequestTypeDraft) => Promise<boolean>
}

/** A type of request as its form holds it; a new one has no id. */
export type RequestTypeDraft = Pick<RequestType, 'code' | 'name_ar' | 'name_en' | 'target_module' | 'active'> & {
  id?: string
  stages: RequestType['stages']
}
