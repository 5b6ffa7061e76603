/*
 * Carries out what a user does with requests, from filing and deciding to fulfilling them and
 * saving their types. The procedures that change a request are called through tried, which gives
 * back their data, or tells the user of a refusal and gives back null; each method turns that into
 * what its caller expects. The final approval of an advance asks how it is paid before anything is
 * sent, whereas the overlap of leaves is only looked at after the server has accepted. Writes
 * raise requestsVersion, which makes the hooks that watch it read again.
 */
import { useMemo } from 'react'
import { supabase } from '../foundation/backend/client'
import { thenShow, untilAnswered } from '../foundation/backend/lostAnswers'
import { sharedTables } from '../foundation/backend/sharedTables'
import { addRefusals, failureReason, tellFailure } from '../foundation/forms/saveMessages'
import { showToast } from '../foundation/kit/notices/toasts'
import { createStore } from '../foundation/store'
import { storedLang } from '../foundation/text/language'
import { num } from '../foundation/text/numbers'
import { useWorkspace } from '../foundation/workspace'
import type { RequestActions } from './answers'
import { validateRequestDraft, validateRequestFlow } from './drafts'
import { tellLeaveOverlap } from './leaveOverlap'
import { askPayout } from './payout'
import { requestsText } from './texts'

addRefusals(
  requestsText,
  'request_own',
  'request_not_open',
  'request_decided_meanwhile',
  'request_reason',
  'request_type_gone',
  'request_title',
  'request_amount',
  'advance_employee',
  'request_dates',
  'gate_again',
)

/** Counts what was done here. Whatever shows requests asks the server anew with each count. */
export const requestsVersion = createStore({ writes: 0 })
const written = () => requestsVersion.set({ writes: requestsVersion.get().writes + 1 })

interface Answer<Data> {
  data: Data
  error: { code?: string; message: string } | null
}

/** What the server answered, or null once the user was told why it refused: somebody else may have been first. */
async function tried<Data>(ask: () => PromiseLike<Answer<Data>>): Promise<Data | null> {
  // The request is handed over uncalled, so it starts inside untilAnswered. Callers take null for
  // a refusal, so a procedure called this way has to return something other than null when it
  // succeeds.
  const { data, error } = await thenShow(untilAnswered(ask), written)
  if (!error) return data
  tellFailure(error)
  return null
}

/** A row that was sent before has the same id, or is the one of its request: it is there. */
const isStored = (error: Answer<unknown>['error']) => error?.code === '23505'

