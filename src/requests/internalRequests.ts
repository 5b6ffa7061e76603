import { supabase } from '../foundation/backend/client'
import { takePosted } from '../foundation/backend/postedDocument'
import type { HrRequest, InventoryItem, NewRow, Procedures } from '../foundation/backend/schema'
import { sharedTables } from '../foundation/backend/sharedTables'
import { tenantContext } from '../foundation/backend/tenantContext'
import { roundCents } from '../foundation/charts/series'
import { addRefusals } from '../foundation/forms/saveMessages'
import { tellSaved } from '../foundation/kit/toasts'
import { reorderQtyOf } from '../foundation/stock'
import type { Translate } from '../foundation/text/language'
import { formatInt, num } from '../foundation/text/numbers'
import type { Workspace } from '../foundation/workspace'
import { requestsText } from './texts'

addRefusals(requestsText, 'request_decided')

const requests = sharedTables.hr_requests.actions

export const addRequest = (request: NewRow<'hr_requests'>) => requests.insertRow(request)

/** Asks finance to buy an item that runs low, up to twice its minimum. */
export async function requestReorder(
  item: InventoryItem,
  { acting, actorName }: Pick<Workspace, 'acting' | 'actorName'>,
  t: Translate,
): Promise<boolean> {
  const qty = reorderQtyOf(item)
  const filed = await addRequest({
    department: 'finance',
    type: 'purchase_request',
    requested_by_name: actorName,
    requested_by_role: acting?.job_title ?? '',
    employee_id: acting?.id ?? null,
    employee_name: actorName,
    amount: roundCents(qty * num(item.cost_price)),
    items: [{ description: item.name, qty, est_price: num(item.cost_price) }],
    details: `${t('low_stock_alert_title')} — ${item.name} (${t('code')}: ${item.code ?? ''})`,
    status: 'pending_dept',
  })
  if (filed) tellSaved(`${t('req_purchase')} (${formatInt(qty)} × ${item.name})`)
  return filed !== null
}

export const submitRequestDraft = (request: Pick<HrRequest, 'id'>): Promise<boolean> =>
  requests.updateRow(request.id, { status: 'pending_dept' })

/** Companies whose database has the hub keep the reason where their employees see it. */
const rejectionReason = (reason: string): Partial<HrRequest> =>
  reason && tenantContext.get().p4c === true ? { rejection_reason: reason } : {}

export const rejectRequestByDept = (request: Pick<HrRequest, 'id'>, remarks = ''): Promise<boolean> =>
  requests.updateRow(request.id, { status: 'rejected', dept_remarks: remarks, ...rejectionReason(remarks) })

/** The last word on a request. Approved, it is carried out with that: an advance is paid, and material taken. */
const decideRequest = (decision: Procedures['decide_request']['Args']): Promise<HrRequest | null> =>
  requests.changeRow(async () => takePosted(await supabase.rpc('decide_request', decision)).document)

export const approveRequestFinal = (request: Pick<HrRequest, 'id'>, by: string) =>
  decideRequest({ p_id: request.id, p_approved: true, p_by: by })

export const rejectRequestFinal = (request: Pick<HrRequest, 'id'>, reason = '') =>
  decideRequest({ p_id: request.id, p_approved: false, p_by: null, p_reason: rejectionReason(reason).rejection_reason })
