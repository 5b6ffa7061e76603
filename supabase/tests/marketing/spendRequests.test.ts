/*
 * Follows a spend request from marketing's question to the books. The marketer asks, the
 * accountant decides, and the approval either pays at once, with an expense, a cashbox row and a
 * charge to the campaign, or hands out a custody that is settled later by receipts, each with a
 * decision of its own. The helpers follow that order: ask or custody, decide, settle, decideClaim.
 * All tests share one database, while owner, staff and campaign are new for each.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { todayISO } from '../../../src/foundation/text/dates'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
let marketer: User
let accountant: User
let campaign: string
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
  marketer = await newStaff(db, owner, { staff_id: 'm', permissions: { views: ['marketing'] } })
  // The finance approval is what lets this user decide. The marketer, who lacks it, is refused as
  // forbidden.
  accountant = await newStaff(db, owner, { staff_id: 'a', permissions: { views: ['journal'], approvals: ['finance'] } })
  // This has to come after the marketer is made, because add falls back on the marketer of the
  // moment when no user is given.
  campaign = await add('marketing_campaigns', { name: 'Ramadan', channel: 'sms' })
})
afterAll(() => db.close())

async function add(table: string, values: object, by = marketer): Promise<string> {
  const names = Object.keys(values)
  const places = names.map((_, at) => `$${at + 1}`)
  const [{ id }] = await by.query<{ id: string }>(
    `insert into ${table} (${names}) values (${places}) returning id`,
    Object.values(values),
  )
  return id
}

/**
 * The values are spread last, so a test can replace any default, the campaign included.
 */
const ask = (values: object = {}, by = marketer) =>
  add(
    'marketing_spend_requests',
    { campaign_id: campaign, amount: 1000, spend_date: '2026-03-05', funding: 'direct', ...values },
    by,
  )
/**
 * The spaces around the name are deliberate: the custody must come out as plain Omar.
 */
const custody = (by = marketer) => ask({ funding: 'custody', custodian_name: ' Omar ' }, by)

interface Decision {
  decision?: string
  note?: string
  custodian?: string
  vat?: number
}
/**
 * What is left out reaches the function as null, or as 0 for the VAT, so a test names just what it
 * is about. Calling it with an id alone is an approval by the accountant.
 */
const decide = (id: string, by = accountant, { decision = 'approve', note, custodian, vat = 0 }: Decision = {}) =>
  by.query('select mkt_decide_request($1, $2, $3, $4, $5)', [id, decision, note ?? null, custodian ?? null, vat])
/**
 * The claim is the id of the receipt. A new one is drawn for each call, so two calls are two
 * receipts unless a test passes the same claim twice to stand for a repeat.
 */
const settle = (
  id: string,
  amount: number,
  { receipt = 'R1', by = marketer, claim = String(crypto.randomUUID()) } = {},
) => by.query('select mkt_submit_settlement($1, $2, null, $3, $4)', [id, amount, receipt, claim])
const decideClaim = (id: string, approve: boolean) =>
  accountant.query("select decide_petty_cash_claim($1, $2, '', 'Other')", [id, approve])

/**
 * The order is settled, awaiting, left, as in the select. The sums arrive as strings and are made
 * numbers here.
 */
const figures = async (id: string) => {
  const [row] = await owner.query<Record<string, string>>(
    'select settled_amount, awaiting_amount, left_amount from marketing_spend_requests where id = $1',
    [id],
  )
  return Object.values(row).map(Number)
}
/**
 * There is no filter by company: the owner sees just his own rows, and toMatchObject on a list
 * also checks its length.
 */
const rows = (table: string) => owner.query(`select * from ${table}`)
/** What the company's books hold: the balance of each account that moved. */
const books = async () =>
  Object.fromEntries(
    (
      await owner.query<{ account: string; balance: string }>(
        'select account, sum(debit - credit) as balance from journal_lines group by account',
      )
    ).map(({ account, balance }) => [account, Number(balance)]),
  )

