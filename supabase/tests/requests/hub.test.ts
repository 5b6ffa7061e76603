/*
 * Tests what people of a company see and may do in the hub: authorship of shared posts, the
 * requests of today with the step each viewer can take, the lists of requests, and the dates of
 * leave. Most tests found a company of their own, so that the exact lists they compare hold
 * nothing from elsewhere. Rows are filed through the database handle, while reading and deciding
 * go through the login of the person concerned. Ids carry the company's id as a suffix, which the
 * helpers strip again before comparing.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
  owner = await newOwner(db)
})
afterAll(() => db.close())

/**
 * PostgreSQL's code for insufficient privilege. Expecting it tells a refusal apart from a
 * statement that merely matches no row.
 */
const refused = { code: '42501' }

/** An employee with a login. Several can have the same name. */
async function hire(id: string, name: string, permissions: object = {}, is_admin = false): Promise<User> {
  // The same staff_id goes into the employee row and the login, which ties the two together. Names
  // play no part in it, so two people called Sara stay distinct.
  const staff_id = `${id} ${owner.id}`
  await owner.query('insert into employees (id, name, permissions) values ($1, $2, $3)', [staff_id, name, permissions])
  return newStaff(db, owner, { staff_id, permissions: { ...permissions }, is_admin })
}

test('what somebody wrote for the company is his by his id: a namesake neither changes nor deletes it', async () => {
  const writer = { approvals: ['hr'], grants: ['shared_services.news.create', 'shared_services.celebrations.publish'] }
  const author = await hire('author', 'Sara', writer)
  const namesake = await hire('namesake', 'Sara', writer)
  const editor = await hire('editor', 'Huda', { grants: ['shared_services.news.edit'] })
  const manager = await hire('manager', 'Lina', {}, true)
  // The announcement claims 'x' as its author's id and the other two rows name no author. The same
  // check on created_by_id below then covers a false claim as well as a missing one.
  const rows = {
    announcements: "(title, created_by, created_by_id) values ('News', 'Sara', 'x')",
    meetings: "(title, starts_at, audience) values ('Plan', now(), 'all')",
    milestones: "(kind, title) values ('project', 'Opened')",
  }
  for (const [table, row] of Object.entries(rows)) {
    // A function and not a single row, because the author deletes the first one and the manager
    // needs a second to delete.
    const write = () => author.query<{ id: string }>(`insert into ${table} ${row} returning id, created_by_id as by`)
    const [first] = await write()
    expect(first).toMatchObject({ by: `author ${owner.id}` })
    const remove = (by: User, { id } = first) => by.query(`delete from ${table} where id = $1 returning id`, [id])
    // Besides the title it tries to hand the row to 'y'. The author can still delete the row after
    // a successful rename, so the change of author doesn't take hold.
    const rename = (by: User) =>
      by.query(`update ${table} set title = 'X', created_by_id = 'y' where id = $1`, [first.id])
    await expect(remove(namesake)).rejects.toMatchObject(refused)
    await expect(rename(namesake)).rejects.toMatchObject(refused)
    // For another company the delete finds no row and returns an empty list, whereas the namesake
    // within the company gets an error.
    expect(await remove(await newOwner(db))).toEqual([])
    // The editor's grant is for news, so he renames the announcement but is still refused its
    // deletion on the next line. Meetings and milestones are renamed by their author.
    await rename(table === 'announcements' ? editor : author)
    await expect(remove(editor)).rejects.toMatchObject(refused)
    expect(await remove(author)).toHaveLength(1)
    expect(await remove(manager, (await write())[0])).toHaveLength(1)
  }
  // One of former days, which only bears a name.
  await db.query("insert into announcements (id, tenant_id, title, created_by) values ('old', $1, 'Old', 'Sara')", [
    owner.id,
  ])
  expect(await namesake.query("delete from announcements where id = 'old' returning id")).toHaveLength(1)
})

