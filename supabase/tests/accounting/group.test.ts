import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { GroupAccountTotal } from '../../../src/accounting/group/consolidateGroup'
import type { GroupInvitation } from '../../../src/accounting/group/GroupInvitations'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let [holding, company]: User[] = []
let group: string
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

/** A company whose owner has shown that his address is his own. */
async function newCompany(name: string): Promise<User> {
  const owner = await newOwner(db, { company_name: name })
  await db.query('update auth.users set email_confirmed_at = now() where id = $1', [owner.id])
  return owner
}
beforeEach(async () => {
  holding = await newCompany('Holding')
  company = await newCompany('Company')
  group = await newGroup(holding)
})

const idOf = async (rows: Promise<{ id: string }[]>) => (await rows)[0].id
const newGroup = (owner: User) => idOf(owner.query("insert into company_groups (name) values ('All') returning id"))
const invite = (to: User | string, name = 'Member', by = holding, into = group) =>
  idOf(
    by.query('insert into group_members (group_id, invited_email, display_name) values ($1, $2, $3) returning id', [
      into,
      typeof to === 'string' ? to : `${to.id}@company.test`,
      name,
    ]),
  )
const answer = (user: User, id: string, accept = true, name = 'Sara bint Ali', title = 'CEO') =>
  user.query('select respond_group_invitation($1, $2, $3, $4)', [id, accept, name, title])
const leave = (user: User, id: string) => user.query('select leave_group($1)', [id])
const revoke = (user: User, id: string) => user.query('select revoke_group_member($1)', [id])
const invitations = async (user: User) => {
  const [{ rows }] = await user.query<{ rows: GroupInvitation[] }>('select my_group_invitations() as rows')
  return rows.map(({ id, ...invitation }) => invitation)
}
const statusOf = async (id: string) =>
  (await holding.query<{ status: string }>('select status from group_members where id = $1', [id]))[0]?.status

const post = (user: User, amount: number, date: string) =>
  user.query("select post_journal_entry($1, $2, 'Owed', 'manual', null, $3)", [
    `je-${randomUUID()}`,
    date,
    JSON.stringify([
      { account: '1100', debit: amount },
      { account: '4000', credit: amount },
    ]),
  ])
/** The totals by company and account. */
async function totals(user = holding, from: string | null = null, to: string | null = null, of = group) {
  const [{ rows }] = await user.query<{ rows: GroupAccountTotal[] }>('select group_trial_balance($1, $2, $3) as rows', [
    of,
    from,
    to,
  ])
  return rows.map(row => `${row.member_label} ${row.account}: ${row.debit} ${row.credit}`)
}

test('the totals of a company cross over while it agrees, and only as totals', async () => {
  await post(holding, 10, '2026-01-01')
  for (const [amount, date] of [
    [100, '2026-01-31'],
    [20, '2026-02-01'],
    [3, '2026-02-28'],
  ] as const) {
    await post(company, amount, date)
  }
  const own = ['Holding 1100: 10 0', 'Holding 4000: 0 10']
  const member = await invite(company)
  expect(await totals()).toEqual(own)
  expect(await invitations(company)).toEqual([{ group_name: 'All', status: 'invited', last_access: null }])

  for (const _ of ['first', 'again']) await answer(company, member)
  expect(await invitations(company)).toEqual([{ group_name: 'All', status: 'accepted', last_access: null }])
  expect(await totals()).toEqual([...own, 'Member 1100: 123 0', 'Member 4000: 0 123'])
  // Debts as they stand at the end; what was earned before the period is no profit of it.
  expect(await totals(holding, '2026-02-01', '2026-02-27')).toEqual([
    ...['Holding 1100: 10 0', 'Holding 3100: 0 10'],
    ...['Member 1100: 120 0', 'Member 3100: 0 100', 'Member 4000: 0 20'],
  ])
  expect(await invitations(company)).toMatchObject([{ last_access: expect.any(String) }])
  expect(await holding.query('select * from journal_lines where tenant_id = $1', [company.id])).toEqual([])
  expect(
    await holding.query('select account, debit::int from app.account_totals($1, null, null)', [company.id]),
  ).toEqual([])

  await leave(company, member)
  await leave(company, member)
  expect(await totals()).toEqual(own)
  expect(await invitations(company)).toEqual([])
  await expect(answer(company, member)).rejects.toThrow('invitation_closed')
})