test('an approval pays a direct spend from the bank and charges the campaign, in one step', async () => {
  const id = await ask({ description: 'Posters' })
  for (const _ of ['once', 'after a lost answer']) await decide(id)
  // The expense carries the id of the request, and its description joins that of the request with
  // the name of the campaign.
  expect(await rows('expenses')).toMatchObject([
    { id, amount: '1000.00', category: 'تسويق وإعلان', method: 'bank', description: 'Posters — Ramadan' },
  ])
  expect(await rows('cashbox')).toMatchObject([{ id, amount: '-1000.00', method: 'bank' }])
  expect(await rows('marketing_spend')).toMatchObject([{ id, campaign_id: campaign, amount: '1000.00' }])
  expect(await books()).toMatchObject({ 5000: 1000, 1010: -1000 })

  // The expense was a mistake: the campaign never cost that, and marketing can ask for it again.
  for (const expense of [id, `${id}/2`]) {
    // The approval after the first deletion books its expense under the same id with /2 added, and
    // the second round deletes that one. Had the delete matched nothing, the campaign's spend
    // would still be there on the next line.
    await owner.query('delete from expenses where id = $1', [expense])
    expect(await rows('marketing_spend')).toEqual([])
    expect(await books()).toMatchObject({ 5000: 0, 1010: 0 })
    // The request goes back by itself, so there is no note from anyone.
    expect(await rows('marketing_spend_requests')).toMatchObject([{ status: 'returned', review_note: null }])
    await marketer.query("update marketing_spend_requests set status = 'pending'")
    await decide(id)
    expect(await rows('marketing_spend')).toMatchObject([{ amount: '1000.00' }])
    expect(await books()).toMatchObject({ 5000: 1000, 1010: -1000 })
  }
})

test('the VAT in a direct spend is recovered, and never a cost', async () => {
  const id = await ask({ amount: 100.01 })
  // The VAT is a rate contained in the sum: 100.01 / 1.15 = 86.97 is the cost in account 5000, and
  // the other 13.04 is the tax. The bank and the campaign's own spend still show the full 100.01.
  await decide(id, accountant, { vat: 15 })
  expect(await rows('cashbox')).toMatchObject([{ amount: '-100.01' }])
  expect(await rows('marketing_spend')).toMatchObject([{ amount: '100.01' }])
  expect(await books()).toMatchObject({ 5000: 86.97, 1010: -100.01 })
  await expect(decide(await ask(), accountant, { vat: 900 })).rejects.toThrow('mkt_decide:posting_failed')
})

test('a custody is handed out, and what accounting approves of its receipts is what the campaign cost', async () => {
  const id = await custody()
  await decide(id)
  expect(await rows('petty_cash_custodies')).toMatchObject([{ id, custodian_name: 'Omar', issued_amount: '1000.00' }])
  // Cash handed out is not yet a cost of the campaign. It becomes one receipt by receipt, as they
  // are approved.
  expect(await rows('marketing_spend')).toEqual([])
  expect(await figures(id)).toEqual([0, 0, 1000])

  const claim = crypto.randomUUID()
  await settle(id, 400, { claim })
  await settle(id, 400, { claim }) // once more, because the answer was lost
  // The 400 counts once, since both calls carry the same claim. It is held back from what is left
  // before anyone has decided on it, so the next receipt is measured against 600, and one cent
  // more is refused.
  expect(await figures(id)).toEqual([0, 400, 600])
  await expect(settle(id, 600.01)).rejects.toThrow('mkt_settle:exceeds_custody')
  for (const _ of ['lost', 'answered']) await decideClaim(claim, true)
  expect(await figures(id)).toEqual([400, 0, 600])

  const refused = crypto.randomUUID()
  await settle(id, 600, { claim: refused })
  // A refused receipt gives its sum back: the 600 was awaiting and is now left again.
  await decideClaim(refused, false)
  expect(await figures(id)).toEqual([400, 0, 600])

  await owner.query("select return_petty_cash('back', $1, 500, 'ar')", [id])
  // Returned cash lowers what is left and not what is settled: 1000 - 400 - 500 = 100.
  expect(await figures(id)).toEqual([400, 0, 100])
  await expect(settle(id, 101)).rejects.toThrow('mkt_settle:exceeds_custody')

  // Whoever decides on more money for the campaign sees all that it has had, with receipts or without.
  await settle(id, 70)
  // The custody is already decided, so this new request is the single pending one, and it shows
  // what the campaign had before. In custody are the 70 awaiting and the 30 left, 100 together,
  // next to the 400 spent.
  await ask()
  const [{ pending }] = await accountant.query<{ pending: object[] }>(
    "select marketing_money() -> 'pending' as pending",
  )
  expect(pending).toMatchObject([{ spent: 400, in_custody: 100 }])

  // Without its expense the receipt waits for its decision again.
  await owner.query('delete from expenses where id = $1', [claim])
  // An approved receipt is booked as an expense under its claim id. With that gone, its 400 joins
  // the 70 still awaiting, nothing is settled, and the 30 left does not move.
  expect(await figures(id)).toEqual([0, 470, 30])
})

