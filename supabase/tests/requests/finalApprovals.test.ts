/*
 * Checks how decide_request settles entries of hr_requests, against a test database shared by the
 * tests. Requests are inserted straight through the database handle, already approved by the
 * department unless a test says otherwise, and are then decided through a caller's own login. The
 * checks read back what the decision left behind: the request's status, the row in cashbox or the
 * quantities in inventory. The tests share one owner, so rows of earlier tests remain in that
 * company.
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
 * The keys of the object become the column list, so each must be a real column of hr_requests.
 * jsonb_populate_record casts the JSON values to the column types, and columns not named keep
 * their defaults.
 */
async function waiting(type: string, more: object = {}): Promise<string> {
  const row = { type, tenant_id: owner.id, status: 'dept_approved', employee_name: 'Omar', ...more }
  const columns = Object.keys(row).join(', ')
  const { rows } = await db.query<{ id: string }>(
    `insert into hr_requests (${columns}) select ${columns} from jsonb_populate_record(null::hr_requests, $1) returning id`,
    [JSON.stringify(row)],
  )
  return rows[0].id
}
const decide = (id: string, approved: boolean, by = owner) =>
  by.query("select decide_request($1, $2, 'Sara', 'Why') as decided", [id, approved])
const statusOf = async (id: string) => (await owner.query('select status from hr_requests where id = $1', [id]))[0]

test('an advance is paid once, however often it is approved, and then no longer refused', async () => {
  const id = await waiting('advance', { amount: 500 })
  await decide(id, true)
  await decide(id, true)
  expect(await owner.query('select description, amount::int, method from cashbox where id = $1', [id])).toEqual([
    { description: 'سلفة موظف: Omar', amount: -500, method: 'cash' },
  ])
  await expect(decide(id, false)).rejects.toThrow('request_decided')
  expect(await statusOf(id)).toEqual({ status: 'approved' })
})

test('material leaves the stock by its code, and never comes in by a request', async () => {
  await owner.query("insert into inventory (name, code, qty) values ('Oil', 'A', 10), ('Filter', 'B', 10)")
  const items = [
    { item_code: 'A', qty: 2 },
    { item_code: 'A', qty: '1.5' },
    { item_code: 'B', qty: -90 },
    { item_code: 'C', qty: 4 },
  ]
  // Both lines for A count, the quantity given as text included: 10 - 2 - 1.5 = 6.5. B stays at 10
  // despite its -90, and the unknown code C neither adds an item nor stops the approval.
  await decide(await waiting('material_request', { items }), true)
  expect(await owner.query('select code, qty::float from inventory order by code')).toEqual([
    { code: 'A', qty: 6.5 },
    { code: 'B', qty: 10 },
  ])
})

test('only an administrator of the company decides, and only on what the department approved', async () => {
  const id = await waiting('advance', { amount: 70 })
  const colleague = await newStaff(db, owner, { permissions: { hr: 'edit', approvals: ['hr'] } })
  for (const other of [colleague, await newOwner(db)]) {
    await expect(decide(id, true, other)).rejects.toMatchObject({ code: '42501' })
  }
  await decide(id, false)
  await expect(decide(id, true)).rejects.toThrow('request_decided')
  // An empty select list still gives one empty object per matching row, so [] means that the
  // refused advance left no cashbox row.
  expect(await owner.query('select from cashbox where id = $1', [id])).toEqual([])

  // Before the department's approval, approving and refusing fail with the same error as for a
  // request already decided.
  const early = await waiting('advance', { amount: 70, status: 'pending_dept' })
  await expect(decide(early, true)).rejects.toThrow('request_decided')
  await expect(decide(early, false)).rejects.toThrow('request_decided')
})
