/*
 * Follows profit periods from draft to closing, and the partner ledger that closing fills, with
 * recurring expenses and access to the procedures at the end. A usual test sets up partners with
 * share, puts money in with earn, then calls draft and close; the shares must total 100 before
 * draft is accepted. All tests use one database, and the tables are emptied before each, which
 * lets them reuse ids such as 'p0' and 'q'. Most refusals are recognised by the name in the error
 * message.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { addDays } from '../../../src/foundation/text/dates'
import type { ProfitSplitRow } from '../../../src/owner/books/partners/jsonColumns'
import { newOperator, newOwner, type User } from '../../callers'

let db: PGlite
let operator: User
beforeAll(async () => {
  db = await testDatabase()
  operator = await newOperator(db)
})
afterAll(() => db.close())
beforeEach(() =>
  db.exec(`truncate platform_revenue, platform_expenses, platform_invoices, platform_recurring_expenses, platform_partners,
    platform_profit_periods, platform_partner_ledger cascade`),
)

/**
 * Partners are named p0, p1 and so on by position, which is also their sort order. A second call
 * without emptying the table would reuse those ids.
 */
async function share(...percents: number[]) {
  for (const [at, percent] of percents.entries())
    await operator.query('insert into platform_partners (id, name, share_percent, sort) values ($1, $1, $2, $3)', [
      `p${at}`,
      percent,
      at,
    ])
}
/**
 * A negative amount becomes an expense of the same size. Both kinds are dated 1 March 2026, inside
 * the days that draft takes by default.
 */
const earn = (amount: number) =>
  amount > 0
    ? operator.query("insert into platform_revenue (date, amount) values ('2026-03-01', $1)", [amount])
    : operator.query("insert into platform_expenses (date, category, amount) values ('2026-03-01', 'cloud', $1)", [
        -amount,
      ])
/**
 * The id serves as the name too. Calling it again with the same id is allowed.
 */
const draft = (id: string, from = '2026-01-01', to = '2026-03-31', reserve = 0) =>
  operator.query('select platform_draft_profit_period($1, $1, $2, $3, $4, $5)', [id, from, to, reserve, '2030-01-01'])
const close = (id: string) => operator.query("select platform_close_profit_period($1, '2030-01-01')", [id])

// Shares are rounded to the cent and the difference goes to one partner. In the second case 15 %
// of 1234.56 is 185.18, leaving 1049.38; the rounded shares 419.75 + 314.81 + 314.81 are a cent
// short, so the first gets 419.76. In the third both halves round up to 500.01, a cent too much,
// so the first drops to 500.
test.each([
  ['what rounding leaves goes to the largest share', 10, 0, [33.33, 33.33, 33.34], 0, [3.33, 3.33, 3.34]],
  ['a reserve is held back first', 1234.56, 15, [40, 30, 30], 185.18, [419.76, 314.81, 314.81]],
  ['of equal shares the first takes it', 1000.01, 0, [50, 50], 0, [500, 500.01]],
  ['a loss is nobody’s', -500, 20, [50, 50], 0, [0, 0]],
  ['who has no share gets no row', 100, 0, [100, 0], 0, [100]],
])('%s', async (_, profit, reserve, percents, held, amounts) => {
  await share(...percents)
  await earn(profit)
  await draft('q', undefined, undefined, reserve)
  const [period] = await operator.query<{ split: ProfitSplitRow[] }>(
    'select profit::float, reserve_amount::float, distributable::float, split from platform_profit_periods',
  )
  // Added up in whole cents, so that floating-point remainders can't spoil the comparison.
  const distributable = amounts.reduce((sum, amount) => sum + Math.round(amount * 100), 0) / 100
  expect(period).toMatchObject({ profit, reserve_amount: held, distributable })
  expect(period.split.map(({ amount }) => amount)).toEqual(amounts)
})

test('shares that don’t total 100 % are never split, whatever the page sends', async () => {
  // Totals of nothing, 99.99 and 120: there is no tolerance, not even for a cent.
  for (const percents of [[], [33.33, 33.33, 33.33], [60, 60]]) {
    await db.exec('truncate platform_partners cascade')
    await share(...percents)
    await expect(draft('q')).rejects.toThrow('shares_not_complete')
  }
  // After the loop p0 and p1 hold 60 each. With p1 inactive and p0 at 100 the draft is accepted,
  // so only active partners count towards the total.
  await operator.query("update platform_partners set active = false where id = 'p1'")
  await operator.query("update platform_partners set share_percent = 100 where id = 'p0'")
  await draft('q')
  // The id p0 is taken already, but Postgres tests check constraints before unique keys, so the
  // share is what gets refused.
  await expect(share(120)).rejects.toThrow('share_percent_check')
  await expect(draft('r', undefined, undefined, 101)).rejects.toThrow('reserve_percent_check')
})

