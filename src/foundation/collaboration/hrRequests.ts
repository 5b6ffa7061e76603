import { newestFirst } from '../text/order.ts'

/** The stages at which a departmental request is shown to whoever follows it. */
export const HR_REQUEST_STAGES = [
  'draft',
  'pending_dept_head',
  'pending_finance_clearance',
  'approved_and_active',
  'rejected_with_reason',
] as const
export type HrRequestStage = (typeof HR_REQUEST_STAGES)[number]

/** The request portal's tiles, in order, with the department that each goes to. */
export const PORTAL_REQUEST_DEPARTMENT = {
  advance: 'hr',
  leave: 'hr',
  stationery: 'warehouse',
  pantry: 'warehouse',
  cleaning: 'warehouse',
  iqama_card: 'hr',
  maintenance: 'warehouse',
  vehicle: 'warehouse',
} as const
export type PortalRequestType = keyof typeof PORTAL_REQUEST_DEPARTMENT
export const PORTAL_REQUEST_TYPES = Object.keys(PORTAL_REQUEST_DEPARTMENT) as PortalRequestType[]

/** Requests whose items are free-text lines. */
export const CONSUMABLE_REQUEST_TYPES: PortalRequestType[] = ['stationery', 'pantry', 'cleaning']

const STAGE_OF_STATUS: Record<string, HrRequestStage> = {
  draft: 'draft',
  dept_approved: 'pending_finance_clearance',
  pending_finance_clearance: 'pending_finance_clearance',
  approved: 'approved_and_active',
  approved_and_active: 'approved_and_active',
  rejected: 'rejected_with_reason',
  rejected_with_reason: 'rejected_with_reason',
}

export const hrRequestStage = (status: string | null | undefined): HrRequestStage =>
  STAGE_OF_STATUS[status ?? ''] ?? 'pending_dept_head'

/** Where a rejected request stopped. */
export function hrRequestRejectedStage(request: {
  dept_approved_at?: unknown
  dept_approved_by?: unknown
}): HrRequestStage {
  return request.dept_approved_at || request.dept_approved_by ? 'pending_finance_clearance' : 'pending_dept_head'
}

interface TrackedRequest {
  status?: string | null
  department?: string | null
  employee_id?: string | null
  requested_by_name?: string | null
  created_at?: string | null
}

/** The requests that a person may follow, newest first; a draft is its writer's alone. */
export function visibleHrRequests<R extends TrackedRequest>(
  rows: R[],
  viewer: { isAdmin: boolean; approvalDepts?: readonly string[]; employeeId?: string | null; ownerName?: string },
): R[] {
  const { isAdmin, approvalDepts = [], employeeId, ownerName = '' } = viewer
  return rows
    .filter(row => {
      const own = employeeId
        ? row.employee_id === employeeId
        : !row.employee_id && (row.requested_by_name ?? '') === ownerName
      return own || (row.status !== 'draft' && (isAdmin || approvalDepts.includes(row.department ?? '')))
    })
    .sort((a, b) => newestFirst(a.created_at, b.created_at))
}
