/*
 * Follows requests through their whole life: filing, deciding stage by stage, payment, fulfilment,
 * notes, verification codes, lists and oversight figures. Each test gets a new owner with seven
 * staff members and two request types, so selects through a caller need no filter. Most steps go
 * through `call`, which runs a database procedure as a given user, while `db.query` is kept for
 * rows and forgeries that no user could write. One test compares the server's lists and rights
 * with the functions that the page uses for the same rules.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { RequestType, WorkflowRequest } from '../../../src/foundation/backend/schema'
import type { ListedRequest, RequestDetails } from '../../../src/requests/answers'
import {
  awaitingMyApproval,
  canActOnRequest,
  canEditRequest,
  fulfilmentQueue,
  isRequester,
  overdueRequests,
  type RequestViewer,
  visibleRequests,
} from '../../../src/requests/workflow'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
let staff: Record<'sara' | 'hr' | 'finance' | 'both' | 'namesake' | 'manager' | 'overseer', User>
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

/**
 * Marks what a caller has no right to. Requests that are in the wrong state for a step are refused
 * with named messages instead.
 */
const refused = { code: '42501' }
const idOf = (name: string) => `${name} ${owner.id}`
/**
 * `flow('hr', 'finance')` gives the keys 'hr0' and 'finance1'; the position keeps keys apart when
 * a department comes twice.
 */
const flow = (...departments: string[]) =>
  departments.map((department, at) => ({ key: `${department}${at}`, department }))

// A new owner for each test also means that request numbers start again at 000001, which some
// tests rely on.
beforeEach(async () => {
  owner = await newOwner(db)
  // Writes the same permissions to the employee and to the login. The PIN is the one that the test
  // of the shared screen types in.
  const hire = async (key: string, name: string, permissions: object = {}, is_admin = false) => {
    await owner.query(
      `insert into employees (id, name, job_title, department, login_pin, permissions) values ($1, $2, $3, 'Office', '1234', $4)`,
      [idOf(key), name, `${key} title`, { ver: 2, ...permissions }],
    )
    return newStaff(db, owner, { staff_id: idOf(key), permissions: { ver: 2, ...permissions }, is_admin })
  }
  // Sara may approve for hr herself, so a refusal on her own request can't come from a lack of
  // that right. The namesake shares her name and nothing else, which exposes any rule that goes by
  // names.
  staff = {
    sara: await hire('sara', 'Sara', { approvals: ['hr'] }),
    hr: await hire('hr', 'Huda', { approvals: ['hr'] }),
    finance: await hire('finance', 'Faisal', { approvals: ['finance'] }),
    both: await hire('both', 'Badr', { approvals: ['hr', 'finance'] }),
    namesake: await hire('namesake', 'Sara'),
    manager: await hire('manager', 'Maha', {}, true),
    overseer: await hire('overseer', 'Omar', { grants: ['requests.oversight'] }),
  }
  // The advance has three stages and is carried out by hr. The other type has one stage and is
  // carried out by finance, a department that doesn't approve it.
  await addType('advance', flow('hr', 'finance', 'owner'), 'hr')
  await addType('other', flow('hr'), 'finance')
})

/**
 * The code serves as both names too. `beforeEach` above may use this constant because hooks run
 * after the whole module has been evaluated.
 */
const addType = (code: string, stages: object[], target_module = 'none') =>
  owner.query('insert into request_types (code, name_ar, name_en, target_module, stages) values ($1, $1, $1, $2, $3)', [
    code,
    target_module,
    stages,
  ])

/**
 * Calls a procedure with named arguments: `{ p_id: x }` for 'request_detail' becomes `select
 * to_jsonb(request_detail(p_id => $1)) as answer`. The procedure and the argument names are put in
 * as text, so they must be literals of the tests; the values travel as parameters in the same
 * order.
 */
async function call<Answer>(user: User, procedure: string, args: Record<string, unknown>): Promise<Answer> {
  const names = Object.keys(args)
  const [{ answer }] = await user.query<{ answer: Answer }>(
    `select to_jsonb(${procedure}(${names.map((name, at) => `${name} => $${at + 1}`)})) as answer`,
    Object.values(args),
  )
  return answer
}

interface Request {
  id: string
  number: string
  status: string
  current_stage: number
  requester_name: string
}
/**
 * `changes` is spread last and replaces any default, the id included. With `submit` false the
 * request stays a draft.
 */
const file = async (by: User, changes: object = {}, submit = true) => {
  const values = { id: randomUUID(), type_code: 'advance', title: 'Rent', amount: 900, ...changes }
  const { request } = await call<{ request: Request }>(by, 'create_request', { p_request: values, p_submit: submit })
  return request
}
/**
 * Without `p_stage` in `more` the decision falls on the stage that the request has reached; with
 * it the caller says which stage he saw.
 */