const actionsOf = (actorName: string): RequestActions => ({
  async create(values, { submit }) {
    const { errors } = validateRequestDraft(values)
    if (errors.length > 0) {
      showToast(`⚠️ ${errors.join(',')}`)
      return null
    }
    // The name comes after the spread, so it replaces any requester_name among the values.
    const p_request = { ...values, requester_name: actorName }
    const filed = await tried(() => supabase.rpc('create_request', { p_request, p_submit: submit }))
    if (!filed) return null
    if (filed.refusal) showToast(`⚠️ ${failureReason(new Error(filed.refusal))}`)
    // Taken from the status that came back, not from "submit": a request can be filed while its
    // submission is refused. It then returns as a draft with submitted false, and the toast has
    // given the reason.
    const submitted = filed.request.status !== 'draft'
    if (submitted && filed.request.type_code === 'leave') tellLeaveOverlap(filed.request.id)
    return { request: filed.request, submitted }
  },

  async submit({ id, type_code }) {
    const sent = await tried(() => supabase.rpc('submit_request', { p_request_id: id }))
    if (sent && type_code === 'leave') tellLeaveOverlap(id)
    return sent !== null
  },

  async act({ id, current_stage, type_code, amount, stages_snapshot, ...about }, decision, remarks) {
    // Stages count from 0, so with three of them only an approval at stage 2 pays. At stage 0 or 1
    // it merely passes the advance on, and nobody is asked about money.
    const pays = type_code === 'advance' && decision === 'approved' && current_stage === stages_snapshot.length - 1
    const to = { id: about.requester_employee_id, name: about.requester_name }
    const payout = pays && num(amount) > 0 ? await askPayout(to, num(amount)) : undefined
    // Null means that the user backed out of the payout question, so nothing is sent. Undefined
    // means that there was nothing to ask, and the decision goes ahead; a test for any falsy value
    // would stop those decisions too.
    if (payout === null) return null
    const decided = await tried(() =>
      supabase.rpc('act_on_request', {
        p_request_id: id,
        p_decision: decision,
        p_remarks: remarks.trim() || null,
        p_actor_name: actorName,
        p_stage: current_stage,
        ...(payout && { p_paid_by: payout.method, p_terminal: payout.terminal }),
      }),
    )
    if (decided && decision === 'approved' && type_code === 'leave') tellLeaveOverlap(id)
    return decided
  },

  cancel: async ({ id }, reason) =>
    (await tried(() => supabase.rpc('cancel_request', { p_request_id: id, p_reason: reason || null }))) !== null,

  // Goes round tried: the count stays as it is, and a failure is returned as an invalid result
  // with its message, for the caller to show.
  async verify(code) {
    const { data, error } = await supabase.rpc('verify_request_approval', { p_code: code })
    return error ? { valid: false, reason: 'error', message: failureReason(error) } : data
  },

  async fulfill({ id }, outcome, note) {
    const row = { request_id: id, outcome, note: note.trim() || null, done_by: actorName }
    // Not through tried, which would report a duplicate as a failure before the stored outcome
    // could be compared.
    const filing = untilAnswered(() => supabase.from('request_fulfillments').insert(row))
    const { error } = await thenShow(filing, written)
    if (!error) return true
    if (isStored(error)) {
      // The first answer got lost, or a colleague was first, perhaps with the other outcome.
      const { data } = await supabase.from('request_fulfillments').select('outcome').eq('request_id', id).maybeSingle()
      // The same outcome counts as success, whoever recorded it. A different one, or a row that
      // can't be read back, ends in the toast and false.
      if (data?.outcome === outcome) return true
      showToast(requestsText(storedLang(), 'request_done_meanwhile'))
    } else tellFailure(error)
    return false
  },

  drop: async ({ id }) =>
    (await tried(() => supabase.rpc('drop_fulfilled', { p_request_id: id, p_by: actorName }))) !== null,

  async addNote({ id }, { body, ...note }) {
    // Trimmed before it is cut, so that leading blanks don't use up the 2000 characters. A note of
    // blanks alone is not sent.
    const text = body.trim().slice(0, 2000)
    if (!text) return null
    const row = { ...note, request_id: id, body: text, created_by: actorName }
    const { error } = await supabase.from('request_notes').insert(row)
    // Raised before the error is looked at, so a note that turns out to be stored already also
    // makes the lists read again.
    written()
    if (!error || isStored(error)) return row
    tellFailure(error)
    return null
  },

  async saveType({ id, code, ...type }) {
    const { errors, stages } = validateRequestFlow(type.stages)
    if (errors.length > 0) {
      showToast(`⚠️ ${errors.join(',')}`)
      return false
    }
    const { insertRow, updateRow } = sharedTables.request_types.actions
    // A type is active unless the value is exactly false, so a missing one saves as true. The
    // stages come last, so the validated ones replace those of the form.
    const saved = { ...type, active: type.active !== false, stages }
    // An update leaves the code out, since requests point to their type by it. Only a new type
    // sends one.
    return id ? updateRow(id, saved) : (await insertRow({ code, ...saved })) !== null
  },
})

export function useRequestActions(): RequestActions {
  const { actorName } = useWorkspace()
  // The same object is kept until the name changes, so components can depend on it without running
  // again at each render.
  return useMemo(() => actionsOf(actorName), [actorName])
}
