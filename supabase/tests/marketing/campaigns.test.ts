/*
 * Checks the rules the database itself keeps for marketing campaigns and plans, by sending inserts
 * and updates as real users and reading back the refusal or the stored row. The tests share one
 * database, and each gets a new owner with a marketer on the staff. Rows of earlier tests stay in
 * it, so the exact lists expected here also depend on a user seeing just the rows of his own
 * company. The helpers build on each other: reach walks a campaign through statuses with move,
 * which is a change of one table.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
let marketer: User
beforeAll(async () => {
  db = await testDatabase()
})
// The employee must have the same id as the marketer's staff_id, because that is how the log comes
// to call the marketer Maha. The owner has no employee here and is logged by email. Putting
// owner.id into the id keeps it distinct from those of earlier tests.
beforeEach(async () => {
  owner = await newOwner(db)
  await owner.query("insert into employees (id, name) values ($1, 'Maha')", [`maha ${owner.id}`])
  marketer = await newStaff(db, owner, { staff_id: `maha ${owner.id}`, permissions: { views: ['marketing'] } })
})
afterAll(() => db.close())

/** What a campaign needs to go all the way. */
const READY = { name: 'Ramadan', channel: 'sms', budget: 9000, start_date: '2026-03-01', end_date: '2026-03-31' }

/**
 * Keys become column names and values become parameters: { name: 'x', budget: 5 } gives
 * (name,budget) values ($1,$2). Table and keys go into the SQL as they are, so they must be
 * literals of the tests.
 */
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
 * The changes are SQL text, so one update can set several columns at once, which the tests of
 * locked rows rely on. Postgres reports no error for an update that matches no row, so success
 * alone does not prove that something changed.
 */
const change = (table: string, id: string, changes: string, by = marketer) =>
  by.query(`update ${table} set ${changes} where id = '${id}'`)
/**
 * The text in more follows the status directly and has to bring its own comma.
 */
const move = (id: string, status: string, by = marketer, more = '') =>
  change('marketing_campaigns', id, `status = '${status}'${more}`, by)
/**
 * One at a time and in the order given, since a status is accepted or refused by the one before
 * it. The steps are taken as the marketer.
 */
async function reach(id: string, ...statuses: string[]) {
  for (const status of statuses) await move(id, status)
}
/**
 * Gives the whole message, so toBe compares it exactly, where toThrow with a string would accept a
 * part of it.
 */
const refusalOf = (attempt: Promise<unknown>) =>
  attempt.then(
    () => 'done',
    error => error.message,
  )

test('a campaign is approved by an administrator alone, and its log says who did what', async () => {
  const id = await add('marketing_campaigns', READY)
  await reach(id, 'planning', 'budget_review', 'approval')
  expect(await refusalOf(move(id, 'scheduled', owner))).toBe('marketing:approved_budget_required')
  expect(await refusalOf(move(id, 'scheduled', marketer, ', approved_budget = 8000'))).toBe(
    'marketing:approval_not_permitted',
  )
  // Less than the 9000 asked for may be approved. After the return to approval, the second sum is
  // compared with this one, which gives the log its '8000 → 7000'.
  await move(id, 'scheduled', owner, ', approved_budget = 8000')
  await reach(id, 'approval')
  await move(id, 'scheduled', owner, ', approved_budget = 7000')
  await move(id, 'cancelled', marketer, ", cancel_reason = 'Too late'")

  // Sorting is by time alone, yet the second approval writes two rows in one update, approved and
  // then budget_revised, so their times have to differ. The two refused moves above leave no row.
  const log = await marketer.query<Record<string, string>>(
    'select action, from_status, to_status, actor, note from marketing_events where entity_id = $1 order by at',
    [id],
  )
  const by = owner.caller.claims.email
  expect(log.map(({ action, to_status, actor, note }) => [action, to_status, actor, note])).toEqual([
    ['created', 'draft', 'Maha', null],
    ['status', 'planning', 'Maha', null],
    ['status', 'budget_review', 'Maha', null],
    ['status', 'approval', 'Maha', null],
    ['approved', 'scheduled', by, null],
    ['returned', 'approval', 'Maha', null],
    ['approved', 'scheduled', by, null],
    ['budget_revised', null, by, '8000 → 7000'],
    ['status', 'cancelled', 'Maha', 'Too late'],
  ])
  await expect(marketer.query('delete from marketing_events')).rejects.toThrow('denied')
})