test('a closed period is booked once, stays, and no other takes its days', async () => {
  await share(60, 40)
  await earn(100)
  for (const id of ['q', 'q', 'r']) await draft(id)
  // Begins on the last day of q and so shares one day with it, while 'next' begins the day after
  // and can be closed. Drafts may overlap freely; the days are only guarded on closing.
  await draft('later', '2026-03-31', '2026-06-30')
  await draft('next', '2026-04-01', '2026-06-30')
  for (const id of ['q', 'q']) await close(id)
  await expect(close('nobody’s')).rejects.toThrow('period_is_gone')
  for (const id of ['r', 'later']) await expect(close(id)).rejects.toThrow('closed_periods_overlap')
  await close('next')
  await expect(operator.query("delete from platform_profit_periods where id = 'q'")).rejects.toThrow(
    'closed_period_stays',
  )
  // Only a draft by now, as its closing was refused, and so it can be deleted.
  await operator.query("delete from platform_profit_periods where id = 'r'")
  // Two rows in all: closing q a second time added nothing, and 'next' had no profit to share. The
  // entries carry the last day of the period.
  expect(
    await operator.query('select partner_id, entry_date::text, amount::float, reference from platform_partner_ledger'),
  ).toEqual([
    { partner_id: 'p0', entry_date: '2026-03-31', amount: 60, reference: 'q' },
    { partner_id: 'p1', entry_date: '2026-03-31', amount: 40, reference: 'q' },
  ])
})

test('a period is closed once it is over, with the profit and the shares that hold by then', async () => {
  await share(60, 40)
  await earn(100)
  // Ends today, and a period's last day has to be past before it can be closed.
  await draft('early', '2026-01-01', addDays(0))
  await expect(close('early')).rejects.toThrow('period_not_over')
  await draft('q')
  // Turns 60 and 40 into 40 and 60. The total is still 100, so the refusal can only come from the
  // change since the draft. The same statement run again restores the shares.
  await operator.query('update platform_partners set share_percent = 100 - share_percent')
  await expect(close('q')).rejects.toThrow('shares_have_changed')
  await operator.query('update platform_partners set share_percent = 100 - share_percent')
  await earn(-30)
  await expect(close('q')).rejects.toThrow('profit_has_changed')
  // Revenue of 30 offsets the expense of 30, so the profit is 100 again and the old draft can be
  // closed: the sum is compared, not the rows behind it.
  await earn(30)
  await close('q')
})

test('a period whose profit the books have changed since says so; one without days takes none from others', async () => {
  await share(100)
  await earn(100)
  for (const id of ['closed', 'draft']) await draft(id)
  await draft('next', '2026-04-01', '2026-06-30')
  // Ends before it begins and so contains no days. It is closed first, to show that it doesn't
  // block 'closed', whose dates lie between its two.
  await draft('backwards', '2026-12-31', '2026-01-01')
  for (const id of ['backwards', 'closed']) await close(id)
  const changed = async () => {
    const [{ periods }] = await operator.query<{ periods: object }>(
      "select platform_changed_periods('2030-01-01') as periods",
    )
    return periods
  }
  expect(await changed()).toEqual({})
  await earn(-30.5)
  // 100 - 30.5 = 69.5, the profit as it is now, for the closed period and the draft alike. The
  // other two don't contain the day of the expense and are left out.
  expect(await changed()).toEqual({ closed: 69.5, draft: 69.5 })
})

