import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('a company that is just leaving its group is no longer read', async () => {
  const [holding, company] = [await newOwner(db), await newOwner(db)]
  await holding.query("insert into company_groups (id, name) values ('group', 'All')")
  await db.query(
    `insert into group_members (id, tenant_id, group_id, invited_email, display_name, status, member_tenant_id)
     values ('member', $1, 'group', 'a@b.test', 'Member', 'accepted', $2)`,
    [holding.id, company.id],
  )
  await company.query(
    `select post_journal_entry('je-1', '2026-01-01', 'Owed', 'manual', null,
       '[{"account": "1100", "debit": 5}, {"account": "4000", "credit": 5}]')`,
  )
  const read = async () => {
    const [{ rows }] = await holding.query<{ rows: object[] }>("select group_trial_balance('group') as rows")
    return rows
  }
  expect(await read()).toHaveLength(2)

  let reading: ReturnType<typeof read> | undefined
  await company.run(async tx => {
    await tx.query("select leave_group('member')")
    reading = read()
    await vi.waitFor(async () => {
      const { rows } = await db.query(
        'select from pg_locks join pg_stat_activity using (pid) where datname = current_database() and not granted',
      )
      expect(rows).toHaveLength(1)
    }, 10_000)
  })
  expect(await reading).toEqual([])
})
