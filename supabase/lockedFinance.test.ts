/*
 * Tests the lock on finance sections against a test database. An owner can ask for a section to be
 * opened but can't approve it, neither in the request itself nor by a later update. An operator's
 * approval then lets the owner write to that section while another stays locked.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../backend/database'
import { testDatabase } from '../backend/testing'
import { newOwner } from './callers'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

test('only the operators open a locked section', async () => {
  const [owner, operator] = [await newOwner(db), await newOwner(db)]
  // Written on the database itself, not through either user.
  await db.query("insert into platform_owners (user_id, role) values ($1, 'primary')", [operator.id])
  const ask = (status: string) =>
    owner.query(
      `insert into unlock_requests
         (feature, requester_name, requester_title, requester_id_number, letter_version, letter_text, status)
       values ('approval_limits', 'Ali bin Saad', 'CEO', '1234567890', '1', 'Letter', $1)`,
      [status],
    )
  const limit = () => owner.query("insert into approval_limits (dept, max_amount) values ('finance', 5000)")
  const decide = "update unlock_requests set status = 'approved'"

  // 42501 is PostgreSQL's code for a missing privilege.
  await expect(ask('approved')).rejects.toMatchObject({ code: '42501' })
  await ask('pending')
  await expect(owner.query(decide)).rejects.toMatchObject({ code: '42501' })
  await expect(limit()).rejects.toThrow('section_locked')
  expect(await operator.query(`${decide} returning feature`)).toEqual([{ feature: 'approval_limits' }])
  await limit()
  // The approval was for approval_limits, so the accounts stay closed.
  await expect(
    owner.query("insert into chart_accounts (code, name_ar, kind) values ('5900', 'أخرى', 'expense')"),
  ).rejects.toThrow('section_locked')
})