test('nobody books a share by hand, or changes what was booked', async () => {
  await share(100)
  await draft('q')
  const book = (kind: string, amount: number, date = '2026-01-01') =>
    operator.query(
      "insert into platform_partner_ledger (partner_id, entry_date, kind, amount) values ('p0', $3, $1, $2)",
      [kind, amount, date],
    )
  // Money taken out is negative. The same sum dated tomorrow, or with a plus sign, is refused
  // next.
  await book('withdrawal', -5)
  await expect(book('withdrawal', -5, addDays(1))).rejects.toThrow('paid_ahead')
  await expect(book('withdrawal', 5)).rejects.toThrow('check constraint')
  await expect(book('profit_share', 5)).rejects.toThrow('share_of_period')
  // These fail on missing rights, whatever the rows hold. The first differs from the attempt above
  // by naming a period_id, and is refused for that before the rule on shares is reached.
  for (const sql of [
    "insert into platform_partner_ledger (partner_id, entry_date, kind, amount, period_id) values ('p0', now(), 'profit_share', 5, 'q')",
    'update platform_partner_ledger set amount = -1',
    'delete from platform_partner_ledger',
    "update platform_profit_periods set split = '[]'",
    'delete from platform_partners',
    "insert into platform_expenses (date, category, amount, recurring_id) values (now(), 'cloud', 5, 'x')",
    'update platform_expenses set amount = 1',
  ])
    await expect(operator.query(sql)).rejects.toThrow('permission denied')
})

test('months of recurring expenses are written down once each, those after a pause too', async () => {
  const recur = (id: string, start: string, day: number, end: string | null = null) =>
    db.query(
      `insert into platform_recurring_expenses (id, name, category, amount, vat_amount, start_date, day_of_month, end_date)
       values ($1, $1, 'tools', 115, 15, $2, $3, $4)`,
      [id, start, day, end],
    )
  await recur('begins after its day', '2025-01-15', 10)
  await recur('ended', '2025-01-15', 10, '2025-02-28')
  await recur('paused', '2025-01-01', 1)
  await recur('old', '2000-01-01', 1)
  await operator.query("update platform_recurring_expenses set active = false where id = 'paused'")
  const due = async () => {
    const { rows } = await db.query<{ id: string; n: number; first: string; last: string }>(
      `select id, count(*)::integer as n, min(day)::text as first, max(day)::text as last
       from app.due_recurring_expenses('2025-03-20') group by id order by id`,
    )
    return rows.map(({ id, n, first, last }) => `${id}: ${n}, ${first} to ${last}`)
  }
  // For the first, 10 January lies before its start, so February is its first month. The paused
  // one is absent. One answer gives 'old' no more than 240 months, twenty years, beginning with
  // the oldest.
  expect(await due()).toEqual([
    'begins after its day: 2, 2025-02-10 to 2025-03-10',
    'ended: 1, 2025-02-10 to 2025-02-10',
    'old: 240, 2000-01-01 to 2019-12-01',
  ])
  const record = async () => (await operator.query('select platform_record_recurring() as n'))[0].n
  // 243 is 2 + 1 + 240, the months listed above for 20 March 2025. Recording goes by the current
  // day, so it has to find more.
  expect(await record()).toBeGreaterThan(243)
  // The elements are evaluated in order: a second run writes nothing, and only then is the list
  // read.
  expect([await record(), await due()]).toEqual([0, []])
  // A deleted expense must not come due again: the list below names only the paused one, which
  // gets all three months it missed.
  await operator.query("delete from platform_expenses where recurring_id = 'ended'")
  await operator.query("update platform_recurring_expenses set active = true where id = 'paused'")
  expect(await due()).toEqual(['paused: 3, 2025-01-01 to 2025-03-01'])
  const [{ figures }] = await operator.query<{ figures: object }>('select platform_expense_figures() as figures')
  expect(figures).toMatchObject({ due: [{ name: 'paused' }] })
})

test('a company’s owner gets no answer from any procedure of the books', async () => {
  const owner = await newOwner(db)
  // Builds a call for each procedure from the catalogue, with a null of the right type for every
  // argument, so a new one is covered without being added here. Without arguments string_agg gives
  // null, which format writes as nothing, leaving empty brackets.
  const { rows } = await db.query<{ call: string }>(
    `select format('%s(%s)', proname, (
       select string_agg('null::' || type::regtype, ', ') from unnest(proargtypes::oid[]) as type)) as call
     from pg_proc
     where pronamespace = 'public'::regnamespace and proname like 'platform\\_%' 
       and proname not in ('platform_owner_status', 'platform_contacts') -- these answer everybody`,
  )
  // Keeps the loop from passing because the query found few procedures or none.
  expect(rows.length).toBeGreaterThan(20)
  for (const { call } of rows) {
    // An answer and an error both become text, so a procedure that does answer fails the pattern
    // below. The call stands on both sides of the comparison to name the culprit.
    const refusal = owner.query(`select ${call}`).then(String, String)
    expect([call, await refusal]).toEqual([call, expect.stringMatching(/not_authorized|permission denied/)])
  }
})