const act = (by: User, { id }: { id: string }, p_decision = 'approved', more: object = {}) =>
  call<{ request: Request; approval: { verify_code: string; approver_name: string; approver_department: string } }>(
    by,
    'act_on_request',
    { p_request_id: id, p_decision, ...more },
  )
const listed = async (by: User, p_list: string) =>
  (await call<{ rows: { id: string }[] }>(by, 'requests_page', { p_list })).rows.map(({ id }) => id)

test('an advance passes three desks in order, is paid once with the last word, and waits to be carried out once', async () => {
  const { sara, hr, finance, manager } = staff
  const request = await file(sara)
  expect(request).toMatchObject({ requester_name: 'Sara', status: 'in_progress' })
  expect(request.number).toMatch(/^REQ-\d{4}-000001$/)
  // Counts what waits for hr, finance, the manager and Sara, in that order. The manager, as an
  // admin, sees the request at each stage. Sara has the right for hr but never sees her own.
  const desks = async () =>
    Promise.all([hr, finance, manager, sara].map(async user => (await listed(user, 'approvals')).length))

  expect(await desks()).toEqual([1, 0, 1, 0])
  // Finance has a stage in this flow, but not the first one.
  await expect(act(finance, request)).rejects.toMatchObject(refused)
  await act(hr, request)
  expect(await desks()).toEqual([0, 1, 1, 0])
  await act(finance, request)
  expect(await desks()).toEqual([0, 0, 1, 0])
  // Two of three approvals have been given, and nothing is paid before the last.
  expect(await owner.query('select from cashbox')).toHaveLength(0)
  // The name sent along is ignored and the remark is trimmed. The department is that of the stage,
  // 'owner', not one of the manager's own.
  const last = await act(manager, request, 'approved', { p_remarks: ' Fine ', p_actor_name: 'The king' })
  expect(last.request.status).toBe('approved')
  expect(last.approval).toMatchObject({
    ...{ approver_name: 'Maha', approver_title: 'manager title', approver_department: 'owner', remarks: 'Fine' },
  })
  // Once the last stage is decided even the owner comes too late, and the requester can't take it
  // back.
  await expect(act(owner, request)).rejects.toThrow('request_decided_meanwhile')
  await expect(call(sara, 'cancel_request', { p_request_id: request.id })).rejects.toThrow('request_not_open')

  // Money that leaves the cashbox is stored as a negative amount, tied to the request and to the
  // employee.
  expect(
    await owner.query('select amount::int, method, document_kind, document_id, party_kind, party_id from cashbox'),
  ).toEqual([
    {
      ...{ amount: -900, method: 'cash', document_kind: 'requests', document_id: request.id },
      ...{ party_kind: 'employee', party_id: idOf('sara') },
    },
  ])
  expect(await owner.query('select event_type, entity_id, payload from domain_events')).toEqual([
    {
      event_type: 'request.approved',
      entity_id: request.id,
      payload: {
        ...{ target_module: 'hr', number: request.number, type_code: 'advance', amount: 900, requester_name: 'Sara' },
      },
    },
  ])

  const fulfil = (by: User) =>
    by.query("insert into request_fulfillments (request_id, outcome, done_by) values ($1, 'done', 'X')", [request.id])
  // Who carries a request out follows from the type's target module, hr here; finance approved it
  // and still has nothing to fulfil.
  expect([await listed(hr, 'fulfil'), await listed(finance, 'fulfil')]).toEqual([[request.id], []])
  await expect(fulfil(finance)).rejects.toMatchObject(refused)
  await fulfil(hr)
  // The owner has the right to do this, so what stops him is the unique constraint (23505): a
  // request is fulfilled once.
  await expect(fulfil(owner)).rejects.toMatchObject({ code: '23505' })
  expect(await listed(hr, 'fulfil')).toEqual([])
  // 'X' was sent as the name, and the server put the caller's in its place.
  expect(await owner.query('select done_by, target_module from request_fulfillments')).toEqual([
    { done_by: 'Huda', target_module: 'hr' },
  ])
})

test('nobody says of his own advance that it was never paid out', async () => {
  const { hr, finance, manager, both } = staff
  const own = await file(hr)
  // `both` stands in for hr at the first stage, because the requester can't approve his own
  // advance.
  for (const by of [both, finance, manager]) await act(by, own)
  const takeBack = (by: User) =>
    by.query("insert into request_fulfillments (request_id, outcome, done_by) values ($1, 'not_applicable', 'X')", [
      own.id,
    ])
  // He has the right to fulfil requests for hr, so the refusal is about this request being his
  // own. Otherwise he could keep the money and have it booked back.
  await expect(takeBack(hr)).rejects.toThrow('request_own')
  await takeBack(both)
  // The payment of -900 stays and an entry of 900 balances it.
  expect(await owner.query('select sum(amount)::int as left from cashbox')).toEqual([{ left: 0 }])
})