test('the hub tells each person which step he can take, and shows nobody what is not his business', async () => {
  const company = await newOwner(db)
  const staff = (id: string, permissions: object = {}, is_admin = false) =>
    newStaff(db, company, { staff_id: `${id} ${company.id}`, permissions: { ...permissions }, is_admin })
  // One type of request for each department, used unless ask is given another type, as for the
  // penalty below.
  const asked = { hr: 'inquiry', warehouse: 'stationery', finance: 'purchase_request' }
  const ask = (
    id: string,
    by: string | null,
    department: keyof typeof asked,
    status: string,
    type = asked[department],
  ) =>
    db.query('insert into hr_requests (id, tenant_id, employee_id, status, type) values ($1, $2, $3, $4, $5)', [
      ...[`${id} ${company.id}`, company.id, by && `${by} ${company.id}`, status, type],
    ])
  // Gives an object from the short id to the awaited step, so 'chairs <company>' with a department
  // step becomes { chairs: 'department' }. A request that is out of sight has no key at all, while
  // null means that it is seen but this person has nothing to decide.
  const shown = async (by: User) => {
    const [{ today }] = await by.query<{ today: { requests: { id: string; awaits: string | null }[] } }>(
      'select hub_today() as today',
    )
    return Object.fromEntries(today.requests.map(({ id, awaits }) => [id.split(' ')[0], awaits]))
  }
  // The PIN is needed at the end of the test, where the same buyer is met without his own login.
  await company.query("insert into employees (id, name, login_pin, permissions) values ($1, 'Buyer', '1234', $2)", [
    `buyer ${company.id}`,
    { approvals: ['finance'] },
  ])
  // The porter may approve for the warehouse but has neither a login nor a PIN here. The
  // administrators are therefore expected to be offered 'oil' in his place.
  await company.query("insert into employees (id, name, permissions) values ($1, 'Without a login', $2)", [
    `porter ${company.id}`,
    { approvals: ['warehouse'] },
  ])
  const buyer = await staff('buyer', { approvals: ['finance'] })
  const seller = await staff('seller', { views: ['invoices'] })
  const manager = await staff('manager', {}, true)
  await ask('chairs', 'seller', 'finance', 'pending_dept')
  await ask('desk', 'buyer', 'finance', 'pending_dept')
  await ask('oil', 'seller', 'warehouse', 'pending_dept')
  await ask('loan', 'manager', 'hr', 'dept_approved')
  await ask('idea', 'seller', 'hr', 'draft')
  await ask('fine', 'seller', 'hr', 'approved', 'penalty')
  // With null for the person, the && in ask passes null on as employee_id, so this request belongs
  // to nobody.
  await ask('reorder', null, 'finance', 'pending_dept')

  // The seller sees his own four requests in whatever state, and none waits for him.
  expect(await shown(seller)).toEqual({ chairs: null, oil: null, idea: null, fine: null })
  // He decides on 'chairs' and 'reorder' for finance, but not on 'desk', which he asked for
  // himself.
  const buyers = { chairs: 'department', desk: null, reorder: 'department' }
  expect(await shown(buyer)).toEqual(buyers)
  // Nobody else decides for the warehouse, nor on what finance's only approver asks of himself.
  const administrators = { chairs: null, desk: 'department', oil: 'department', reorder: null }
  // The loan is the manager's own, so he sees it without a step to take, while the owner is
  // offered the final decision on it.
  expect(await shown(manager)).toEqual({ ...administrators, loan: null })
  expect(await shown(company)).toEqual({ ...administrators, loan: 'final' })
  expect(await shown(await newOwner(db))).toEqual({})

  // The same buyer with his PIN at the company's own screen.
  await company.query("select staff_gate_verify_pin($1, '1234')", [`buyer ${company.id}`])
  // From here on the company's login acts as the buyer, and the same list as from his own login is
  // expected. It has to come after the checks that use the company as itself.
  company.caller.headers = { 'x-employee': `buyer ${company.id}` }
  expect(await shown(company)).toEqual(buyers)
})

