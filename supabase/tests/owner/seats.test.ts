import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  await db.exec('delete from platform_owners; delete from app.platform_owner_config')
})
afterAll(() => db.close())

const confirm = async (user: User) => {
  await db.query('update auth.users set email_confirmed_at = now() where id = $1', [user.id])
  return user
}
const approve = (primary: User, recovery?: User) =>
  db.query(
    `insert into app.platform_owner_config (primary_email, recovery_email)
     select upper(a.email), b.email from auth.users a left join auth.users b on b.id = $2 where a.id = $1`,
    [primary.id, recovery?.id],
  )
/** What a procedure answers as status, or its refusal. */
const ask = (user: User, procedure: string) =>
  user.query<{ answer: { status: string } }>(`select ${procedure}() as answer`).then(
    ([{ answer }]) => answer.status,
    error => error.message,
  )
const claim = (user: User) => ask(user, 'claim_initial_platform_owner')
const enroll = (user: User) => ask(user, 'enroll_recovery_owner')
const statusOf = async (user: User) => (await user.query<{ it: object }>('select platform_owner_status() as it'))[0].it
const isOwner = async (user: User) => (await user.query<{ it: boolean }>('select is_platform_owner() as it'))[0].it

test('the approved account takes the first seat, and after it nobody', async () => {
  const [operator, other] = [await confirm(await newOwner(db)), await confirm(await newOwner(db))]
  expect(await claim(operator)).toBe('not_approved_primary')
  await approve(operator)
  expect(await claim(other)).toBe('not_approved_primary')
  expect(await statusOf(operator)).toMatchObject({ can_claim: true, is_primary: false })
  expect(await claim(operator)).toBe('claimed')
  expect(await claim(operator)).toBe('already_owner')
  expect([await isOwner(operator), await isOwner(other)]).toEqual([true, false])
})

test('approving another address ends the seat of a lost account, and nothing else does', async () => {
  const [lost, second, next] = await Promise.all([1, 2, 3].map(async () => confirm(await newOwner(db))))
  await approve(lost, second)
  await claim(lost)
  await enroll(lost)
  const addressOf = (user: User) => `${user.id}@company.test`
  const seats = async () => [await isOwner(lost), await isOwner(second), await isOwner(next)]
  const change = (column: string, address: string | null) =>
    db.query(`update app.platform_owner_config set ${column} = $1`, [address])
  await change('primary_email', ` ${addressOf(lost).toUpperCase()} `)
  await change('recovery_email', null)
  await change('recovery_email', ' ')
  expect(await seats()).toEqual([true, true, false])

  await change('primary_email', addressOf(next))
  expect(await seats()).toEqual([false, true, false])
  expect(await claim(lost)).toBe('not_approved_primary')
  expect(await claim(next)).toBe('claimed')
  await change('recovery_email', addressOf(lost))
  expect(await seats()).toEqual([false, false, true])
  expect(await enroll(next)).toBe('enrolled')
  expect(await seats()).toEqual([true, false, true])

  // The second account can take the place of the first.
  await db.query('update app.platform_owner_config set primary_email = recovery_email, recovery_email = null')
  expect(await statusOf(lost)).toMatchObject({ can_claim: true })
  expect(await claim(lost)).toBe('claimed')
  expect(await statusOf(lost)).toMatchObject({ is_primary: true })
  expect(await seats()).toEqual([true, false, false])
})

test.each([
  ['an address that nobody confirmed', async () => newOwner(db), 'email_not_confirmed'],
  ['a login that an employer made', async () => newStaff(db, await newOwner(db)), 'account_unavailable'],
  ['a login that was stopped', async () => newStaff(db, await newOwner(db), { active: false }), 'account_unavailable'],
])('%s gives no seat', async (_, made, refusal) => {
  const account = await made()
  if (refusal !== 'email_not_confirmed') await confirm(account)
  await approve(account)
  expect(await claim(account)).toBe(refusal)
  expect(await statusOf(account)).toMatchObject({ can_claim: false })

  // Nor the second one.
  await db.exec('delete from app.platform_owner_config')
  const operator = await confirm(await newOwner(db))
  await approve(operator, account)
  await claim(operator)
  expect(await enroll(operator)).toBe(refusal.replace('email_not', 'recovery_user_not'))
})

test('what a token or a sign-up form says of an address or a role grants nothing', async () => {
  const operator = await confirm(await newOwner(db))
  await approve(operator)
  const [{ email }] = (await db.query<{ email: string }>('select email from auth.users where id = $1', [operator.id]))
    .rows
  const liar = await confirm(await newOwner(db, { email, role: 'platform_owner', email_verified: true }))
  liar.caller.claims.email = email
  expect(await claim(liar)).toBe('not_approved_primary')
  for (const sql of [
    "insert into platform_owners values (auth.uid(), 'primary')",
    'select * from platform_owners',
    'select * from app.platform_owner_config',
    'update app.platform_owner_config set primary_email = auth.email()',
  ]) {
    await expect(liar.query(sql)).rejects.toMatchObject({ code: '42501' })
  }
})

test('the first operator alone gives the second account its seat, which then can do all but that', async () => {
  const [operator, second] = [await confirm(await newOwner(db)), await confirm(await newOwner(db))]
  await approve(operator)
  await claim(operator)
  expect(await enroll(operator)).toBe('recovery_not_configured')
  await db.exec("update app.platform_owner_config set recovery_email = 'nobody@operator.test'")
  expect(await enroll(operator)).toBe('recovery_user_not_found')
  await db.exec('delete from app.platform_owner_config')
  await approve(operator, second)
  expect(await enroll(second)).toBe('not_authorized')
  expect(await statusOf(second)).toMatchObject({ recovery_user_exists: false })
  expect(await statusOf(operator)).toMatchObject({ recovery_user_exists: true, recovery_enrolled: false })

  expect(await enroll(operator)).toBe('enrolled')
  expect(await enroll(operator)).toBe('already_enrolled')
  expect(await isOwner(second)).toBe(true)
  expect(await enroll(second)).toBe('not_authorized')
  await db.query('delete from auth.users where id = $1', [operator.id])
  expect(await isOwner(second)).toBe(true)
})

test('whoever lost the seat is refused at once', async () => {
  const operator = await confirm(await newOwner(db))
  await approve(operator)
  await claim(operator)
  expect(await operator.query('select tenant_companies_page()')).toHaveLength(1)
  await db.exec('delete from platform_owners')
  await expect(operator.query('select tenant_companies_page()')).rejects.toThrow('not_authorized')
  expect(await operator.query('select * from tenant_companies')).toEqual([])
  await expect(operator.query("insert into platform_settings (id) values ('main')")).rejects.toThrow('not_authorized')
})

test('an account that somebody else opened gives him neither a seat nor its power by the token that he kept', async () => {
  const thief = await confirm(await newOwner(db))
  const address = `${thief.id}@operator.test`
  await db.query('insert into app.platform_owner_config (primary_email) values ($1)', [address])
  // The operator opens the mail that moves the thief's account to his address.
  await db.query('update auth.users set email = $1 where id = $2', [address, thief.id])
  expect(await claim(thief)).toBe('not_authenticated')
  await db.query("insert into platform_owners (user_id, role) values ($1, 'primary')", [thief.id])
  expect(await isOwner(thief)).toBe(false)
  expect(await enroll(thief)).toBe('not_authorized')
})
