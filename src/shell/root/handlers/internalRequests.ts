/*
 * Writes the stages of an HR request to the shared hr_requests table: inserting it, moving a draft
 * on to its department, and rejecting it at either level. The status changes are partial updates
 * by id that resolve to a boolean; none of them looks at the request's current status first.
 */
import type { HrRequest } from '../../../foundation/backend/schema'
import { tenantContext } from '../../../foundation/backend/tenantContext'
import { sharedTables } from '../sharedTables'

const requests = sharedTables.hr_requests.actions

export const addRequest = requests.insertRow

export const submitRequestDraft = (request: Pick<HrRequest, 'id'>): Promise<boolean> =>
  requests.updateRow(request.id, { status: 'pending_dept' })

/** Companies whose database has the hub keep the reason where their employees see it. */
const rejectionReason = (reason: string): Partial<HrRequest> =>
  reason && tenantContext.get().p4c === true ? { rejection_reason: reason } : {}

/**
 * dept_remarks is written even when empty, while rejection_reason joins it only for a non-empty
 * text in a company with p4c set. There 'No budget' lands in both columns, elsewhere only in
 * dept_remarks.
 */
export const rejectRequestByDept = (request: Pick<HrRequest, 'id'>, remarks = ''): Promise<boolean> =>
  requests.updateRow(request.id, { status: 'rejected', dept_remarks: remarks, ...rejectionReason(remarks) })

export const rejectRequestFinal = (request: Pick<HrRequest, 'id'>, reason = ''): Promise<boolean> =>
  requests.updateRow(request.id, { status: 'rejected', ...rejectionReason(reason) })