test('a departmental request stays in sight for a month after its last step, and in the lists of its people for good', async () => {
  const company = await newOwner(db)
  const staff = (id: string, permissions: object = {}) =>
    newStaff(db, company, { staff_id: `${id} ${company.id}`, permissions: { ...permissions } })
  const [seller, keeper, other] = await Promise.all([
    staff('seller'),
    staff('keeper', { approvals: ['warehouse'] }),
    staff('other', { approvals: ['finance'] }),
  ])
  // Each request is created 40 days back, beyond the month, so that its age alone would take it
  // out of sight. Whatever is still shown must owe that to its status or to a recent step.
  const file = (id: string, status = 'pending_dept') =>
    db.query(
      `insert into hr_requests (id, tenant_id, created_at, employee_id, requested_by_name, type, status, details)
       values ($1, $2, now() - interval '40 days', $3, 'Seller', 'stationery', $4, 'Pens')`,
      [id + company.id, company.id, `seller ${company.id}`, status],
    )
  await file('pens')
  await file('ink', 'approved')
  await file('idea', 'draft')
  // This step is taken today, so 'pens' counts as recent although it was filed 40 days ago.
  await keeper.query("select decide_request_by_dept($1, false, '', 'Too many')", [`pens${company.id}`])

  const hub = async (by: User) => {
    const [{ ids }] = await by.query<{ ids: string[] }>(
      "select array(select value ->> 'id' from jsonb_array_elements(hub_today() -> 'requests')) as ids",
    )
    return ids.map(id => id.replace(company.id, ''))
  }
  // 'ink' was approved without a recent step and is gone from the hub for both. The draft shows to
  // the seller alone, and finance's approver gets nothing of the warehouse.
  expect([await hub(keeper), await hub(seller), await hub(other)]).toEqual([['pens'], ['idea', 'pens'], []])

  const listed = async (by: User, list: string) => {
    const [{ page }] = await by.query<{ page: { rows: { id: string; status: string }[]; count: number } }>(
      "select requests_page($1, p_sort => 'status') as page",
      [list],
    )
    // The count must agree with the rows handed out, which here fit on one page.
    expect(page.count).toBe(page.rows.length)
    return page.rows.map(({ id, status }) => `${id.replace(company.id, '')} ${status}`).sort()
  }
  // Written in the order that sort() gives to the id and status strings. Its first entry is the
  // draft, so slice(1) below leaves what the department may see.
  const filed = ['idea draft', 'ink approved', 'pens rejected']
  expect(await listed(seller, 'mine')).toEqual(filed)
  expect(await listed(keeper, 'mine')).toEqual([])
  expect(await listed(keeper, 'departments')).toEqual(filed.slice(1))
  for (const stranger of [other, await newOwner(db)]) expect(await listed(stranger, 'departments')).toEqual([])

  const opened = async (by: User, id: string) =>
    (await by.query<{ found: unknown }>('select request_detail($1) as found', [id + company.id]))[0].found
  expect(await opened(keeper, 'pens')).toMatchObject({
    departmental: { status: 'rejected', rejection_reason: 'Too many', is_mine: false, awaits: null },
  })
  // A draft stays closed even to the department it is meant for, and a request of another
  // department can't be opened by its id. Both answer null and not an error.
  expect([await opened(keeper, 'idea'), await opened(other, 'ink')]).toEqual([null, null])
})

test('leave tells the hub from when to when, whichever way it was asked for', async () => {
  const company = await newOwner(db)
  const sara = await newStaff(db, company, { staff_id: `sara ${company.id}` })
  // One request goes into hr_requests, with the dates in columns, the other into requests, with
  // the dates inside the payload.
  const days = { date_from: '2026-05-03', date_to: '2026-05-07' }
  await db.query(
    `insert into hr_requests (id, tenant_id, employee_id, requested_by_name, type, status, date_from, date_to)
     values ('old ' || $1, $1::uuid, $2, 'Sara', 'leave', 'pending_dept', $3, $4)`,
    [company.id, `sara ${company.id}`, days.date_from, days.date_to],
  )
  await db.query(
    `insert into requests (id, tenant_id, number, type_code, title, requester_name, requester_employee_id, status, payload)
     values ('new ' || $1, $1::uuid, 'R', 'leave', 'Away', 'Sara', $2, 'in_progress', $3)`,
    [company.id, `sara ${company.id}`, { ...days, days: 5 }],
  )
  const [{ latest }] = await sara.query("select requests_inbox() -> 'latest' as latest")
  // Matching an array also compares its length, so exactly two entries are expected, each with the
  // same first and last day.
  expect(latest).toMatchObject([days, days])
})
