/*
 * Lets several callers act on the same request at the same moment and checks that one outcome is
 * stored. Each test starts with a new owner, eight admins and a request type of two stages, fires
 * its calls together, and then counts rows as the owner, so the counts need no filter.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, newStaff, type User } from '../../callers'

/**
 * A real server, because PGlite has a single connection, on which statements can't overlap.
 */
let db: Awaited<ReturnType<typeof realPostgres>>
let owner: User
let sara: User
let managers: User[]
beforeAll(async () => {
  db = await realPostgres()
})
beforeEach(async () => {
  owner = await newOwner(db)
  sara = await newStaff(db, owner, { staff_id: `sara ${owner.id}` })
  managers = await Promise.all(
    Array.from({ length: 8 }, (_, at) => newStaff(db, owner, { staff_id: `${at} ${owner.id}`, is_admin: true })),
  )
  await owner.query("insert into employees (id, name) values ($1, 'Sara')", [`sara ${owner.id}`])
  await owner.query(
    "insert into request_types (code, name_ar, name_en, target_module, stages) values ('advance', 'A', 'A', 'hr', $1)",
    [
      [
        { key: 'a', department: 'hr' },
        { key: 'b', department: 'owner' },
      ],
    ],
  )
})
afterAll(() => db.close())

/**
 * Passing the same `id` again repeats a filing; without one each call is a new request.
 */
const file = async (by: User, id: string = randomUUID()) => {
  const values = { id, type_code: 'advance', title: 'Rent', amount: 900 }
  await by.query('select create_request($1, true)', [values])
  return id
}
/**
 * The stage is sent along so that a caller who loses stage 0 fails instead of deciding stage 1.
 */
const decide = (by: User, id: string, stage: number, decision = 'approved') =>
  by.query("select act_on_request($1, $2, 'Because', p_stage => $3)", [id, decision, stage])
/**
 * A select without columns still returns one empty row per match, so the length is the count.
 */
const count = async (table: string) => (await owner.query(`select from ${table}`)).length
const won = (results: PromiseSettledResult<unknown>[]) => results.filter(({ status }) => status === 'fulfilled').length

test('those who decide at the same moment make one decision, and the last one pays once', async () => {
  const id = await file(sara)
  expect(won(await Promise.allSettled(managers.map(manager => decide(manager, id, 0))))).toBe(1)
  expect(await owner.query('select status, current_stage from requests')).toEqual([
    { status: 'in_progress', current_stage: 1 },
  ])
  // Half of them are one person whose answers got lost.
  const deciders = managers.map((manager, at) => (at % 2 ? managers[0] : manager))
  // Successes aren't counted here, as a repeated decision may be answered like the first.
  await Promise.allSettled(deciders.map(manager => decide(manager, id, 1)))
  // One approval per stage makes two, with one payment and one event.
  expect([await count('request_approvals'), await count('cashbox'), await count('domain_events')]).toEqual([2, 1, 1])

  const fulfil = (by: User) =>
    by.query("insert into request_fulfillments (request_id, outcome, done_by) values ($1, 'done', 'X')", [id])
  expect(won(await Promise.allSettled(managers.map(fulfil)))).toBe(1)
})

test('a request that is taken back while somebody rejects or approves it ends in one way', async () => {
  const id = await file(sara)
  await decide(managers[0], id, 0)
  const results = await Promise.allSettled([
    sara.query('select cancel_request($1)', [id]),
    decide(managers[1], id, 1),
    decide(managers[2], id, 1, 'rejected'),
  ])
  // Whichever of the three comes first shuts out the other two.
  expect(won(results)).toBe(1)
  const [{ status }] = await owner.query('select status from requests')
  expect(await count('cashbox')).toBe(status === 'approved' ? 1 : 0)
  // The approval of stage 0 is there already; a cancellation adds none, a decision adds the
  // second.
  expect(await count('request_approvals')).toBe(status === 'cancelled' ? 1 : 2)
})

test('requests that are filed at once have numbers of their own, and one that is sent many times is one', async () => {
  // Eight requests take eight numbers, and eight sendings of one id take the ninth. A gap or a
  // repeat would break the row from 000001 to 000009.
  await Promise.all([...managers.map(manager => file(manager))])
  const id = randomUUID()
  await Promise.all(managers.map(() => file(sara, id)))
  const numbers = await owner.query<{ number: string }>('select number from requests order by number')
  expect(numbers.map(({ number }) => number.slice(-6))).toEqual(Array.from({ length: 9 }, (_, at) => `00000${at + 1}`))
})
