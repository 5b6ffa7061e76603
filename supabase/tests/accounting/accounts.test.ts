/*
 * Checks what logins may do, from the sign-up that creates a company to staff with few rights, a
 * disabled login and a visitor. Each caller asks through its own login, so the answers come from
 * the database's rules. The tests share one database but make their own owners, which keeps their
 * rows apart. The log of page errors is the exception: the last test counts it as a whole, so an
 * entry logged by another test here would upset its numbers.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner, newStaff, serverOf, visitor } from '../../callers'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

test('a sign-up makes a company with its name and phone, and nothing more of what it claims', async () => {
  // The spaces around the name are to be trimmed, and the role and the admin flag are claims that
  // must have no effect.
  const told = { company_name: ' Najd ', owner_phone: '+966512345678', role: 'platform_owner', is_admin: true }
  const owner = await newOwner(db, told)
  expect(await owner.query('select company_name, phone from settings')).toEqual([
    { company_name: 'Najd', phone: '+966512345678' },
  ])
  expect(await owner.query('select id, trade_name, status from companies')).toEqual([
    { id: owner.id, trade_name: 'Najd', status: 'active' },
  ])
  expect(await owner.query('select company_id, status, is_company_admin from company_members')).toEqual([
    { company_id: owner.id, status: 'active', is_company_admin: true },
  ])
  expect(await owner.query('select is_platform_owner() as it')).toEqual([{ it: false }])
  // The update would leave the status as it is, so what is refused is the writing itself and not
  // the value.
  await expect(owner.query("update company_members set status = 'active'")).rejects.toMatchObject({ code: '42501' })
})

test('a staff login works for its company, until it is disabled', async () => {
  const owner = await newOwner(db)
  await owner.query("insert into customers (name) values ('Asir Trading')")
  const staff = await newStaff(db, owner)
  expect(await staff.query('select name from customers')).toEqual([{ name: 'Asir Trading' }])
  expect(await staff.query('select from companies')).toEqual([])

  await db.query('update staff_logins set active = false where user_id = $1', [staff.id])
  expect(await staff.query('select name from customers')).toEqual([])
  // The disabled login can still read its own record, and so learn that it is no longer active.
  expect(await staff.query('select active, company_id from staff_logins')).toEqual([
    { active: false, company_id: owner.id },
  ])
  // Not even a company of its own is left, where its sign-in would count as the owner's.
  await expect(
    staff.query("insert into customers (name, tenant_id) values ('Own', $1)", [staff.id]),
  ).rejects.toMatchObject({ code: '42501' })
})

// Each case gives the stored permissions and some rights with what `app.may` should say. 'crm'
// alone doesn't open sales, but in a record with `ver` 1 it does. A text where a list belongs
// grants nothing and raises no error.
test.each([
  ['the views as stored now', { views: ['crm'] }, { 'view:crm': true, 'view:sales': false, 'approve:hr': false }],
  [
    'an earlier record',
    { ver: 1, views: ['crm', 'cost_centers'] },
    { 'view:sales': true, 'view:marketing': true, 'view:projects': true },
  ],
  ['approvals are not views', { approvals: ['hr'] }, { 'approve:hr': true, 'view:hr': false, admin: false }],
  ['a broken record', { views: 'crm', grants: null }, { 'view:crm': false }],
])('rights of a staff login: %s', async (_, permissions, expected) => {
  const staff = await newStaff(db, await newOwner(db), { permissions })
  for (const [right, held] of Object.entries(expected)) {
    // The right is passed as the message, so a failure names it.
    expect(await staff.query('select app.may($1) as held', [right]), right).toEqual([{ held }])
  }
})

test('rights that only some hold guard reading and writing', async () => {
  const owner = await newOwner(db)
  const run = `insert into payroll (month, details, total, net_paid, gosi_deducted, gosi_employee, gosi_employer)
    values ('2026-05', '[]', 1, 1, false, 0, 0)`
  await serverOf(db, owner).query(run)
  const clerk = await newStaff(db, owner, { permissions: { views: ['inventory'] } })
  expect(await clerk.query('select from payroll')).toEqual([])
  // It sees no row to change, but must not take that for a success.
  await expect(clerk.query('update payroll set total = 0')).rejects.toMatchObject({ code: '42501' })
  // The 'hr' view is enough to read the payroll but not to delete from it.
  const planner = await newStaff(db, owner, { permissions: { views: ['cost_centers', 'hr'] } })
  expect(await planner.query('select from payroll')).toHaveLength(1)
  await expect(planner.query('delete from payroll')).rejects.toMatchObject({ code: '42501' })
  const manager = await newStaff(db, owner, { is_admin: true })
  expect(await manager.query('select from payroll')).toHaveLength(1)
})

test('page errors are heard from everybody, but not without end', async () => {
  // One query logs 400 errors, with texts longer than what is kept.
  const log = "select log_client_error(repeat('m', 900), repeat('s', 9000), '/', 'window') from generate_series(1, 400)"
  await visitor(db).query(log)
  const owner = await newOwner(db)
  await owner.query(log)
  // Of 400 errors each, 300 are kept for visitors and 60 for the owner, who is still heard after
  // the visitors' limit is used up. Messages are cut from 900 to 500 characters and stacks from
  // 9000 to 4000. Sorting by the count puts the owner first.
  const { rows } = await db.query(`select user_id, count(*)::int as kept, max(length(message)) as message,
    max(length(stack)) as stack from app.client_errors group by user_id order by kept`)
  expect(rows).toEqual([
    { user_id: owner.id, kept: 60, message: 500, stack: 4000 },
    { user_id: null, kept: 300, message: 500, stack: 4000 },
  ])
  // Whoever can add to the log through the function still can't read it.
  await expect(owner.query('select from app.client_errors')).rejects.toMatchObject({ code: '42501' })
})