// Each row holds a label, what differs from READY, the statuses to pass first, the update to
// refuse and the code without its prefix. A reason of one space counts as none.
test.each<[string, object, string[], string, string]>([
  ['a review without a budget', { budget: 0 }, ['planning'], "status = 'budget_review'", 'budget_required'],
  [
    'approval without an end',
    { end_date: null },
    ['planning', 'budget_review'],
    "status = 'approval'",
    'dates_required',
  ],
  ['an end without a reason', {}, [], "status = 'cancelled', cancel_reason = ' '", 'cancel_reason_required'],
  ['a step left out', {}, ['planning'], "status = 'approval'", 'transition_not_allowed'],
  ['a budget that nobody approved', {}, ['planning'], 'approved_budget = 5', 'approval_not_permitted'],
  ['another budget than was reviewed', {}, ['planning', 'budget_review'], 'budget = 5', 'campaign_locked'],
])('no campaign takes %s', async (_, values, way, changes, refusal) => {
  const id = await add('marketing_campaigns', { ...READY, ...values })
  // These steps have to succeed, so that the refusal below can come from the last update alone.
  await reach(id, ...way)
  await expect(change('marketing_campaigns', id, changes)).rejects.toThrow(`marketing:${refusal}`)
})

test('a campaign begins as a draft with a reference of its own, and is filled in until its budget is reviewed', async () => {
  for (const planted of [{ status: 'active' }, { approved_budget: 5 }]) {
    await expect(add('marketing_campaigns', { ...READY, ...planted })).rejects.toThrow(/marketing:(new|approval)/)
  }
  // The inserts run one after the other, which settles who gets MC-0001. The planted X is replaced
  // without an error, as is the Y below.
  const ids = [await add('marketing_campaigns', { ...READY, ref: 'X' }), await add('marketing_campaigns', READY)]
  await reach(ids[0], 'planning')
  await change('marketing_campaigns', ids[0], "budget = 7, ref = 'Y'")
  // Without a status no rule would hold it.
  await expect(change('marketing_campaigns', ids[0], 'status = null')).rejects.toThrow('null value')
  // The numbers start at 0001 although earlier tests added campaigns to this database, so each
  // company has its own count. Budgets come back as strings.
  expect(await owner.query('select ref, budget from marketing_campaigns order by ref')).toEqual([
    { ref: 'MC-0001', budget: '7' },
    { ref: 'MC-0002', budget: '9000' },
  ])
  await expect(owner.query('delete from marketing_campaigns')).rejects.toThrow('denied')
})

test('an approved plan stays as it is until it is reopened, as a new version', async () => {
  const plan = { title: 'Spring', period_type: 'quarterly', year: 2026, period_no: 1 }
  await expect(add('marketing_plans', { ...plan, status: 'approved' })).rejects.toThrow('marketing:transition')
  // The planted 7 is not kept: the plan starts at 1, and the one reopening below makes it 2.
  const id = await add('marketing_plans', { ...plan, version: 7 })
  const set = (changes: string, by = marketer) => refusalOf(change('marketing_plans', id, changes, by))

  expect(await set("status = 'approved'", owner)).toBe('marketing:transition_not_allowed')
  expect(await set("status = 'submitted', budget = 5")).toBe('done')
  expect(await set("status = 'approved'")).toBe('marketing:approval_not_permitted')
  expect(await set("status = 'approved'", owner)).toBe('done')
  expect(await set('budget = 6', owner)).toBe('marketing:plan_locked')
  // Reopening and editing have to be two updates. In one, the budget would change while the stored
  // plan is still approved.
  expect(await set("status = 'draft', budget = 6", owner)).toBe('marketing:plan_locked')
  expect(await set("status = 'draft'")).toBe('done')
  // The budget is free again, but the version written along with it is ignored without an error.
  expect(await set('budget = 6, version = 1')).toBe('done')
  expect(await owner.query('select ref, version, budget from marketing_plans')).toEqual([
    { ref: 'MP-0001', version: 2, budget: '6' },
  ])
})

test('no record of marketing names a campaign or a plan of another company', async () => {
  const stranger = await newOwner(db)
  const campaign_id = await add('marketing_campaigns', READY, stranger)
  const plan_id = await add('marketing_plans', { title: 'x', period_type: 'annual', year: 2026 }, stranger)
  // Apart from the id of the stranger, the values are ordinary, and crm_leads has to keep the same
  // rule as the marketing tables.
  const attempts: [string, object][] = [
    ['marketing_campaigns', { ...READY, plan_id }],
    ['marketing_objectives', { plan_id, title: 'x', metric: 'leads', target: 1 }],
    ['marketing_tasks', { campaign_id, title: 'x' }],
    ['marketing_campaign_channels', { campaign_id, channel_key: 'sms' }],
    ['marketing_content_items', { campaign_id, title: 'x' }],
    ['marketing_assets', { campaign_id, name: 'x' }],
    ['marketing_creative_requests', { campaign_id, title: 'x' }],
    ['crm_leads', { campaign_id, name: 'x' }],
  ]
  for (const [table, values] of attempts) {
    // The table is passed as the message, so a failure tells which of the eight let the id
    // through.
    await expect(add(table, values), table).rejects.toThrow('marketing:unknown_record')
  }
})