test('nobody decides on a request of his own but the owner, and nobody acts for another', async () => {
  const { sara, hr, namesake, manager } = staff
  const request = await file(sara)
  await expect(act(sara, request)).rejects.toThrow('request_own')
  // Being an admin doesn't help with a request of one's own; the owner is the exception, at the
  // end of this test.
  const own = await file(manager)
  await expect(act(manager, own)).rejects.toThrow('request_own')
  const stranger = await newOwner(db)
  for (const other of [stranger, namesake]) await expect(act(other, request)).rejects.toMatchObject(refused)
  // A rejection needs a reason, and blanks don't count as one.
  await expect(act(hr, request, 'rejected', { p_remarks: '  ' })).rejects.toThrow('request_reason')

  const draft = await file(sara, {}, false)
  // A draft belongs to its requester alone: neither an approver, an admin nor the owner can send
  // it off or withdraw it.
  for (const other of [namesake, hr, manager, owner, stranger]) {
    await expect(call(other, 'submit_request', { p_request_id: draft.id })).rejects.toMatchObject(refused)
    await expect(call(other, 'cancel_request', { p_request_id: draft.id })).rejects.toMatchObject(refused)
  }
  // The name is truly hers, but the employee id belongs to the other Sara.
  await expect(
    namesake.query(
      "insert into requests (type_code, title, requester_name, requester_employee_id) values ('other', 'A', 'Sara', $1)",
      [idOf('sara')],
    ),
  ).rejects.toMatchObject(refused)
  // What the server keeps for itself no page says.
  await namesake.query(
    `insert into requests (type_code, title, requester_name, number, stages_snapshot, carried_out)
     values ('other', 'A', 'Boss', 'REQ-1', '[{"key": "x", "department": "owner"}]', true)`,
  )
  // The sent name, number, stages and mark of fulfilment are replaced without an error, unlike a
  // foreign employee id or a status, which are refused.
  expect(await namesake.query('select requester_name, number, stages_snapshot, carried_out from requests')).toEqual([
    { requester_name: 'Sara', number: expect.stringMatching(/-00\d+$/), stages_snapshot: [], carried_out: false },
  ])
  // A request can't be inserted as already approved, which would go round the stages.
  await expect(
    namesake.query(
      "insert into requests (type_code, title, requester_name, status) values ('other', 'A', 'B', 'approved')",
    ),
  ).rejects.toMatchObject(refused)
  // Renamed, she still is who she is.
  await owner.query("update employees set name = 'Sarah' where id = $1", [idOf('sara')])
  await call(sara, 'submit_request', { p_request_id: draft.id })
  // Her request and her draft, found by employee id although her name has changed since. The
  // namesake, who still bears the old name, gets just the one of her own.
  expect(await listed(sara, 'mine')).toHaveLength(2)
  expect(await listed(namesake, 'mine')).toHaveLength(1)

  const ownersOwn = await file(owner, { type_code: 'other', requester_name: 'Owner' })
  expect((await act(owner, ownersOwn)).request.status).toBe('approved')
  expect(await listed(owner, 'mine')).toEqual([ownersOwn.id])
})

test('at a shared screen whoever gave his PIN in this session acts with his own rights', async () => {
  // The owner's login stays the same; the header tells which employee stands at the screen.
  // `unlock` checks that person's PIN beforehand, and without it the header counts for nothing.
  const atScreen = (name: string): User['caller']['headers'] => ({ 'x-employee': idOf(name) })
  const unlock = (name: string) => owner.query("select staff_gate_verify_pin($1, '1234')", [idOf(name)])
  await unlock('sara')
  await unlock('hr')
  owner.caller.headers = atScreen('sara')
  const request = await file(owner, { requester_name: 'The owner' })
  // The requester is whoever is at the screen, not the name that was sent.
  expect(request.requester_name).toBe('Sara')
  // Hr has been unlocked too, yet `p_actor_id` doesn't change who acts: it is still Sara, on her
  // own request.
  await expect(act(owner, request, 'approved', { p_actor_id: idOf('hr') })).rejects.toThrow('request_own')
  // With an employee at the screen the owner's own rights are out of reach, although the session
  // is his.
  await expect(call(owner, 'ensure_default_request_types', {})).rejects.toMatchObject(refused)
  // Finance never gave a PIN in this session, so he is sent back to the gate.
  owner.caller.headers = atScreen('finance')
  await expect(act(owner, request)).rejects.toThrow('gate_again')
  owner.caller.headers = atScreen('hr')
  expect((await act(owner, request)).approval).toMatchObject({ approver_name: 'Huda', approver_department: 'hr' })
  // The request has moved on to finance, where hr has no say.
  await expect(act(owner, request)).rejects.toMatchObject(refused)
})

