/** The stages at which a departmental request is shown to whoever follows it. */
type HrRequestStage =
  'draft' | 'pending_dept_head' | 'pending_finance_clearance' | 'approved_and_active' | 'rejected_with_reason'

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

/** What can be asked of each department; the first is offered first. */
export const REQUEST_KINDS_BY_DEPARTMENT = {
  hr: ['advance', 'leave', 'iqama_card', 'resignation', 'inquiry'],
  warehouse: ['material_request', 'stationery', 'pantry', 'cleaning', 'maintenance', 'vehicle'],
  finance: ['purchase_request'],
} as const

/** Requests whose items are free-text lines. */
export const CONSUMABLE_REQUEST_TYPES: PortalRequestType[] = ['stationery', 'pantry', 'cleaning']

const STAGE_OF_STATUS: Record<string, HrRequestStage> = {
  draft: 'draft',
  dept_approved: 'pending_finance_clearance',
  pending_finance_clearance: 'pending_finance_clearance',
  approved: 'approved_and_active',
  approved_and_active: 'approved_and_active',
  settled: 'approved_and_active',
  rejected: 'rejected_with_reason',
  rejected_with_reason: 'rejected_with_reason',
}

export const hrRequestStage = (status: string | null | undefined): HrRequestStage =>
  STAGE_OF_STATUS[status ?? ''] ?? 'pending_dept_head'

interface DecidedRequest {
  status?: string | null
  dept_approved_at?: string | null
  dept_approved_by?: string | null
}

type StepState = 'done' | 'current' | 'rejected' | 'todo'

/** The steps that a departmental request passes, and where it is. */
export function hrRequestSteps(request: DecidedRequest) {
  const steps = ['draft', 'pending_dept_head', 'pending_finance_clearance', 'approved_and_active'] as const
  const stage = hrRequestStage(request.status)
  const isRejected = stage === 'rejected_with_reason'
  const stopped = request.dept_approved_at || request.dept_approved_by ? 2 : 1
  const at = isRejected ? stopped : stage === 'approved_and_active' ? steps.length : steps.indexOf(stage)
  const here: StepState = isRejected ? 'rejected' : 'current'
  return steps.map((key, index) => ({
    key,
    state: index < at ? ('done' as const) : index > at ? ('todo' as const) : here,
  }))
}
