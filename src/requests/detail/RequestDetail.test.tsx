/*
 * Renders `RequestDetail` with made-up details and checks which controls each kind of reader is
 * offered, and what holds a decision back. `open` builds the request, shows it and returns the
 * `act` spy together with the controls found. The table compares only those controls; the later
 * tests type and click on the screen that `open` left behind.
 */
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { OWNER_NAME } from '../../foundation/text/names'
import type { RequestActions, RequestDetails, RequestNote } from '../answers'
import { RequestDetail } from './RequestDetail'

/**
 * The body repeats the id, and `reply_to` names the note that is answered.
 */
const note = (id: string, kind: RequestNote['kind'], reply_to: string | null = null) => ({
  ...{
    id,
    kind,
    reply_to,
    request_id: 'r',
    body: id,
    party: null,
    due_at: null,
    created_by: 'Huda',
    created_by_dept: 'hr',
  },
  created_at: '2026-10-01T09:00:00Z',
})
/**
 * One question has its answer and one is still open, so the requester is offered a single reply
 * field.
 */
const NOTES = [note('first', 'info_request'), note('second', 'info_request'), note('answer', 'info_reply', 'first')]
/**
 * The authority unless a test gives another: this reader may not decide.
 */
const OTHERS = { ok: false, reason: 'not_authorised' } as const

/**
 * `changes` replaces fields of the details, while the status belongs to the request and the
 * oversight is a prop of its own.
 */
function open(changes: Partial<RequestDetails>, status = 'in_progress', oversight = false) {
  const request = {
    ...{ id: 'r', number: 'REQ-2026-000001', type_code: 'chairs', title: 'Chairs', requester_name: 'Ali', status },
    ...{ amount: null, payload: {}, current_stage: 0, created_at: '2026-10-01T08:00:00Z', submitted_at: null },
    stages_snapshot: [{ key: 'hr', department: 'hr', label_ar: '', label_en: '' }],
  }
  // The cast goes through `object` because the fixture isn't a complete `RequestDetails`.
  const details = {
    ...{ request, type: null, steps: [], approvals: [], notes: NOTES, fulfillment: null },
    ...{ is_mine: false, may_cancel: false, may_drop: false, authority: OTHERS, ...changes },
  } as object as RequestDetails
  const act = vi.fn<RequestActions['act']>(async () => null)
  const actions = { act } as object as RequestActions
  show(<RequestDetail {...{ details, oversight, actions }} settings={null} onDone={vi.fn()} />)
  const parts = [
    'req-submit',
    'req-cancel',
    'req-print',
    'req-actions',
    'req-ask',
    'req-delay',
    'req-reply-text',
    'req-notes-off',
  ]
  // One entry for each element found, so a control shown twice would be listed twice. The order is
  // that of `parts`, not of the page, and `slice(4)` drops "req-": "req-ask" becomes "ask".
  return { act, offered: parts.flatMap(part => screen.queryAllByTestId(part).map(() => part.slice(4))) }
}

// Each row has a name, the arguments for `open` and the controls expected; left out arguments mean
// a request in progress without oversight.
test.each<[string, Parameters<typeof open>, string[]]>([
  ['a draft is sent or given up by its writer', [{ is_mine: true, may_cancel: true }, 'draft'], ['submit', 'cancel']],
  [
    'the requester answers what is still asked, once',
    [{ is_mine: true, may_cancel: true }],
    ['cancel', 'print', 'delay', 'reply-text'],
  ],
  [
    'whoever decides can ask first',
    [{ authority: { ok: true, actorDepartment: 'hr' } }],
    ['print', 'actions', 'ask', 'delay'],
  ],
  [
    'a delay is explained where there is one, or a question',
    [{ authority: { ok: true, actorDepartment: 'hr' }, notes: [] }],
    ['print', 'actions', 'ask'],
  ],
  ['others only read', [{}], ['print']],
  [
    'nothing is asked where no answer can be kept',
    [{ authority: { ok: true, actorDepartment: 'hr' }, notes: null }],
    ['print', 'actions', 'notes-off'],
  ],
  ['the oversight asks as well', [{ notes: [] }, 'in_progress', true], ['print', 'ask', 'delay']],
  ['nothing is asked about what is closed', [{ is_mine: true }, 'approved', true], ['print']],
])('%s', (_, opened, offered) => {
  expect(open(...opened).offered).toEqual(offered)
})

// Clearing the note must free the decision again, so both directions are checked.
test('a decision waits for the note that is typed beside it, which would go with the request', () => {
  open({ authority: { ok: true, actorDepartment: 'hr' } })
  type('req-ask-text', 'Which colour?')
  expect(field('req-approved').disabled).toBe(true)
  expect(field('req-actions').textContent).toContain('isn’t sent yet')
  type('req-ask-text', '')
  expect(field('req-approved').disabled).toBe(false)
})

// The button is disabled until a reason is typed, and that reason has to reach `act` as its third
// argument.
test('nothing is rejected without its reason', () => {
  const { act } = open({ authority: { ok: true, actorDepartment: 'hr' } })
  expect(field('req-rejected').disabled).toBe(true)
  type('req-reason', 'No budget')
  click('req-rejected')
  expect(act).toHaveBeenCalledWith(expect.objectContaining({ id: 'r' }), 'rejected', 'No budget')
})

// The step carries the stored `OWNER_NAME`, and both the workflow and the timings have to show it
// as the word "Owner". Its `stage_index` of 0 points at the only stage in the snapshot.
test('the owner who decided is called so in the language of the page', () => {
  const decision = {
    ...{ stage_index: 0, status: 'approved', acted_by_name: OWNER_NAME },
    acted_at: '2026-10-02T08:00:00Z',
  }
  open({ steps: [{ request_id: 'r', ...decision }] as RequestDetails['steps'] }, 'approved')
  expect(screen.getByTestId('req-workflow').textContent).toContain('Owner')
  expect(screen.getByTestId('req-timings').textContent).toContain('Owner')
})