test('a decision that is sent again finds itself, and none falls on a stage that its maker did not see', async () => {
  const { sara, both, hr } = staff
  const request = await file(sara)
  const first = await act(both, request, 'approved', { p_stage: 0 })
  // The same person, stage and decision give back the first answer whole, code included. The stage
  // matters: `both` may also approve for finance, so without it a repeat could have decided the
  // next stage.
  expect(await act(both, request, 'approved', { p_stage: 0 })).toEqual(first)
  // A colleague who is late for the same stage learns who decided it; the Arabic words say that
  // Badr did.
  await expect(act(hr, request, 'approved', { p_stage: 0 })).rejects.toThrow('request_decided_meanwhile: قرّر Badr')
  // Stage 2 has not been reached yet, as the request stands at 1.
  await expect(act(both, request, 'approved', { p_stage: 2 })).rejects.toThrow('request_not_open')
  // A rejection leaves `current_stage` where it happened, and the remark becomes the reason.
  expect((await act(both, request, 'rejected', { p_stage: 1, p_remarks: 'Too much' })).request).toMatchObject({
    ...{ status: 'rejected', current_stage: 1, rejection_reason: 'Too much' },
  })
  await expect(call(sara, 'cancel_request', { p_request_id: request.id })).rejects.toThrow('request_not_open')
  expect(await owner.query('select from cashbox')).toHaveLength(0)
})

test('requests go on by the stages that they began with', async () => {
  const request = await file(staff.sara, { type_code: 'other' })
  // Switches the type off and gives it two other stages, neither of them for hr, while a request
  // is under way.
  await owner.query("update request_types set active = false, stages = $1 where code = 'other'", [
    flow('finance', 'owner'),
  ])
  // The request kept its own copy of the stages, so hr's single approval still completes it.
  expect((await act(staff.hr, request)).request.status).toBe('approved')
  // An unknown department breaks a check constraint (23514), so no type can get a stage that
  // belongs to nobody.
  await expect(owner.query('update request_types set stages = $1', [flow('kitchen')])).rejects.toMatchObject({
    code: '23514',
  })
})

test('a form that is sent again files one request, and what cannot be sent stays a draft', async () => {
  const { sara } = staff
  const id = randomUUID()
  await file(sara, { id })
  // The same id with the same content is taken as a repeat. With another amount it is an error,
  // since a silent success would hide that the change was not stored.
  expect(await file(sara, { id })).toMatchObject({ status: 'in_progress' })
  await expect(file(sara, { id, amount: 9000 })).rejects.toThrow('already_saved')
  await expect(file(staff.hr, { id })).rejects.toThrow()

  // Each form also claims to be approved and to have the number 'X'; neither may be believed.
  const sent = (values: object) =>
    call<{ request: Request & { payload: object }; refusal: string }>(sara, 'create_request', {
      p_request: { id: randomUUID(), title: 'A', status: 'approved', number: 'X', ...values },
      p_submit: true,
    })
  // A form that can't be submitted is kept as a draft, with the reason beside it. Its number is
  // the second, so the repeats and refusals above used none up.
  expect(await sent({ type_code: 'gone' })).toMatchObject({
    request: { status: 'draft', number: expect.stringMatching(/-000002$/) },
    refusal: expect.stringContaining('request_type_gone'),
  })
  expect((await sent({ type_code: 'advance', amount: 0 })).refusal).toContain('request_amount')
  await addType('leave', flow('hr'))
  const leave = { type_code: 'leave', payload: { date_from: '2026-03-01', date_to: '2026-03-05', days: 99 } }
  // The 99 days that were sent are counted anew: 1 to 5 March is 5, with both ends included.
  expect((await sent(leave)).request).toMatchObject({ status: 'in_progress', payload: { days: 5 } })
  // An end before its start, two words that PostgreSQL itself would read as dates, and a day that
  // doesn't exist.
  for (const [date_from, date_to] of [
    ['2026-03-05', '2026-03-01'],
    ['today', 'tomorrow'],
    ['2026-02-30', '2026-03-01'],
  ]) {
    expect((await sent({ ...leave, payload: { date_from, date_to } })).refusal).toContain('request_dates')
  }
  // A blank title is an error and not a refusal beside a draft.
  await expect(sent({ type_code: 'other', title: ' ' })).rejects.toThrow('request_title')
})

