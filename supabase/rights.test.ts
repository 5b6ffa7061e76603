/*
 * Tests who may read and write what in a company, with the database itself as judge. Every test
 * starts with a new owner and hires staff with just the rights it needs, then sends SQL as one of
 * them and expects it to pass or to fail with a certain code. Most of the tests pair a refusal
 * with a similar statement that must pass, which shows that the rule is no wider than meant. Ids
 * carry the owner's id, because the companies of all tests share one database.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../backend/database'
import { testDatabase } from '../backend/testing'
import { ALL_VIEWS, NAV_GROUPS } from '../src/foundation/access/views'
import { chatRooms, visibleRooms } from '../src/foundation/collaboration/chat'
import { newOwner, newStaff, serverOf, type User } from './callers'
import { insert } from './companyTables'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
})
afterAll(() => db.close())

/**
 * A test names just the kinds of rights that matter to it; an empty object stands for a login
 * without special ones.
 */
type Rights = { views?: string[]; approvals?: string[]; grants?: string[] }
/** An employee of the owner's company with a login; ids are unique in the whole database. */
const hire = (name: string, permissions: Rights = {}, is_admin = false) =>
  newStaff(db, owner, { staff_id: `${name} ${owner.id}`, permissions, is_admin })
/**
 * Must build ids just as hire does, since a login and its entry in the register of employees are
 * matched by them.
 */
const idOf = (name: string) => `${name} ${owner.id}`
/**
 * PostgreSQL's code for insufficient privilege, which tells a refusal from a statement that fails
 * for other reasons.
 */
const refused = { code: '42501' }

test('messages between two are theirs alone, and those of a department its own', async () => {
  const [sara, omar, seller, manager] = [
    await hire('sara'),
    await hire('omar'),
    await hire('seller', { views: ['sales'] }),
    await hire('manager', {}, true),
  ]
  // Sara alone is in the register, so her message must show her name, while the seller's falls
  // back to the login's email.
  await owner.query('insert into employees (id, name) values ($1, $2)', [idOf('sara'), 'Sara'])
  // The name sent is 'Boss' every time, and none of the messages read below may show it. The
  // sender's id can be set apart from the login, to try writing as somebody else.
  const send = (by: User, channel: string, sender = 'sara') =>
    by.query("insert into chat_messages (channel, sender_id, sender_name, body) values ($1, $2, 'Boss', 'Hi')", [
      channel,
      idOf(sender),
    ])
  // The channel holds the ids of both who talk in it.
  const pair = `dm:${idOf('omar')}|${idOf('sara')}`
  await send(sara, pair)
  await send(seller, 'dept:sales', 'seller')

  const read = (by: User) => by.query('select channel, sender_name from chat_messages order by channel')
  const toOmar = { channel: pair, sender_name: 'Sara' }
  const toSales = { channel: 'dept:sales', sender_name: seller.caller.claims.email }
  expect(await read(omar)).toEqual([toOmar])
  expect(await read(seller)).toEqual([toSales])
  // Not even an administrator or the owner sees the message between the two.
  expect(await read(manager)).toEqual([toSales])
  expect(await read(owner)).toEqual([toSales])

  // Omar belongs to this channel but writes with Sara's id, and so does the manager in the next
  // one. The seller uses his own id, but in a channel that isn't his.
  await expect(send(omar, pair)).rejects.toMatchObject(refused)
  await expect(send(manager, 'dept:sales')).rejects.toMatchObject(refused)
  await expect(send(seller, pair, 'seller')).rejects.toMatchObject(refused)
  // He may read the message but not delete it, and gets an error rather than a deletion of
  // nothing.
  await expect(omar.query('delete from chat_messages')).rejects.toMatchObject(refused)
  await manager.query("delete from chat_messages where channel = 'dept:sales'")
  // Sara may delete what she wrote herself.
  await sara.query('delete from chat_messages')
  expect(await read(omar)).toEqual([])
})