test('what the bank has paid of the same sum is told before it is paid once more', async () => {
  await ask()
  // Reads the first pending request, which is the right one as long as a test has asked just once.
  const paid = async () => (await accountant.query("select marketing_money() #> '{pending,0,paid}' as paid"))[0].paid
  const ads = { description: 'Ads', date: '2026-03-09', category: 'Ads', method: 'bank' }
  // One more than the 1000 asked for, so it must not be reported. The dates do differ in the match
  // below, the 9th against the 5th, so a payment need not be of the same day.
  await owner.query('select post_expense($1)', [{ ...ads, id: `other ${owner.id}`, amount: 1001 }])
  expect(await paid()).toBeNull()
  await owner.query('select post_expense($1)', [{ ...ads, id: `same ${owner.id}`, amount: 1000 }])
  expect(await paid()).toEqual({ description: 'Ads', date: '2026-03-09' })
  await owner.query('select cancel_expense($1)', [`same ${owner.id}`])
  expect(await paid()).toBeNull()
})

// The attempts are functions because the request they act on is made inside the test. A note of
// one space counts as no reason.
test.each<[string, string, (id: string) => Promise<unknown>]>([
  ['marketing', 'mkt_decide:forbidden', id => decide(id, marketer)],
  ['another company', 'mkt_decide:not_pending', async id => decide(id, await newOwner(db))],
  [
    'a return without a reason',
    'mkt_decide:note_required',
    id => decide(id, accountant, { decision: 'return', note: ' ' }),
  ],
  ['another word than the two', 'bad_decision', id => decide(id, accountant, { decision: 'settle' })],
])('nothing is decided by %s', async (_, refusal, attempt) => {
  const id = await ask()
  await expect(attempt(id)).rejects.toThrow(refusal)
  // A refusal must leave no trace: the request still waits and no money has moved.
  expect(await rows('marketing_spend_requests')).toMatchObject([{ status: 'pending' }])
  expect(await rows('cashbox')).toEqual([])
})

test('nobody but the owner approves money that he asked for himself', async () => {
  const both = await newStaff(db, owner, {
    staff_id: 'b',
    permissions: { views: ['marketing'], approvals: ['finance'] },
  })
  const id = await ask({}, both)
  await expect(decide(id, both)).rejects.toThrow('mkt_decide:own_request')
  // The same request passes when someone else decides on it, so it was the person that was
  // refused. The owner then approves a request of his own.
  await decide(id)
  await decide(await ask({}, owner), owner)
  expect(await rows('marketing_spend')).toHaveLength(2)
})

test('what was asked for in a month that was closed since is paid today, and the campaign’s day stays', async () => {
  const [direct, cash] = [await ask(), await custody()]
  // The month is closed after the requests were made, so their day, 5 March, was still open when
  // they were written.
  await owner.query("insert into period_locks (locked_through) values ('2026-03-31')")
  for (const id of [direct, cash]) await decide(id, accountant, { vat: 15 })
  const today = { day: todayISO() }
  // The three rows are one expense and two from the cashbox, as the custody takes cash out without
  // being an expense. The union has to be union all, or equal days would merge into one.
  expect(await owner.query('select date::text as day from expenses union all select date::text from cashbox')).toEqual(
    Array(3).fill(today),
  )
  expect(await owner.query('select issued_date::text as day from petty_cash_custodies')).toEqual([today])
  // Two requests and one spend keep the campaign's day. The custody has no spend yet, because no
  // receipt of it was approved.
  expect(
    await owner.query(
      'select spend_date::text from marketing_spend_requests union all select spend_date::text from marketing_spend',
    ),
  ).toEqual(Array(3).fill({ spend_date: '2026-03-05' }))
})

test('a closed day and a custody without a custodian leave the request as it was', async () => {
  const [late, nobody] = [await ask(), await ask({ funding: 'custody', spend_date: '2026-05-01' })]
  // Closed far into the future, so that today is closed as well and the payment cannot move to
  // today as it does for a month that is over.
  await owner.query("insert into period_locks (locked_through) values ('2100-03-31')")
  await expect(decide(late)).rejects.toThrow(/^period_locked/)
  await owner.query('update period_locks set locked_through = null')
  // A custody may be asked for without a custodian, but it is not handed out without one. A blank
  // name counts as none, and the name given with the decision is the one used.
  await expect(decide(nobody, accountant, { custodian: ' ' })).rejects.toThrow('mkt_decide:custodian_required')
  expect(await owner.query("select from marketing_spend_requests where status = 'pending'")).toHaveLength(2)
  await decide(nobody, accountant, { custodian: 'Sara' })
  expect(await rows('petty_cash_custodies')).toMatchObject([{ custodian_name: 'Sara' }])
})