test('the code beside a decision tells whether anything was changed since', async () => {
  const { sara, hr, finance, manager, namesake } = staff
  const request = await file(sara)
  // The elements are evaluated in order, so each approval is finished before the next stage is
  // decided; `codes[1]` is that of finance.
  const codes = [
    (await act(hr, request)).approval.verify_code,
    (await act(finance, request)).approval.verify_code,
    (await act(manager, request)).approval.verify_code,
  ]
  // By default the namesake asks, who has no part in the request: holding the code is enough
  // within the company.
  const verify = (code: string, by = namesake) =>
    call<Record<string, unknown>>(by, 'verify_request_approval', { p_code: code })
  const intact = { valid: true, content_unchanged: true, chain_intact: true, record_intact: true }
  expect(await verify(codes[1].toLowerCase())).toMatchObject({
    ...intact,
    ...{ approver_name: 'Faisal', decision: 'approved', request_number: request.number, requester_name: 'Sara' },
  })
  // Another company gets 'not_found', so the code doesn't reveal that it exists elsewhere.
  expect(await verify(codes[0], await newOwner(db))).toEqual({ valid: false, reason: 'not_found' })

  // `%s` is replaced by the SET clause. The forgeries add `and request_id = $1` because each
  // statement is given one parameter and has to use it.
  const whose = (stage: number) =>
    `update request_approvals set %s where request_id = '${request.id}' and stage_index = ${stage}`
  // Each is checked with the code of stage 1. Touching what the request says spoils the content,
  // touching that very approval spoils the record, and touching its neighbours or the status
  // spoils the chain. `2 - stage_index` swaps stages 0 and 2 and leaves 1 in place, so the record
  // holds while the chain breaks; `0 * length($1)` merely uses the parameter.
  const forgeries: [string, Record<string, boolean>][] = [
    ["update requests set title = 'Villa' where id = $1", { content_unchanged: false }],
    ['update requests set amount = 9000 where id = $1', { content_unchanged: false }],
    ["update requests set requester_name = 'Omar' where id = $1", { content_unchanged: false }],
    ["update requests set status = 'rejected' where id = $1", { chain_intact: false }],
    [`${whose(0).replace('%s', "approver_name = 'Omar'")} and request_id = $1`, { chain_intact: false }],
    [`${whose(1).replace('%s', "approver_name = 'Omar'")} and request_id = $1`, { record_intact: false }],
    [`${whose(2).replace('%s', "decision = 'rejected'")} and request_id = $1`, { chain_intact: false }],
    [
      'update request_approvals set stage_index = 2 - stage_index + 0 * length($1)',
      { record_intact: true, chain_intact: false },
    ],
    ['delete from request_approvals where request_id = $1 and stage_index = 2', { chain_intact: false }],
  ]
  for (const [forgery, found] of forgeries) {
    // The forgery runs with the rights of the database connection, and the role and claims of the
    // owner are set only afterwards to ask for the verdict. `set local` lasts until the
    // transaction ends, so the rollback takes back both the role and the forgery, and the next one
    // meets an intact request.
    await db.exec('begin')
    await db.query(forgery, [request.id])
    await db.exec(
      `set local role authenticated; set local request.jwt.claims = '${JSON.stringify(owner.caller.claims)}'`,
    )
    const { rows } = await db.query<{ answer: object }>('select verify_request_approval($1) as answer', [codes[1]])
    await db.exec('rollback')
    // The statement stands on both sides so that a failure shows which forgery it was.
    expect([forgery, rows[0].answer]).toEqual([forgery, expect.objectContaining({ valid: false, ...found })])
  }
  // After the rollbacks the last code is still valid.
  expect(await verify(codes[2])).toMatchObject(intact)
})

test('a new company gets every kind of request that a tile opens, once', async () => {
  const fresh = await newOwner(db)
  // The second round must neither fail nor add a type; the exact list below would show a double.
  for (let time = 0; time < 2; time++) await call(fresh, 'ensure_default_request_types', {})
  expect((await fresh.query('select code from request_types order by created_at')).map(({ code }) => code)).toEqual([
    ...['advance', 'leave', 'stationery', 'pantry', 'cleaning', 'iqama_card', 'maintenance', 'vehicle'],
  ])
  await expect(call(staff.hr, 'ensure_default_request_types', {})).rejects.toMatchObject(refused)
  // The page knows by this name what is wrong with a second one.
  await expect(addType('advance', flow('hr'))).rejects.toThrow('request_type_code_taken')
})

