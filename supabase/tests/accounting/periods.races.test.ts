import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, serverOf, type User } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
let owner: User
let server: User
beforeAll(async () => {
  db = await realPostgres()
  owner = await newOwner(db)
  server = serverOf(db, owner)
})
afterAll(() => db.close())

const save = "insert into expenses (description, amount, date) values ('Rent', 1, '2026-03-31')"
const close = "insert into period_locks (locked_through) values ('2026-03-31')"

/** Saves a document but for the last step, and gives that one. */
async function startSaving(): Promise<() => Promise<void>> {
  let finish = () => {}
  const told = new Promise<void>(resolve => {
    finish = resolve
  })
  let stored = Promise.resolve()
  await new Promise<void>((written, refused) => {
    stored = server.run(async tx => {
      await tx.query(save)
      written()
      await told
    })
    stored.catch(refused)
  })
  return () => {
    finish()
    return stored
  }
}

test('a period closes behind the documents that are being saved, and takes none that comes later', async () => {
  // None of them waits for another.
  const savers = await Promise.all(Array.from({ length: 10 }, startSaving))
  const waiting = (callers: number) =>
    vi.waitFor(async () => {
      const { rows } = await db.query(
        'select from pg_locks join pg_database as here on here.oid = database where datname = current_database() and not granted',
      )
      expect(rows).toHaveLength(callers)
    }, 10_000)

  const held = owner.query(close).then(() => owner.query('select from expenses'))
  await waiting(1)
  const late = expect(server.query(save)).rejects.toThrow('period_locked')
  await waiting(2)
  for (const finish of savers) await finish()
  expect(await held).toHaveLength(10)
  await late
})
