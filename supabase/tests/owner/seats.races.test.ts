import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('of claims at the same moment one takes the seat, and so it is with the second seat', async () => {
  const [operator, second] = [await newOwner(db), await newOwner(db)]
  await db.query('update auth.users set email_confirmed_at = now()')
  await db.query(
    `insert into app.platform_owner_config (primary_email, recovery_email)
     select a.email, b.email from auth.users a, auth.users b where a.id = $1 and b.id = $2`,
    [operator.id, second.id],
  )
  const atOnce = async (procedure: string) => {
    const ask = () => operator.query<{ status: string }>(`select ${procedure}() ->> 'status' as status`)
    return (await Promise.all(Array.from({ length: 6 }, ask))).map(([{ status }]) => status).sort()
  }
  expect(await atOnce('claim_initial_platform_owner')).toEqual([...Array(5).fill('already_owner'), 'claimed'])
  expect(await atOnce('enroll_recovery_owner')).toEqual([...Array(5).fill('already_enrolled'), 'enrolled'])
  expect((await db.query('select * from platform_owners')).rows).toHaveLength(2)
})