test('who decides asks, the requester answers, and others see neither', async () => {
  const { sara, hr, finance, namesake, overseer } = staff
  const request = await file(sara, { type_code: 'other' })
  // Claims to be 'Boss' of 'owner' in each note; the returned row tells what was stored instead.
  const note = (by: User, kind: string, reply_to: string | null = null) =>
    by.query(
      `insert into request_notes (id, request_id, kind, body, reply_to, created_by, created_by_dept)
       values ($1, $2, $3, ' Why? ', $4, 'Boss', 'owner') returning id, body, created_by, created_by_dept`,
      [randomUUID(), request.id, kind, reply_to],
    )
  // Sara may approve for hr but is the requester, so she can't ask. Finance carries this type out
  // without deciding on it, the namesake is an outsider, and hr asks but doesn't reply.
  for (const [by, kind] of [
    [sara, 'info_request'],
    [finance, 'info_request'],
    [namesake, 'comment'],
    [hr, 'info_reply'],
  ] as const) {
    await expect(note(by, kind)).rejects.toMatchObject(refused)
  }
  const [question] = await note(hr, 'info_request')
  // Until when an answer is wanted is his to say.
  const until = await hr.query(
    `insert into request_notes (request_id, kind, body, due_at) values ($1, 'comment', 'Soon', '2100-01-01')
     returning due_at = '2100-01-01' as kept`,
    [request.id],
  )
  expect(until).toEqual([{ kept: true }])
  expect(question).toMatchObject({ body: 'Why?', created_by: 'Huda', created_by_dept: 'hr' })
  await note(overseer, 'delay_reason')
  const waits = async () => call(sara, 'requests_inbox', {})
  // The open question counts for Sara and `info_id` leads her to its request.
  expect(await waits()).toMatchObject({ counts: { mine: 1, info: 1 }, info_id: request.id, latest: [{ steps: [{}] }] })
  // A reply has to name the question that it answers; the next call differs in that alone.
  await expect(note(sara, 'info_reply')).rejects.toMatchObject(refused)
  await note(sara, 'info_reply', question.id as string)
  expect(await waits()).toMatchObject({ counts: { info: 0 }, info_id: null })
  const detail = (by: User) => call<{ notes: object[] } | null>(by, 'request_detail', { p_id: request.id })
  // The question, the note with a date, the overseer's reason and the reply make four.
  expect((await detail(hr))?.notes).toHaveLength(4)
  // An outsider gets null instead of an error, and no notes from the table itself.
  expect(await detail(namesake)).toBeNull()
  expect(await namesake.query('select from request_notes')).toEqual([])
})

test('lists and rights are those of the page’s rules, whoever looks at whichever request', async () => {
  // A null stands for a request without an employee behind it.
  const requesters = [null, idOf('sara'), idOf('hr'), idOf('manager')]
  const statuses = ['draft', 'in_progress', 'in_progress', 'approved', 'rejected', 'cancelled']
  const flows = [flow('hr', 'owner'), flow('finance', 'hr'), flow('warehouse'), flow('owner')]
  await addType('chairs', flow('hr'), 'procurement')
  await addType('sale', flow('hr'), 'sales')
  const kinds = ['advance', 'other', 'chairs', 'sale', 'gone']
  // The remainders mix statuses, stages, types, requesters and marks of fulfilment. Requests lie
  // ten minutes apart, so number 30 is five hours old and the limit of five hours has rows on both
  // sides; each third has no limit at all.
  for (let at = 0; at < 240; at++) {
    const stages = flows[at % 4].map(stage => ({ ...stage, sla_hours: at % 3 ? 5 : undefined }))
    // Written past the callers, because a caller's insert can't choose the number, the stages or
    // the status.
    await db.query('insert into requests select * from jsonb_populate_record(null::requests, $1)', [
      {
        ...{
          id: `${at} ${owner.id}`,
          tenant_id: owner.id,
          number: `${at}`,
          title: 'T',
          requester_name: 'Sara',
          payload: {},
        },
        ...{ created_at: new Date(Date.now() - at * 600_000), status: statuses[at % 6], type_code: kinds[at % 5] },
        ...{
          requester_employee_id: requesters[Math.floor(at / 6) % 4],
          stages_snapshot: stages,
          carried_out: at % 7 === 0,
        },
        current_stage: at % stages.length,
      },
    ])
  }
  // Read back as stored, so the page's functions work on the same values as the server.
  const all = (
    await db.query<{ row: WorkflowRequest }>('select to_jsonb(r) as row from requests as r where tenant_id = $1', [
      owner.id,
    ])
  ).rows.map(({ row }) => row)
  const types = await owner.query<RequestType>('select * from request_types')
  const done = all.filter(({ carried_out }) => carried_out).map(({ id }) => ({ request_id: id }))

  // Each viewer is called Sara here, like the requester on each stored row, so a match by name
  // alone would make every request everybody's own.
  const viewer = (name: string, more: Partial<RequestViewer>): RequestViewer => ({
    ...{ employeeId: name && idOf(name), name: 'Sara', title: '', department: '', isAdmin: false, approvalDepts: [] },
    ...{ oversight: false, ...more },
  })
  // The departments that the stored flows use besides the owner's, which an admin may all decide
  // for.
  const everything = { isAdmin: true, oversight: true, approvalDepts: ['hr', 'warehouse', 'finance'] }
  const people: [User, RequestViewer][] = [
    [owner, viewer('', { ...everything, employeeId: null })],
    [staff.manager, viewer('manager', everything)],
    [staff.sara, viewer('sara', { approvalDepts: ['hr'] })],
    [staff.both, viewer('both', { approvalDepts: ['hr', 'finance'] })],
    [staff.namesake, viewer('namesake', {})],
    [staff.overseer, viewer('overseer', { oversight: true })],
  ]
  // Sorted, since these comparisons are about which requests are listed and not about their order.
  const idsOf = (rows: { id: string }[]) => rows.map(({ id }) => id).sort()
  for (const [user, me] of people) {
    // The limit lies above the 240 stored rows, so one page holds the whole list.
    const list = async (p_list: string) =>
      (await call<{ rows: ListedRequest[] }>(user, 'requests_page', { p_list, p_limit: 1000 })).rows
    const seen = await list('all')
    expect(idsOf(seen)).toEqual(idsOf(visibleRequests(all, me)))
    // The server marks a late request with a number in `hours_late`; null means that it isn't
    // late.
    expect(idsOf(seen.filter(({ hours_late }) => hours_late !== null))).toEqual(
      idsOf(overdueRequests(visibleRequests(all, me), [])),
    )
    expect(idsOf(await list('approvals'))).toEqual(idsOf(awaitingMyApproval(all, me)))
    expect(idsOf(await list('fulfil'))).toEqual(idsOf(fulfilmentQueue(all, types, done, me)))
    expect(idsOf(await list('mine'))).toEqual(idsOf(all.filter(request => isRequester(request, me))))
    // Each detail is a call of its own, so a part has to do: 24 rows are one turn of four
    // requesters by six statuses.
    for (const request of all.slice(0, 24)) {
      const detail = await call<RequestDetails | null>(user, 'request_detail', { p_id: request.id })
      // There is nothing to compare for a request that this person may not see.
      if (!detail) continue
      // Takes the stage out of the page's answer, as the server's `authority` is compared without
      // it. The null in front lets it be taken out whether or not the answer has one.
      const { stage: _, ...authority } = { stage: null, ...canActOnRequest(request, me) }
      expect(detail).toMatchObject({ authority, may_cancel: canEditRequest(request, me) })
    }
  }
})

