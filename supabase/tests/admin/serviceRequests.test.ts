/*
 * Checks against a real test database who may send, read and answer service requests, and what the
 * database refuses. One database and one operator are made before the tests and shared by them,
 * while the tests create their own owners and staff. Rows therefore outlive the test that wrote
 * them, so expectations hold either per company or as a subset. Calls made through a user show
 * what that caller may do; calls made on the database handle itself are used for cleanup and for
 * looking into the audit log.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOperator, newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let operator: User
beforeAll(async () => {
  db = await testDatabase()
  operator = await newOperator(db)
})
afterAll(() => db.close())

const REQUEST = { kind: 'change', title: 'Tickets', form: JSON.stringify({ goal: 'Less paper' }) }
/**
 * Extra fields override the defaults or add columns, so a test can try to write a column that
 * senders may not set. Column names go into the SQL as text and values are bound: adding `status`
 * to the three defaults gives `values ($1,$2,$3,$4)`. Keys and values come from the same object,
 * which keeps their order aligned.
 */
const send = (user: User, more: Record<string, unknown> = {}) => {
  const row = { ...REQUEST, ...more }
  return user.query<{ id: string }>(
    `insert into service_requests (${Object.keys(row)}) values (${Object.keys(row).map((_, at) => `$${at + 1}`)})
     returning id, tenant_id, user_id, email, company_name, status, owner_note`,
    Object.values(row),
  )
}

test('a company that sends requests without end is stopped, and the others are not', async () => {
  const [owner, other] = [await newOwner(db), await newOwner(db)]
  const flood = (count: number) =>
    owner.query(
      `insert into service_requests (kind, title, form) select 'other', 'Flood', '{}' from generate_series(1, ${count})`,
    )
  // The 51 rows are one statement, so its failure leaves none behind. That is why the next 50
  // still fit and one more is then refused.
  await expect(flood(51)).rejects.toThrow('too_many_requests')
  await flood(50)
  await expect(flood(1)).rejects.toThrow('too_many_requests')
  await send(other)
  // This sender has only one earlier request, so the refusal comes from a check constraint (23514)
  // on the oversized form, not from the limit on the number of requests.
  await expect(send(other, { form: JSON.stringify({ goal: 'x'.repeat(50_000) }) })).rejects.toMatchObject({
    code: '23514',
  })
  await db.exec("delete from app.service_requests where title = 'Flood'")
})

/**
 * There is no `where` here: customers must get a permission error, not an update that quietly
 * matches no rows. The operator's call appends its own `where id = $1`.
 */
const ANSWER = "update service_requests set status = 'quoted', customer_note = 'Next week', owner_note = 'Pays late'"
const titles = async (user: User) =>
  (await user.query('select title from service_requests order by title')).map(row => row.title)

test('a request says by itself who sent it, and nothing else can be claimed', async () => {
  const owner = await newOwner(db, { company_name: 'Rawabi' })
  const clerk = await newStaff(db, owner)
  expect(await send(clerk)).toEqual([
    {
      id: expect.any(String),
      tenant_id: owner.id,
      user_id: clerk.id,
      email: `${clerk.id}@company.test`,
      company_name: 'Rawabi',
      status: 'new',
      owner_note: null,
    },
  ])
  const claims = {
    tenant_id: operator.id,
    user_id: owner.id,
    email: 'a@b.test',
    company_name: 'Another',
    status: 'done',
    customer_note: 'Free of charge',
    created_at: '2020-01-01',
  }
  // Claims are sent one at a time, so a refusal of one column cannot hide that another is
  // accepted. The column name labels a failed expectation.
  for (const [column, value] of Object.entries(claims)) {
    await expect(send(owner, { [column]: value }), column).rejects.toMatchObject({ code: '42501' })
  }
  await expect(send(owner, { owner_note: 'Friend' })).rejects.toThrow('cannot insert')
  // The console of the operators shows each answer as a text.
  for (const form of ['["a"]', '{"goal": {"a": 1}}', '{"goal": []}', '{"goal": ["a"]}']) {
    await expect(send(owner, { form }), form).rejects.toMatchObject({ code: '23514' })
  }
  await expect(send(await newStaff(db, owner, { active: false }))).rejects.toThrow()
})

test('requests are read by who sent them, the administrators of the company and the operators', async () => {
  const [owner, other] = [await newOwner(db), await newOwner(db)]
  const [clerk, colleague] = [await newStaff(db, owner), await newStaff(db, owner)]
  await send(owner, { title: 'By the owner' })
  await send(clerk, { title: 'By the clerk' })
  expect(await titles(owner)).toEqual(['By the clerk', 'By the owner'])
  expect(await titles(clerk)).toEqual(['By the clerk'])
  expect(await titles(colleague)).toEqual([])
  expect(await titles(other)).toEqual([])
  // The operator also reads requests left by earlier tests, so an exact list would fail here.
  expect(await titles(operator)).toEqual(expect.arrayContaining(['By the clerk', 'By the owner']))
})

test('only the operators answer, and what they note for themselves stays with them', async () => {
  const owner = await newOwner(db)
  const clerk = await newStaff(db, owner)
  const [{ id }] = await send(clerk)
  for (const user of [owner, clerk]) {
    await expect(user.query(ANSWER)).rejects.toMatchObject({ code: '42501' })
    await expect(user.query('delete from service_requests')).rejects.toMatchObject({ code: '42501' })
    await expect(user.query('update app.service_requests set title = title')).rejects.toMatchObject({ code: '42501' })
  }

  const answered = { status: 'quoted', customer_note: 'Next week', owner_note: 'Pays late' }
  expect(await operator.query(`${ANSWER} where id = $1 returning status, customer_note, owner_note`, [id])).toEqual([
    answered,
  ])
  expect(
    await operator.query('select status, customer_note, owner_note from service_requests where id = $1', [id]),
  ).toEqual([answered])
  for (const user of [owner, clerk]) {
    // Customers can select `owner_note` without an error, but it reads as null even after the
    // operator filled it.
    expect(await user.query('select status, customer_note, owner_note from service_requests')).toEqual([
      { ...answered, owner_note: null },
    ])
    expect(await user.query('select * from app.service_request_notes')).toEqual([])
    const changes = JSON.stringify([{ table: 'service_requests', tenant: owner.id, since: '1' }])
    expect(JSON.stringify(await user.query('select table_changes($1)', [changes]))).not.toContain('Pays late')
  }
  // Turning the whole log into one XML text lets a single search cover every column of every row.
  const kept = await db.query<{ kept: string }>(
    "select query_to_xml('select * from audit_log', true, true, '')::text as kept",
  )
  expect(kept.rows[0].kept).not.toContain('Pays late')
})