test('the server knows the rooms of the departments as the page does', async () => {
  const rooms = chatRooms(NAV_GROUPS)
  for (const view of ALL_VIEWS) {
    // One login for each view, with that view alone, so that a difference points to the view that
    // causes it.
    const [{ shown }] = await (await newStaff(db, owner, { permissions: { views: [view] } })).query(
      'select app.chat_rooms() as shown',
    )
    // Compares the order of the rooms as well as their ids.
    expect(shown, view).toEqual(visibleRooms(rooms, { isAdmin: false, views: [view] }).map(({ id }) => id))
  }
})

/** Adds people to the register, so that they can ask. */
const register = (...names: string[]) =>
  owner.query('insert into employees (id, name) select id, id from unnest($1::text[]) as id', [names.map(idOf)])
/**
 * Writer and person are given apart, so that a test can ask in the name of another. Without other
 * values it is an advance of 500 that waits for its department.
 */
const request = (by: User, person: string, values: Record<string, unknown> = {}) => {
  const row = { type: 'advance', department: 'hr', status: 'pending_dept', amount: 500, ...values }
  return by.query(
    `insert into hr_requests (employee_id, type, department, status, amount) values ($1, $2, $3, $4, $5)`,
    [idOf(person), row.type, row.department, row.status, row.amount],
  )
}

test.each<[string, Rights, string]>([
  ['the person who asked', {}, "status = 'approved'"],
  ['the person who asked, after a second thought', {}, 'amount = 9000'],
  ['an approver of the department, past the procedure', { approvals: ['hr'] }, "status = 'approved'"],
  ['human resources', { views: ['hr'] }, "status = 'approved'"],
])('a request for an advance isn’t changed by %s', async (_, permissions, change) => {
  const asker = await hire('asker')
  await register('asker')
  await request(asker, 'asker')
  // A case without rights is tried by the asker himself, the others by a second employee.
  const other = Object.keys(permissions).length ? await hire('other', permissions) : asker
  // The statement needs no condition, as the asker's request is the only one in this new company.
  await expect(other.query(`update hr_requests set ${change}`)).rejects.toMatchObject(refused)
})

test('people ask for themselves, and nobody pays himself', async () => {
  const clerk = await hire('clerk', { views: ['hr'] })
  await register('clerk', 'sara')
  // These two must pass: a draft of one's own, and an approved bonus for somebody else.
  await request(clerk, 'clerk', { status: 'draft' })
  await request(clerk, 'sara', { type: 'bonus', status: 'approved' })
  // In turn: an advance asked for another, an advance of one's own that starts as approved, and a
  // bonus for oneself.
  for (const [person, values] of [
    ['sara', {}],
    ['clerk', { status: 'approved' }],
    ['clerk', { type: 'bonus', status: 'approved' }],
  ] as const) {
    await expect(request(clerk, person, values), JSON.stringify(values)).rejects.toMatchObject(refused)
  }
  // A run alone settles what it paid.
  await expect(clerk.query("update hr_requests set status = 'settled' where type = 'bonus'")).rejects.toMatchObject(
    refused,
  )
  // Without a condition this also meets the approved bonus, and so all of it is refused; the draft
  // by itself may go.
  await expect(clerk.query('delete from hr_requests')).rejects.toMatchObject(refused)
  await clerk.query("delete from hr_requests where status = 'draft'")
})