test('overseers see where requests wait, why, and which departments take too long', async () => {
  const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString()
  const stages = [
    { key: 'a', department: 'hr', sla_hours: 10 },
    { key: 'b', department: 'finance', sla_hours: 24, label_en: 'Money' },
  ]
  /** Sent so many hours ago, with its first stage decided after some of them, and its second. */
  const store = async (number: string, status: string, sent: number, ...decided: number[]) => {
    // `store('slow', 'approved', 100, 12, 30)` was sent 100 hours ago, passed its first stage 88
    // hours ago and was decided 70 hours ago. The numbers in `decided` count from the sending, so
    // the second stage took 18 hours.
    const request = {
      ...{
        id: `${number} ${owner.id}`,
        tenant_id: owner.id,
        number,
        type_code: 'other',
        title: 'T',
        requester_name: 'Sara',
      },
      ...{ requester_department: number === 'late' ? '' : 'Office', stages_snapshot: stages, payload: {} },
      ...{ status, current_stage: Math.min(decided.length, 1), carried_out: false, created_at: hoursAgo(sent) },
      ...{ submitted_at: status === 'draft' ? null : hoursAgo(sent) },
      decided_at: ['approved', 'rejected'].includes(status) ? hoursAgo(sent - decided[decided.length - 1]) : null,
    }
    await db.query('insert into requests select * from jsonb_populate_record(null::requests, $1)', [request])
    // The null adds a pending step after the decided ones, and the slice stops at two stages: no
    // decision gives one pending step, one gives an approved and a pending step, two give two
    // approved.
    for (const [stage_index, hours] of [...decided, null].slice(0, 2).entries()) {
      await db.query(
        `insert into request_steps (tenant_id, request_id, stage_index, department, status, acted_at)
         values ($1, $2, $3, $4, $5, $6)`,
        [
          ...[
            owner.id,
            request.id,
            stage_index,
            stages[stage_index].department,
            hours === null ? 'pending' : 'approved',
          ],
          hours === null ? null : hoursAgo(sent - hours),
        ],
      )
    }
    return request.id
  }
  // The id is the text followed by the owner's id, which is how the reply below finds its question
  // as `reply_to`.
  const note = (id: string, request_id: string, kind: string, at: number, more: object = {}) =>
    db.query('insert into request_notes select * from jsonb_populate_record(null::request_notes, $1)', [
      {
        ...{
          id: id + owner.id,
          tenant_id: owner.id,
          request_id,
          kind,
          created_at: hoursAgo(at),
          body: id,
          created_by: 'Huda',
        },
        ...more,
      },
    ])
  await store('draft', 'draft', 5)
  await store('slow', 'approved', 100, 12, 30)
  await store('quick', 'approved', 100, 9, 20)
  await store('no', 'rejected', 50, 5)
  // Passed hr after 6 of its 10 hours and has been with finance for 54, where 24 are allowed.
  const late = await store('late', 'in_progress', 60, 6)
  // Still at its first stage after 15.5 of 10 hours, and nobody gives a reason for it, just
  // questions.
  const asked = await store('asked', 'in_progress', 15.5)
  await store('new', 'in_progress', 2)
  await note('Old reason', late, 'delay_reason', 9)
  await note('New reason', late, 'delay_reason', 8)
  await note('Which?', asked, 'info_request', 3, { due_at: hoursAgo(1) })
  await note('When?', asked, 'info_request', 4)
  await note('Today', asked, 'info_reply', 2, { reply_to: `When?${owner.id}` })

  const { overseer, hr } = staff
  const question = { p_from: null, p_to: null, p_type: 'other', p_dept: 'hr' }
  // Deciding for a department doesn't include overseeing; both procedures refuse.
  await expect(call(hr, 'requests_oversight', question)).rejects.toMatchObject(refused)
  await expect(call(hr, 'requests_oversight_page', question)).rejects.toMatchObject(refused)
  // The draft isn't counted, which leaves six. Finished requests took 30, 20 and 5 hours, 18.3 on
  // average. At hr 15.5 and 2 hours of waiting average 8.75, shown as 8.8; at finance it is 60 - 6
  // = 54. One hr stage was late, with 12 of 10 hours, and neither at finance, with 18 and 11 of
  // 24. 'When?' was answered after 2 hours, while 'Which?' has been open for 3 and was due an hour
  // ago.
  expect(await call(overseer, 'requests_oversight', question)).toEqual({
    summary: {
      ...{ total: 6, open: 3, approved: 2, rejected: 1, cancelled: 0, overdue: 2, completedLate: 1 },
      ...{ waitingOnRequester: 1, overdueWithoutReason: 1, avgCycleHours: 18.3, avgInfoResponseHours: 2 },
      byDept: [
        { dept: 'hr', open: 2, overdue: 1, avgWaitHours: 8.8, stagesDone: 2, stagesLate: 1 },
        { dept: 'finance', open: 1, overdue: 1, avgWaitHours: 54, stagesDone: 2, stagesLate: 0 },
      ],
    },
    infoCount: 2,
    info: [
      expect.objectContaining({ body: 'Which?', answeredAt: null, hours: 3, overdue: true }),
      expect.objectContaining({ body: 'When?', hours: 2, overdue: false, row: expect.objectContaining({ id: asked }) }),
    ],
  })
  // Joins the numbers in the order in which the server lists them, so that order is checked too.
  const numbers = async (p_set: string) => {
    const page = await call<{ rows: { number: string }[]; count: number }>(overseer, 'requests_oversight_page', {
      p_set,
    })
    expect(page.count).toBe(page.rows.length)
    return page.rows.map(({ number }) => number).join(' ')
  }
  // Both overdue requests are listed, but only 'asked' lacks a reason. 'slow' is the late one
  // among the finished, for its 12 hours at hr.
  expect(
    await Promise.all(['overdue', 'no_reason', 'waiting', 'late_done', 'closed', 'answered'].map(numbers)),
  ).toEqual([...['late asked', 'asked', 'asked', 'slow', 'no quick slow', 'asked']])
  const { rows } = await call<{ rows: object[] }>(overseer, 'requests_oversight_page', { p_set: 'overdue' })
  // The stage has waited 54 hours with 24 allowed, so it is 30 late. Of its two reasons the later
  // one is shown, and `cycleHours` stays null until the request is decided.
  expect(rows[0]).toMatchObject({
    ...{ stageDept: 'finance', stageLabel_en: 'Money', waitingHours: 54, hoursLate: 30, sla: 24, cycleHours: null },
    ...{ lastDelayReason: 'New reason', delayCount: 2, lateStages: 1, completedLate: false, requesterDept: '' },
  })
  // With nothing in the period the average is null and not zero, which would read as instant
  // decisions.
  expect(await call(overseer, 'requests_oversight', { ...question, p_to: '2020-01-01' })).toMatchObject({
    summary: { total: 0, avgCycleHours: null, byDept: [] },
    info: [],
  })

  const figures = await call<Record<string, unknown>>(overseer, 'requests_dashboard', {})
  // The rate is 2 approved of 3 decided, 67 percent, and leaves open requests out. The request
  // without a department is counted under a dash.
  expect(figures).toMatchObject({
    ...{ total: 6, inProgress: 3, approved: 2, rejected: 1, approvalRate: 67 },
    ...{
      byType: [{ name: 'other', value: 6 }],
      byDept: [
        { name: 'Office', value: 5 },
        { name: '—', value: 1 },
      ],
    },
    stuck: [
      { name: 'hr', value: 2 },
      { name: 'finance', value: 1 },
    ],
    funnel: [{ value: 6 }, { value: 3 }, { value: 2 }],
  })
  // Which weekday a request falls on depends on when the test runs, so just the sum is fixed.
  const sum = (counts: unknown) => (counts as number[]).reduce((total, count) => total + count, 0)
  expect([sum(figures.weekdays), (figures.series as object[]).length, (figures.recent as object[]).length]).toEqual([
    6, 6, 6,
  ])
  // A company without requests gets nulls for its rates and averages instead of a division by
  // zero.
  expect(await call(await newOwner(db), 'requests_dashboard', {})).toMatchObject({
    ...{ total: 0, avgDays: null, approvalRate: null, onTimeRate: null, stuck: [], byType: [], recent: [] },
  })
})
