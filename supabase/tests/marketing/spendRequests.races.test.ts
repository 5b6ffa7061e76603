/*
 * Sends calls for the same spend request at the same moment to a real Postgres, and checks the
 * totals left behind rather than which call won. One test approves a direct request many times,
 * the other lets receipts and returned cash compete for one custody. Both need a request made by
 * ask first, and a new owner for each test keeps the counts apart.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, type User } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
let owner: User
beforeAll(async () => {
  db = await realPostgres()
})
beforeEach(async () => {
  owner = await newOwner(db)
  // The campaign takes the owner's id, which is why ask can pass owner.id as campaign_id.
  await owner.query("insert into marketing_campaigns (id, name, channel) values ($1, 'Ramadan', 'sms')", [owner.id])
})
afterAll(() => db.close())

const ask = (funding: string, id = `${owner.id}-${funding}`) =>
  owner
    .query(
      `insert into marketing_spend_requests (id, campaign_id, amount, spend_date, funding, custodian_name)
       values ($1, $2, 500, '2026-03-01', $3, 'Omar')`,
      [id, owner.id, funding],
    )
    .then(() => id)
const approve = (id: string) => owner.query("select mkt_decide_request($1, 'approve')", [id])
/**
 * A select without columns still returns one empty row for each match, so the length is the count.
 */
const count = async (table: string) => (await owner.query(`select from ${table}`)).length
const done = async (calls: Promise<unknown>[]) =>
  (await Promise.allSettled(calls)).filter(({ status }) => status === 'fulfilled').length
const times = <Item>(count: number, make: (at: number) => Item) => Array.from({ length: count }, (_, at) => make(at))

test('one request is paid once, whoever presses at the same moment', async () => {
  const id = await ask('direct')
  // Each of the eight calls must succeed, because a repeated approval is answered like the first.
  // The counts below show that the money moved once.
  expect(await done(times(8, () => approve(id)))).toBe(8)
  expect(await Promise.all(['expenses', 'cashbox', 'marketing_spend', 'journal_entries'].map(count))).toEqual([
    1, 1, 1, 1,
  ])
})

test('receipts, their decisions and returned cash together never exceed a custody', async () => {
  const id = await ask('custody')
  await approve(id)
  const receipt = (at: number) =>
    owner.query('select mkt_submit_settlement($1, 100, null, $2, $3)', [id, `R${at}`, `${id}-${at}`])
  const giveBack = (at: number) => owner.query("select return_petty_cash($1, $2, 100, 'ar')", [`${id}-back${at}`, id])
  // Calls 0 and 4 return cash and the other six hand in receipts, 800 in all against a custody of
  // 500. Some must fail, so allSettled is used and failures are not counted.
  await Promise.allSettled(times(8, at => (at % 4 ? receipt(at) : giveBack(at))))
  const claims = await owner.query<{ id: string }>('select id from petty_cash_claims')
  // Every second claim is refused, which must free its sum again. With four claims and one return
  // accepted, 200 is approved and 500 - 100 - 200 = 200 is left.
  await Promise.allSettled(
    claims.map(({ id }, at) => owner.query("select decide_petty_cash_claim($1, $2, '', 'Other')", [id, at % 2 === 0])),
  )

  const [kept] = await owner.query(
    `select request.settled_amount = approved as settled, request.awaiting_amount = 0 as decided,
       request.left_amount = issued_amount - returned_amount - approved as remains, request.left_amount >= 0 as enough
     from marketing_spend_requests as request
     join petty_cash_custodies as custody on custody.id = request.id
     cross join (select coalesce(sum(amount), 0) as approved from petty_cash_claims where status = 'approved') as spent`,
  )
  expect(kept).toEqual({ settled: true, decided: true, remains: true, enough: true })
  // Without a single claim the sums above would agree at zero and prove nothing.
  expect(claims.length).toBeGreaterThan(0)
})