test('nobody decides on his own money, whichever way he comes', async () => {
  await owner.query(
    "insert into employees (id, name, hire_date) values ($1, 'Sara', '2026-01-01'), ($2, 'Omar', null)",
    [idOf('sara'), idOf('omar')],
  )
  // Sara gets the rights that these actions need, so that the refusals below come from whose money
  // it is and not from a lack of rights.
  const sara = await hire('sara', { views: ['hr', 'petty_cash', 'treasury_bank'], approvals: ['hr', 'finance'] })
  const colleague = await hire('omar', { views: ['hr', 'petty_cash'], approvals: ['finance'] })
  const custody = (id: string, custodian_name: string) => ({
    ...{ id: idOf(id), custodian_name, issued_amount: 300, issued_date: '2026-05-01' },
  })
  const hand = 'select issue_petty_cash($1, null)'
  // Capitals and a blank at the end must not hide that this cash is in Sara's hands.
  await colleague.query(hand, [custody('hers', 'SARA ')])
  // Her own claim on that cash, which a colleague has to decide.
  const claim = { id: idOf('taxi'), custody_id: idOf('hers'), description: 'Taxi', amount: 9, claim_date: '2026-05-02' }
  await sara.query('select claim_petty_cash($1)', [claim])
  // Written on the database itself, so the company has to be named.
  await db.query(
    `insert into commission_statements (id, tenant_id, period, owner_name, amount) values ($1, $2, '2026-05', 'Sara', 70)`,
    [idOf('commission'), owner.id],
  )
  const voucher = (party_name: string) => ({
    ...{ id: idOf(`paid ${party_name}`), kind: 'payment', date: '2026-05-01', party_type: 'employee', party_name },
    ...{ amount: 90, method: 'cash', purpose: 'Wages' },
  })
  // Takes the name as it is typed: 'sara' in small letters must still be known as the Sara of the
  // register.
  const target = (name: string) => [
    "insert into sales_targets (period, owner_name, commission_pct) values ('2026-05', $1, 90)",
    [name],
  ]
  const policy = (person: string) => [
    "insert into work_policies (scope, scope_key, ot_rate_weekday) values ('employee', $1, 3)",
    [idOf(person)],
  ]

  // Names no employee, and still she may not decide on it below, as it counts as her own.
  await sara.query("insert into hr_requests (id, type, status, amount) values ($1, 'advance', 'pending_dept', 900)", [
    idOf('advance'),
  ])

  // Each of these would bring Sara money or better terms: pay, leaving, cash, commission,
  // overtime, working days. Where a name is asked for the decision she gives Omar's, which must
  // not help her.
  const attempts = [
    ["select decide_request_by_dept($1, true, 'Omar')", [idOf('advance')]],
    [
      `insert into employee_contracts (employee_id, contract_type, start_date, basic_salary)
       values ($1, 'open', '2026-05-01', 9000)`,
      [idOf('sara')],
    ],
    [
      "insert into employee_offboardings (employee_id, reason, last_day) values ($1, 'contract_end', '2026-05-31')",
      [idOf('sara')],
    ],
    // A bonus that names nobody is for whoever writes it.
    ["insert into hr_requests (type, status, amount) values ('bonus', 'approved', 900)", []],
    ["insert into hr_requests (employee_id, type, status, amount) values ('', 'bonus', 'approved', 900)", []],
    [hand, [custody('own', 'Sara')]],
    ["select decide_petty_cash_claim($1, true, 'Omar', 'Travel')", [idOf('taxi')]],
    ["select return_petty_cash('back', $1, 300, null)", [idOf('hers')]],
    ["select decide_commission($1, 'approved', 'Omar')", [idOf('commission')]],
    ['select issue_voucher($1)', [voucher('Sara')]],
    target('sara'),
    policy('sara'),
    ['update employees set salary = 9000 where id = $1', [idOf('sara')]],
    ["update employees set hire_date = '2020-01-01' where id = $1", [idOf('sara')]],
    ['update employees set is_saudi = true where id = $1', [idOf('sara')]],
    ["insert into shift_assignments (employee_id, from_date) values ($1, '2026-05-01')", [idOf('sara')]],
    ["insert into work_remote_days (employee_id, date, status) values ($1, '2026-05-01', 'approved')", [idOf('sara')]],
  ] as [string, unknown[]][]
  // The statement and its values are the message, so a failure shows which way was open.
  for (const [sql, values] of attempts) {
    await expect(sara.query(sql, values), `${sql} ${values}`).rejects.toMatchObject(refused)
  }
  // The same kinds of statement pass when they are for Omar, which shows that she has the rights
  // as such.
  for (const [sql, values] of [
    target('Omar'),
    policy('omar'),
    ['select issue_voucher($1)', [voucher('Omar')]],
    [hand, [custody('his', 'Omar')]],
  ] as typeof attempts) {
    await sara.query(sql, values)
  }
  // A colleague may decide on what she could not.
  await colleague.query("select decide_petty_cash_claim($1, true, 'Sara', 'Travel')", [idOf('taxi')])
  await colleague.query("select decide_commission($1, 'approved', 'Sara')", [idOf('commission')])
})