test('a closed year keeps its income statement in the group', async () => {
  await post(holding, 10, '2025-05-01')
  const open = await totals()
  await holding.query('select year_close_post(2025)')
  expect(await totals()).toEqual(open)
  await holding.query("select year_close_reverse(2025, 'Late bill')")
  expect(await totals()).toEqual(open)
})

test('only the company that was invited answers, and somebody puts a full name to it', async () => {
  const member = await invite(company)
  const stranger = await newCompany('Stranger')
  const clerk = await newStaff(db, company, { permissions: { views: ['journal'] } })
  const guest = await newStaff(db, company)

  expect(await invitations(stranger)).toEqual([])
  expect(await invitations(clerk)).toHaveLength(1)
  await expect(invitations(guest)).rejects.toThrow('not_allowed')
  for (const user of [stranger, holding]) await expect(answer(user, member)).rejects.toThrow('invitation_closed')
  await expect(answer(clerk, member)).rejects.toThrow('not_allowed')
  for (const [name, title] of [
    ['Sara  Ali ', 'CEO'],
    ['Sara bint Ali', ' C '],
    [null, null],
  ]) {
    await expect(answer(company, member, true, name as string, title as string)).rejects.toThrow('consent_req')
  }
  expect(await statusOf(member)).toBe('invited')

  for (const _ of ['first', 'again']) await answer(company, member, false, '', '')
  expect(await statusOf(member)).toBe('declined')
  await expect(answer(company, member)).rejects.toThrow('invitation_closed')
  await expect(leave(company, member)).rejects.toThrow('not_in_group')
})

test('an address that nobody confirmed receives no invitations, nor does the group its own', async () => {
  const unconfirmed = await newOwner(db)
  const member = await invite(unconfirmed)
  expect(await invitations(unconfirmed)).toEqual([])
  await expect(answer(unconfirmed, member)).rejects.toThrow('invitation_closed')
  await expect(answer(holding, await invite(holding))).rejects.toThrow('invitation_closed')
})

test('consent is given by the company alone, and withdrawn by either side', async () => {
  const member = await invite(company)
  for (const given of [
    `(status, member_tenant_id) = ('accepted', '${company.id}')`,
    "(status, consent_name) = ('invited', 'Sara bint Ali')",
  ]) {
    const [columns, values] = given.split(' = ')
    const sql = `insert into group_members (group_id, invited_email, display_name, ${columns.slice(1)}
      values ('${group}', 'a@b.test', 'Forged', ${values.slice(1)}`
    await expect(holding.query(sql)).rejects.toMatchObject({ code: '42501' })
  }
  await expect(holding.query("update group_members set status = 'accepted'")).rejects.toMatchObject({ code: '42501' })
  await answer(company, member)
  await expect(holding.query('delete from group_members')).rejects.toThrow('not_allowed')

  const stranger = await newCompany('Stranger')
  const clerk = await newStaff(db, holding, { permissions: { views: ['journal', 'reports'] } })
  for (const user of [stranger, company]) {
    await expect(revoke(user, member)).rejects.toThrow('not_in_group')
    await expect(totals(user)).rejects.toThrow('not_allowed')
  }
  for (const user of [stranger, holding]) await expect(leave(user, member)).rejects.toThrow('not_in_group')
  await expect(revoke(clerk, member)).rejects.toThrow('not_allowed')
  await expect(totals(clerk)).rejects.toThrow('not_allowed')
  expect(await statusOf(member)).toBe('accepted')

  await post(company, 5, '2026-01-01')
  expect(await totals()).toHaveLength(2)
  await revoke(holding, member)
  expect(await totals()).toEqual([])
  await holding.query('delete from group_members')
  expect(await statusOf(member)).toBeUndefined()
})

test('a company counts once in a group, by whatever address it was invited', async () => {
  await answer(company, await invite(company))
  const again = await invite('new@company.test')
  await db.query("update auth.users set email = 'New@company.test' where id = $1", [company.id])
  await expect(answer(company, again)).rejects.toMatchObject({ code: '23505' })
  // Another group is another matter.
  const other = await newCompany('Other')
  await answer(company, await invite('new@company.test', 'Member', other, await newGroup(other)))
  expect(await invitations(company)).toHaveLength(3)
})
