/*
 * Sends the same work from two operators at once and checks that it is booked a single time. It
 * needs a real Postgres server, since PGlite has one connection and can't run two transactions
 * side by side. The tests share the database without emptying it, so the rounds use different days
 * and the second test counts on no expenses being there before it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOperator, type User } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
let operators: User[]
beforeAll(async () => {
  db = await realPostgres()
  operators = [await newOperator(db), await newOperator(db, 'recovery')]
  await operators[0].query("insert into platform_partners (id, name, share_percent) values ('a', 'Ali', 100)")
  // One payment a day for a hundred days, so that whichever period wins has a profit to book.
  await operators[0].query(
    "insert into platform_revenue (date, amount) select '2020-01-01'::date + n, 1 from generate_series(0, 99) n",
  )
})
afterAll(() => db.close())

test('of closings at the same moment that share a day one wins, and its profit is booked once', async () => {
  for (let round = 0; round < 8; round++) {
    // Each round takes two days of its own, 10 and 11 January, then 12 and 13, up to 24 and 25, so
    // no round is refused because of an earlier one.
    const from = `2020-01-${10 + round * 2}`
    const periods = [`${round} x`, `${round} y`]
    for (const id of periods)
      await operators[0].query("select platform_draft_profit_period($1, $1, $2, $2::date + 1, 0, '')", [id, from])
    // One of them twice, as by two consoles.
    const answers = await Promise.allSettled(
      [...periods, periods[0]].map((id, at) =>
        operators[at % 2].query("select platform_close_profit_period($1, '')", [id]),
      ),
    )
    // How many are refused depends on who wins. If x does, only y is refused, as closing x again
    // is no error; if y does, both attempts at x are.
    const refusals = answers.flatMap(answer => (answer.status === 'rejected' ? [String(answer.reason.message)] : []))
    expect(refusals.length).toBeGreaterThan(0)
    for (const refusal of refusals) expect(refusal).toMatch('closed_periods_overlap')
    // One partner holds all the shares, so one closed period means exactly one row for the pair.
    expect(
      await operators[0].query(
        'select count(*)::integer as n from platform_partner_ledger where period_id = any ($1)',
        [periods],
      ),
    ).toEqual([{ n: 1 }])
  }
})

test('two consoles that write down what is due do it once', async () => {
  await db.query(`insert into platform_recurring_expenses (name, category, amount, start_date, day_of_month)
    select 'Hosting ' || n, 'cloud', 10, '2024-01-01', 1 + n from generate_series(1, 20) n`)
  // Counted before either console writes, because afterwards nothing is due. However the work is
  // divided, the two answers must add up to this number.
  const { rows } = await db.query<{ due: number }>(
    'select count(*)::integer as due from app.due_recurring_expenses(app.riyadh_day(now()))',
  )
  const answers = await Promise.all(
    operators.map(operator => operator.query<{ n: number }>('select platform_record_recurring() as n')),
  )
  expect(answers.flat().reduce((sum, { n }) => sum + n, 0)).toBe(rows[0].due)
  expect(await operators[0].query('select count(*)::integer as due from platform_expenses')).toEqual(rows)
})