test('a client plants no approval, and changes nothing of what was decided', async () => {
  const id = await ask()
  const approved = await custody()
  await decide(approved)
  // The bracket is left open on purpose: each forged insert adds one more value and closes it.
  const values = `('${campaign}', 5, '2026-03-01', 'direct'`
  const columns = 'campaign_id, amount, spend_date, funding'
  // Some attempts fail on the right to write the table or column at all, as denied. Others write a
  // status that clients may set, and fail on the step from the stored one.
  const forged: [string, RegExp][] = [
    [`insert into marketing_spend_requests (${columns}, status) values ${values}, 'approved')`, /denied/],
    [`insert into marketing_spend_requests (${columns}, settled_amount) values ${values}, 5)`, /denied/],
    [`insert into marketing_spend (campaign_id, amount, spend_date) values ('${campaign}', 5, '2026-03-01')`, /denied/],
    ['delete from marketing_spend', /denied/],
    ['update marketing_spend_requests set amount = 5', /denied/],
    ['update marketing_spend_requests set settled_amount = 5', /denied/],
    [`update marketing_spend_requests set status = 'approved' where id = '${id}'`, /not_allowed/],
    [`update marketing_spend_requests set status = 'returned' where id = '${id}'`, /not_allowed/],
    [`update marketing_spend_requests set status = 'pending' where id = '${approved}'`, /mkt_request:approved_locked/],
    [`delete from marketing_spend_requests where id = '${approved}'`, /mkt_request:approved_locked/],
  ]
  for (const [sql, refusal] of forged) {
    // The owner is refused just like the marketer, so being in charge does not open a way around
    // the decision.
    for (const user of [marketer, owner]) await expect(user.query(sql), sql).rejects.toThrow(refusal)
  }
  // Nobody takes the id under which the money will be booked.
  const expense = { id, description: 'x', amount: 5, date: '2026-03-01', method: 'cash' }
  // The request is still pending, yet its id is already reserved. An expense under it would stand
  // in the way of the one that the approval books.
  await expect(owner.query('select post_expense($1)', [expense])).rejects.toThrow('id_taken')
})

test('what was returned is asked for again or taken back', async () => {
  const [again, gone] = [await ask(), await ask()]
  for (const id of [again, gone]) await decide(id, accountant, { decision: 'return', note: 'Which posters?' })
  await marketer.query("update marketing_spend_requests set status = 'pending' where id = $1", [again])
  await marketer.query('delete from marketing_spend_requests where id = $1', [gone])
  // The earlier note stays on the request when it is asked for again, so whoever decides next can
  // read it.
  expect(await rows('marketing_spend_requests')).toMatchObject([{ status: 'pending', review_note: 'Which posters?' }])
})

test('no receipt settles what is not a custody of the company, or says nothing', async () => {
  const [direct, own] = [await ask(), await custody()]
  for (const id of [direct, own]) await decide(id)
  const stranger = await newOwner(db)
  // Another company and a colleague from sales get the same answer as a receipt for a direct
  // request. Postgres sorts NaN above every number, so it exceeds the custody. The last claim is
  // refused because the direct spend was already booked under that id.
  const attempts: [Promise<unknown>, string][] = [
    [settle(direct, 5), 'not_allowed'],
    [settle(own, 5, { by: stranger }), 'not_allowed'],
    [settle(own, 5, { by: await newStaff(db, owner, { permissions: { views: ['sales'] } }) }), 'not_allowed'],
    [settle(own, 5, { receipt: ' ' }), 'mkt_settle:receipt_required'],
    [settle(own, 0.001), 'mkt_settle:bad_amount'],
    [settle(own, Number.NaN), 'mkt_settle:exceeds_custody'],
    [settle(own, 5, { claim: direct }), 'id_taken'],
  ]
  for (const [attempt, refusal] of attempts) await expect(attempt).rejects.toThrow(refusal)
  const theirs = add('marketing_campaigns', { name: 'x', channel: 'sms' }, stranger)
  await expect(ask({ campaign_id: await theirs })).rejects.toThrow('marketing:unknown_record')
  // Both requests have to exist before the campaign is archived, since asking is refused
  // afterwards.
  const [waiting, returned] = [await ask(), await ask()]
  await decide(returned, accountant, { decision: 'return', note: 'Why?' })
  // This goes through the database connection itself and not through a user.
  await db.query("update marketing_campaigns set status = 'archived' where id = $1", [campaign])
  const reopened = marketer.query("update marketing_spend_requests set status = 'pending' where id = $1", [returned])
  // A new request, an approval and asking again are each refused, as each could lead to more money
  // for an archived campaign.
  for (const step of [ask(), decide(waiting), reopened])
    await expect(step).rejects.toThrow('marketing:campaign_archived')
  // Returning still works, so a request that was waiting when the campaign was archived can be
  // closed.
  await decide(waiting, accountant, { decision: 'return', note: 'Over' })
})