test('an advance is for somebody whose pay recovers it', async () => {
  const manager = await newStaff(db, owner, { is_admin: true })
  const ask = "insert into hr_requests (type, status, amount) values ('advance', 'pending_dept', 900)"
  // The error is the rule's own and not a missing privilege: neither the owner nor this manager
  // names an employee whose pay could be cut.
  for (const user of [owner, manager]) await expect(user.query(ask)).rejects.toThrow('advance_employee')
})

test('nobody fills the storage with what anybody may write', async () => {
  const clerk = await hire('clerk')
  await register('clerk')
  // The applications below need a vacancy to refer to.
  const [{ id }] = await owner.query(
    "insert into hiring_requests (department, job_title, status) values ('D', 'J', 'approved') returning id",
  )
  const [asked, applied] = [
    { type: 'inquiry', status: 'pending_dept' },
    { hiring_id: id, applicant_name: 'A' },
  ]
  // Each case names a table, the text column to fill, and the values that the rest of the row
  // needs.
  for (const [table, column, row] of [
    ['requests', 'details', { number: '1', title: 'T', requester_name: 'C', type_code: 't' }],
    ['hr_requests', 'details', asked],
    ['hr_requests', 'dept_remarks', asked],
    ['hr_requests', 'rejection_reason', asked],
    ['job_applications', 'applicant_name', applied],
    ['job_applications', 'contact', applied],
    ['job_applications', 'note', applied],
  ] as const) {
    // Puts a text of the given length in place of whatever the row has in that column.
    const write = (length: number) => clerk.query(insert(table, { ...row, [column]: 'x'.repeat(length) }))
    // Exactly 10,000 characters pass and one more breaks a check, for which 23514 is the code.
    // Trying both sides shows where the limit lies.
    await write(10_000)
    await expect(write(10_001), `${table}.${column}`).rejects.toMatchObject({ code: '23514' })
  }
})

test('a request bears the name of who asks, whatever name was sent', async () => {
  const clerk = await hire('saad')
  await owner.query("insert into employees (id, name, job_title) values ($1, 'Saad', 'Storekeeper')", [idOf('saad')])
  // Returning the columns shows them as they were stored: name and job title come from the
  // register, not from the values sent.
  const [request] = await clerk.query(
    `insert into hr_requests (employee_id, type, status, requested_by_name, employee_name, requested_by_role)
     values ($1, 'purchase_request', 'pending_dept', 'The owner', 'The owner', 'CEO')
     returning requested_by_name, employee_name, requested_by_role`,
    [idOf('saad')],
  )
  expect(Object.values(request)).toEqual(['Saad', 'Saad', 'Storekeeper'])
})

test.each([
  ['goods_receipts', { date: '2026-01-01', po_id: '1' }],
  ['project_risks', { project_id: 'bridge', title: 'Rain', probability: 1, impact: 1 }],
])('%s bear the name of whoever made them', async (table, row) => {
  const sara = await hire('sara', { views: ['scm', 'projects'], approvals: ['finance'] })
  await owner.query('insert into employees (id, name) values ($1, $2)', [idOf('sara'), 'Sara'])
  await owner.query("insert into projects (id, code, name) values ($1, 'BRIDGE', 'Bridge')", [idOf('bridge')])
  const columns = Object.keys(row)
  // The maker's name is $1, so the row's own columns count from $2, as in (date,po_id, created_by)
  // values ($2,$3, $1). The word 'bridge' becomes the project's real id, which isn't known before
  // the owner is.
  const store = async (by: User) =>
    (
      await by.query(
        `insert into ${table} (${columns}, created_by) values (${columns.map((_, at) => `$${at + 2}`)}, $1) returning created_by`,
        ['Boss', ...Object.values(row).map(value => (value === 'bridge' ? idOf(value) : value))],
      )
    )[0]
  expect(await store(sara)).toEqual({ created_by: 'Sara' })
  // The company's own login is shared, and only the page knows who works there.
  expect(await store(owner)).toEqual({ created_by: 'Boss' })
  // The update raises no error, but the names stay as they were on both rows.
  await sara.query(`update ${table} set created_by = 'Omar'`)
  expect(await owner.query(`select created_by from ${table} order by 1`)).toEqual([
    { created_by: 'Boss' },
    { created_by: 'Sara' },
  ])
})

