import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, type User } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
let owner: User
beforeAll(async () => {
  db = await realPostgres()
  owner = await newOwner(db)
  await owner.query("insert into employees (id, name) values ('sara', 'Sara')")
})
afterAll(() => db.close())

/** As the service makes an account by its key. */
const account = (email: string) =>
  db.query('insert into auth.users (email, raw_app_meta_data) values ($1, $2)', [
    email,
    { company_id: owner.id, staff_id: 'sara' },
  ])

test('of several accounts that are made for an employee at the same moment one stays', async () => {
  const made = await Promise.allSettled([...'abcdefgh'].map(name => account(`${name}@staff.test`)))
  expect(made.filter(({ status }) => status === 'fulfilled')).toHaveLength(1)
  expect((await db.query("select from auth.users where email like '%@staff.test'")).rows).toHaveLength(1)
})

test('who is dismissed while the login is saved has none', async () => {
  for (let round = 0; round < 20; round++) {
    await owner.query("update employees set active = true where id = 'sara'")
    await Promise.all([
      owner.query("select save_staff_login('sara', 'sara@staff.test', false, '{crm}', '{}')"),
      owner.query("update employees set active = false where id = 'sara'"),
    ])
    expect((await db.query('select active, paused from staff_logins')).rows).toEqual([{ active: false, paused: true }])
  }
})
