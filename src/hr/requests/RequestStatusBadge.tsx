import type { HrRequest } from '../../foundation/backend/schema'
import { Badge, type BadgeTone } from '../../foundation/kit/Badge'
import type { TextKey } from '../../foundation/text/dictionary'
import { useLanguage } from '../../foundation/text/language'

const PENDING: [TextKey, BadgeTone] = ['req_status_pending', 'warn']

/** What a departmental request waits for. Statuses without a row of their own count as pending. */
export const REQUEST_STATUS_LOOKS: Partial<Record<HrRequest['status'] | 'pending', [name: TextKey, tone: BadgeTone]>> =
  {
    draft: ['st_draft', 'none'],
    pending_dept: ['req_status_pending_dept', 'warn'],
    pending_dept_head: ['req_status_pending_dept', 'warn'],
    dept_approved: ['req_status_dept_approved', 'info'],
    pending_finance_clearance: ['req_status_dept_approved', 'info'],
    approved: ['req_status_approved', 'good'],
    approved_and_active: ['req_status_approved', 'good'],
    rejected: ['req_status_rejected', 'risk'],
    rejected_with_reason: ['req_status_rejected', 'risk'],
    settled: ['req_status_settled', 'none'],
  }

export const requestStatusName = (status: HrRequest['status'] | 'pending'): TextKey =>
  (REQUEST_STATUS_LOOKS[status] ?? PENDING)[0]

export function RequestStatusBadge({ status }: { status: HrRequest['status'] | 'pending' }) {
  const { t } = useLanguage()
  const [name, tone] = REQUEST_STATUS_LOOKS[status] ?? PENDING
  return <Badge tone={tone} text={t(name)} />
}