test('a cheque bears the name of whoever wrote it down, though its table takes only some changes', async () => {
  const sara = await hire('sara', { views: ['journal'] })
  await owner.query('insert into employees (id, name) values ($1, $2)', [idOf('sara'), 'Sara'])
  // The cheque is sent with 'Boss' and must come back with the name from the register.
  const [cheque] = await sara.query(
    `insert into cheques (direction, cheque_no, party_name, amount, due_date, created_by)
     values ('in', '1', 'Rawabi', 10, '2026-01-01', 'Boss') returning created_by`,
  )
  expect(cheque).toEqual({ created_by: 'Sara' })
})

test('a request is seen by its writer, and once sent by those who decide on it', async () => {
  // One person for each way to a request: having written it, none at all, an approval that one of
  // its stages asks for, one that none asks for, and oversight.
  const people = {
    writer: await hire('writer'),
    colleague: await hire('colleague'),
    warehouse: await hire('warehouse', { approvals: ['warehouse'] }),
    finance: await hire('finance', { approvals: ['finance'] }),
    overseer: await hire('overseer', { grants: ['requests.oversight'] }),
  }
  // The login and the employee named as the requester are given apart, to try a draft in another's
  // name.
  const draft = (by: User, person: string) =>
    by.query(
      "insert into requests (id, number, type_code, title, requester_name, requester_employee_id) values ($1, '1', 't', 'T', 'W', $2)",
      [idOf('request'), idOf(person)],
    )
  await expect(draft(people.colleague, 'writer')).rejects.toMatchObject(refused)
  await draft(people.writer, 'writer')
  // The step and the progress of the request are written through this one, not by the people whose
  // view is tested.
  const server = serverOf(db, owner)
  await server.query("insert into request_steps (request_id, stage_index, status) values ($1, 0, 'pending')", [
    idOf('request'),
  ])
  // Selecting no columns still gives one row for each that is visible, so counting is enough.
  // Somebody who sees a request but not its steps is marked as such.
  const seenBy = async () => {
    const seers: string[] = []
    for (const [name, user] of Object.entries(people)) {
      const [requests, steps] = [
        await user.query('select from requests'),
        await user.query('select from request_steps'),
      ]
      if (requests.length) seers.push(name + (steps.length ? '' : ' without its steps'))
    }
    return seers
  }
  // As a draft it is hidden even from the overseer and from the approver who will decide on it.
  expect(await seenBy()).toEqual(['writer'])
  const stages = [
    { key: 'a', department: 'hr' },
    { key: 'b', department: 'warehouse' },
  ]
  await server.query("update requests set status = 'in_progress', stages_snapshot = $1 where id = $2", [
    stages,
    idOf('request'),
  ])
  // The warehouse sees it although its stage is the second. Finance has an approval too, but no
  // stage of this request is for it.
  expect(await seenBy()).toEqual(['writer', 'warehouse', 'overseer'])
})

test('the salary of a vacancy and an identity number are shown to few, and survive the edits of others', async () => {
  const asker = await hire('asker', { approvals: ['warehouse'] })
  const other = await hire('other', { approvals: ['finance'] })
  const recruiter = await hire('recruiter', { approvals: ['hr'] })
  // Reads as whoever is given, so the same question shows what each of them gets.
  const salary = (user: User) => user.query('select target_salary::int as salary from hiring_requests')
  await asker.query(
    `insert into hiring_requests (department, job_title, target_salary, status, requested_by_id)
     values ('Stores', 'Keeper', 6000, 'pending_hr', $1)`,
    [idOf('asker')],
  )
  // Whoever asked for the vacancy can't approve it; the one with approval for hr can.
  await expect(asker.query("update hiring_requests set status = 'approved'")).rejects.toMatchObject(refused)
  await recruiter.query("update hiring_requests set status = 'approved'")
  // Nobody gets to see it by taking the place of whoever asked.
  await expect(other.query('update hiring_requests set requested_by_id = $1', [idOf('other')])).rejects.toMatchObject(
    refused,
  )
  await expect(other.query('delete from hiring_requests')).rejects.toMatchObject(refused)
  // This edit passes, but naming another asker in it opens the salary to nobody new, and the
  // salary is still there afterwards.
  await recruiter.query("update hiring_requests set skills = 'Arabic', requested_by_id = $1", [idOf('other')])
  for (const user of [asker, recruiter, owner]) expect(await salary(user)).toEqual([{ salary: 6000 }])
  // He finds the vacancy itself, with nothing in place of the salary.
  expect(await salary(other)).toEqual([{ salary: null }])

  // The letter repeats the identity number, so hiding the number alone would not be enough.
  await owner.query(`insert into unlock_requests
    (feature, requester_name, requester_title, requester_id_number, letter_version, letter_text)
    values ('coa', 'A B C', 'CFO', '1234567890', '1', 'ID 1234567890')`)
  const accountant = await hire('accountant', { views: ['journal'] })
  // The accountant learns who asked, but gets neither the number nor the letter.
  expect(
    await accountant.query('select requester_name, requester_id_number, letter_text from unlock_requests'),
  ).toEqual([{ requester_name: 'A B C', requester_id_number: null, letter_text: null }])
})

