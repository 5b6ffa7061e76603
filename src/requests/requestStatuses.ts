import type { WorkflowRequest } from '../foundation/backend/schema'
import { CANCELLED } from '../foundation/records/cancelled'
import type { StatusTable } from '../foundation/records/statuses'

/** What a request can be. Its moves are the server's alone, which knows who may make them. */
export const REQUEST_STATUSES: StatusTable<WorkflowRequest['status']> = {
  draft: { ar: 'مسودة', en: 'Draft', tone: 'none' },
  in_progress: { ar: 'قيد الاعتماد', en: 'In approval', tone: 'info' },
  approved: { ar: 'معتمد', en: 'Approved', tone: 'good' },
  rejected: { ar: 'مرفوض', en: 'Rejected', tone: 'risk' },
  cancelled: CANCELLED,
}
