import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, type User } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
let owner: User
let branch: string
beforeAll(async () => {
  db = await realPostgres()
})
beforeEach(async () => {
  owner = await newOwner(db)
  ;[{ id: branch }] = await owner.query<{ id: string }>("insert into branches (name) values ('Riyadh') returning id")
})
afterAll(() => db.close())

const done = async (calls: Promise<unknown>[]) =>
  (await Promise.allSettled(calls)).filter(({ status }) => status === 'fulfilled').length
const range = Array.from({ length: 8 }, (_, at) => at + 1)
const count = async (rows: string) => (await owner.query(`select from ${rows}`)).length

test('one of many pays a cycle, and one of many takes the payment back', async () => {
  const [{ id }] = await owner.query(
    "insert into branch_obligations (branch_id, title, next_due) values ($1, 'Shop', '2026-01-01') returning id",
    [branch],
  )
  const pay = () =>
    owner.query("select pay_obligation($1, $2, '2026-01-01', 100, '2026-01-01', 'cash')", [crypto.randomUUID(), id])
  expect(await done(range.map(pay))).toBe(1)
  expect([await count('expenses'), await count('cashbox')]).toEqual([1, 1])

  const [payment] = await owner.query('select id from branch_obligation_payments')
  await Promise.all(range.map(() => owner.query('select take_back_obligation_payment($1)', [payment.id])))
  expect([await count('expenses'), await count('cashbox')]).toEqual([2, 2])
})

test('a paper that many renew at once has one successor', async () => {
  const [{ id }] = await owner.query(
    "insert into branch_documents (branch_id, title) values ($1, 'Licence') returning id",
    [branch],
  )
  await Promise.all(range.map(() => owner.query('select renew_branch_document($1)', [id])))
  expect(await count('branch_documents')).toBe(2)
})

test('a vehicle has gone as far as the longest of trips that arrive together', async () => {
  const [{ id }] = await owner.query("insert into vehicles (branch_id, plate_no) values ($1, 'A') returning id", [
    branch,
  ])
  await Promise.all(
    range.map(trip =>
      owner.query("insert into vehicle_trips (vehicle_id, trip_date, km_end) values ($1, '2026-01-01', $2)", [
        id,
        trip * 100,
      ]),
    ),
  )
  expect(await owner.query('select odometer::int from vehicles')).toEqual([{ odometer: 800 }])
})