test.each<[string, Rights, string, boolean]>([
  ['a credit limit, by a seller', { views: ['crm'] }, 'update customers set credit_limit = 1', false],
  ['a credit limit, by finance', { approvals: ['finance'] }, 'update customers set credit_limit = 1', true],
  [
    'the phone of a customer, by a seller',
    { views: ['crm'] },
    "update customers set phone = '1', credit_limit = 5",
    true,
  ],
])('who decides on %s', async (_, permissions, sql, allowed) => {
  // The limit starts at 5. Setting it to 1 is a change that needs finance, while sending 5 along
  // with a new phone number changes nothing and passes for a seller.
  await owner.query("insert into customers (name, credit_limit) values ('C', 5)")
  const user = await hire('user', permissions)
  if (allowed) await user.query(sql)
  else await expect(user.query(sql)).rejects.toMatchObject(refused)
})

test('what the server has finished stays, also for the owner', async () => {
  // Entered through serverOf as approved already, so the owner meets a stocktake that is finished.
  await serverOf(db, owner).query(
    "insert into stocktakes (number, date, lines, status) values ('1', '2026-01-01', '[]', 'approved')",
  )
  for (const sql of ["update stocktakes set status = 'counting'", 'delete from stocktakes']) {
    await expect(owner.query(sql)).rejects.toMatchObject(refused)
  }
})

// The quoted ones are special values that PostgreSQL can read as numbers. 1e400 and 1e15 are
// finite, yet they must fail on a check as well.
test.each(["'NaN'", "'Infinity'", "'-Infinity'", '1e400', '1e15'])('no table takes %s for a figure', async figure => {
  await expect(owner.query(`insert into customers (name, credit_limit) values ('C', ${figure})`)).rejects.toMatchObject(
    { code: '23514' },
  )
})

// PostgreSQL takes 'infinity' as a valid date, so it needs a check to keep it out.
test('no date lies in eternity, also in a column that came later', async () => {
  await expect(
    owner.query(
      "insert into hiring_requests (department, job_title, status, closing_date) values ('D', 'J', 'closed', 'infinity')",
    ),
  ).rejects.toMatchObject({ code: '23514' })
})

test('a task belongs to no task of another company', async () => {
  const neighbour = await newOwner(db)
  for (const one of [owner, neighbour]) {
    // Both projects have the code P, but their ids differ by owner.
    await one.query("insert into projects (id, code, name) values ($1, 'P', 'P')", [`p ${one.id}`])
  }
  // Adds a task to the project of whoever asks, so the parent is the one thing that can belong to
  // another company.
  const add = (by: User, parent: unknown) =>
    by.query('insert into project_tasks (project_id, title, parent_id) values ($1, $2, $3) returning id', [
      ...[`p ${by.id}`, 'T', parent],
    ])
  const [{ id }] = await add(owner, null)
  // 23503 is the code for a broken foreign key: to the neighbour the parent is a task that doesn't
  // exist.
  await expect(add(neighbour, id)).rejects.toMatchObject({ code: '23503' })
  await add(owner, id)
  // Deleting the parent takes the task below it along, so none is left.
  await owner.query('delete from project_tasks where id = $1', [id])
  expect(await owner.query('select from project_tasks')).toEqual([])
})
