/*
 * Files, submits, deletes and decides departmental requests, and takes approvals back. Plain edits
 * go through the actions of the shared hr_requests table; decisions call server procedures inside
 * its changeRow and pass on the row that comes back. There are two steps, the department's and the
 * final one, and the approving function of each does more around the call, such as opening a chat
 * or asking how an advance is paid. Where a decision yields null, what would follow it is skipped.
 */
import { supabase } from '../foundation/backend/client'
import { takePosted } from '../foundation/backend/postedDocument'
import type { HrRequest, NewRow, Procedures } from '../foundation/backend/schema'
import { sharedTables } from '../foundation/backend/sharedTables'
import { addRefusals } from '../foundation/forms/saveMessages'
import { showToast } from '../foundation/kit/notices/toasts'
import { whatsAppLink } from '../foundation/reference/phoneNumbers'
import { typeLabel } from '../foundation/reference/requestTypes'
import { fillTemplate } from '../foundation/text/fillTemplate'
import { storedLang, type Translate } from '../foundation/text/language'
import { apart, ltr } from '../foundation/text/ltr'
import { formatInt, num } from '../foundation/text/numbers'
import { tellLeaveOverlap } from './leaveOverlap'
import { askPayout } from './payout'
import { requestsText } from './texts'

// Runs once, when the module loads, so the codes are registered before a function from here can be
// called.
addRefusals(
  requestsText,
  'request_decided',
  'request_own',
  'request_not_open',
  'advance_employee',
  'advance_recovered',
  'gate_again',
)

const requests = sharedTables.hr_requests.actions

export async function addRequest(request: NewRow<'hr_requests'>) {
  const added = await requests.insertRow(request)
  // A draft isn't filed yet, so overlaps are told only for leave that is past that state. The call
  // is not awaited: the added row goes back without waiting for the answer about overlaps.
  if (added?.type === 'leave' && added.status !== 'draft') tellLeaveOverlap(added.id)
  return added
}

/**
 * Writes nothing but the status, which hands the draft to the department's step.
 */
export const submitRequestDraft = (request: Pick<HrRequest, 'id'>): Promise<boolean> =>
  requests.updateRow(request.id, { status: 'pending_dept' })

export const deleteRequest = (id: string): Promise<boolean> => requests.deleteRow(id)

/**
 * Rejecting and taking back need no more than the id, so callers may pass any object that has one.
 */
type Decided = Pick<HrRequest, 'id'>

/** The word of the department that was asked. The server knows whether it is this user's, and never on a request of his own. */
const decideByDept = (decision: Procedures['decide_request_by_dept']['Args']): Promise<HrRequest | null> =>
  requests.changeRow(async () => {
    const { data, error } = await supabase.rpc('decide_request_by_dept', decision)
    // A failed rpc call reports its error in the result instead of rejecting. Thrown here, it
    // reaches changeRow as a failed change rather than as a null row.
    if (error) throw error
    return data
  })

/** Approves for the department, and offers to tell whoever has the last word. */
export async function approveRequestByDept(request: HrRequest, by: string, t: Translate, remarks = '') {
  const asked = `${typeLabel(t, request.type)} — ${request.requested_by_name ?? ''}`
  const notice = ['طلب جديد بانتظار الاعتماد النهائي:', asked, request.details ?? ''].join('\n')
  const chat = whatsAppLink('', notice)

  // A browser opens tabs only while the press lasts.
  const tab = window.open('', '_blank')
  // The page in the new tab must not reach this window through opener. It is cleared by hand
  // because window.open with noopener returns no handle, and the handle is needed below to close
  // the tab or send it to the chat.
  if (tab) tab.opener = null
  const decided = await decideByDept({ p_id: request.id, p_approved: true, p_by: by, p_remarks: remarks })
  if (!decided) {
    // The tab was opened before the outcome was known, so it goes away again when there is nothing
    // to announce.
    tab?.close()
    return null
  }
  if (request.type === 'leave') tellLeaveOverlap(request.id)
  if (tab) tab.location.href = chat
  else {
    // No tab came, for instance because the browser blocked it. The toast then carries a button,
    // and pressing it is a new press in which the chat may open. No handle is needed this time, so
    // noopener can be used.
    const tell = {
      label: requestsText(storedLang(), 'tell_final'),
      run: () => void window.open(chat, '_blank', 'noopener'),
    }
    showToast(`${requestsText(storedLang(), 'awaits_final')}: ${apart(asked)}`, 'success', [tell])
  }
  return decided
}

export const rejectRequestByDept = ({ id }: Decided, by: string, remarks = '') =>
  decideByDept({ p_id: id, p_approved: false, p_by: by, p_remarks: remarks })

/**
 * The last word on a request. Approved, it is carried out with that: an advance is paid, and material taken, also where the
 * shelf had less.
 */
const decideRequest = (decision: Procedures['decide_request']['Args']): Promise<HrRequest | null> =>
  requests.changeRow(async () => {
    const { document, items } = takePosted(await supabase.rpc('decide_request', decision))
    const lang = storedLang()
    // A quantity below zero is what the shelf lacked: of items at 4, 0 and -3 only the last is
    // named. If none is below zero the joined text is empty and no toast appears. The toast only
    // informs; the decided request is returned either way.
    const missing = items
      .filter(({ qty }) => num(qty) < 0)
      .map(({ name, qty }) => `${apart(name)} (${ltr(formatInt(qty))})`)
      .join(lang === 'ar' ? '، ' : ', ')
    if (missing) showToast(fillTemplate(requestsText(lang, 'below_zero'), { items: missing }))
    return document
  })

export async function approveRequestFinal({ id, type, amount, ...about }: HrRequest, by: string) {
  const to = { id: about.employee_id, name: about.employee_name }
  // Only an advance with an amount above zero asks how it is paid out. For other requests payout
  // is undefined, which is not the same as the null checked next.
  const payout = type === 'advance' && num(amount) > 0 ? await askPayout(to, num(amount)) : undefined
  // Null from askPayout ends the approval before anything is sent, and the caller sees it as
  // nothing decided.
  if (payout === null) return null
  const paid = payout && { p_paid_by: payout.method, p_terminal: payout.terminal }
  // Spreading an undefined paid adds no keys, so a request without a payout is sent without
  // p_paid_by and p_terminal.
  const decided = await decideRequest({ p_id: id, p_approved: true, p_by: by, ...paid })
  if (decided?.type === 'leave') tellLeaveOverlap(id)
  return decided
}

/**
 * The final step sends its words as p_reason, whereas the department's rejection sends them as
 * p_remarks.
 */
export const rejectRequestFinal = ({ id }: Decided, by: string, reason = '') =>
  decideRequest({ p_id: id, p_approved: false, p_by: by, p_reason: reason })

/** Takes back what was approved by mistake, with its money. */
export const takeBackRequest = ({ id }: Decided, by: string, reason: string): Promise<HrRequest | null> =>
  requests.changeRow(
    async () => takePosted(await supabase.rpc('take_back_request', { p_id: id, p_by: by, p_reason: reason })).document,
  )
