/** The stages at which a departmental request is shown to whoever follows it. */
type HrRequestStage =
  'draft' | 'pending_dept_head' | 'pending_finance_clearance' | 'approved_and_active' | 'rejected_with_reason'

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
