/*
 * Posts documents and journal entries for a company, gives some of their bank movements a date in
 * the next month, and compares what the cash flow statement then says per account. The statement
 * is read through `flows`, which also checks that its lines add up to closing less opening, so a
 * test that ignores the result still tests something. One database serves all tests, while
 * `beforeEach` creates a new owner, so figures start from nothing. The last test runs random tasks
 * over four months and relies on that built-in check alone.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { Procedures } from '../../../src/foundation/backend/schema'
import { REFUSALS, randomNumbers, tasksOf } from '../../bookkeeping'
import { newOwner, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
})
afterAll(() => db.close())

/** What came in for each account of a period, less what went out, in halalas: all that cash and bank have changed by. */
async function flows(from: string | null, to: string | null) {
  const [{ flow }] = await owner.query<{ flow: Procedures['cash_flow_statement']['Returns'] }>(
    'select cash_flow_statement($1, $2) as flow',
    [from, to],
  )
  // Amounts are rounded to whole halalas before they are subtracted and summed, because the exact
  // `toBe` below would fail on fractions such as 0.1 + 0.2.
  const halalas = (amount: number) => Math.round(amount * 100)
  const lines = flow.rows.map(row => [row.account, halalas(row.inflow) - halalas(row.outflow)] as const)
  expect(
    lines.reduce((sum, [, amount]) => sum + amount, 0),
    `${from} to ${to}`,
  ).toBe(halalas(flow.closing) - halalas(flow.opening))
  // Accounts whose inflow and outflow cancel out are dropped, so an empty object means no net
  // change for any account, not that nothing moved.
  return Object.fromEntries(lines.filter(([, amount]) => amount))
}

const MONTHS = [
  ['2025-01-01', '2025-01-31'],
  ['2025-02-01', '2025-02-28'],
  ['2025-03-01', '2025-03-31'],
  ['2025-04-01', '2025-04-30'],
]

/**
 * The mapped array turns into comma-separated placeholders inside the template: two values give
 * `($1,$2)`. The procedure's name is pasted in as text, since SQL can't bind a name as a
 * parameter.
 */
const call = (procedure: string, ...values: unknown[]) =>
  owner.query(`select ${procedure}(${values.map((_, at) => `$${at + 1}`)})`, values)

test('a payment that the bank dated into the next month tells there what it was for, also once it was taken back', async () => {
  const [rent, sale, van] = ['rent', 'sale', 'van'].map(name => `${name} ${owner.id}`)
  const [january, february] = MONTHS
  await call('post_expense', {
    ...{ id: rent, date: january[1], description: 'Rent', method: 'bank', amount: 100, vat_rate: 15, vat_amount: 15 },
  })
  await call('post_invoice', {
    ...{ id: sale, date: january[1], customer_name: 'Noor', payment_method: 'bank' },
    items: [{ id: 'l', qty: 1, unit_price: 1000, tax_rate: 0 }],
  })
  await owner.query(
    "insert into fixed_assets (id, name, acquisition_date, cost, payment_method) values ($1, 'Van', $2, 700, 'bank')",
    [van, january[1]],
  )
  await call('reconcile_movements', [rent, sale, van], '2025-02-02')
  // January stays empty because the bank dated all three on 2 February. There the van takes 700
  // riyals from 1500, the rent 100 from 5000 and its VAT 15 from 2100, while the sale brings 1000
  // to 4000: 18,500 halalas in all.
  const expected = [{}, { 1500: -70_000, 2100: -1500, 4000: 100_000, 5000: -10_000 }]
  const told = async () => [await flows(january[0], january[1]), await flows(february[0], february[1])]
  expect(await told()).toEqual(expected)
  // The lock covers both months before the expense is cancelled, so neither statement may change
  // afterwards.
  await owner.query('insert into period_locks (locked_through) values ($1)', [february[1]])
  await call('cancel_expense', rent)
  expect(await told()).toEqual(expected)
})

test('money of an entry written by hand tells what it was for where the bank dated it, also once it was reversed', async () => {
  const [january, february] = MONTHS
  const entry = `je-${owner.id}`
  await call('post_journal_entry', entry, january[1], 'Loan', 'manual', null, [
    { account: '1010', debit: 100 },
    { account: '2000', credit: 100 },
  ])
  await call('reconcile_movements', [`${entry}/1`], '2025-02-02')
  const told = async () => [await flows(january[0], january[1]), await flows(february[0], february[1])]
  expect(await told()).toEqual([{}, { 2000: 10_000 }])
  // The reversal is dated 31 January and isn't reconciled, so its money counts there, while the
  // original stays in February, where the bank put it.
  await call('reverse_journal_entry', entry, `${entry}-back`, january[1], '')
  expect(await told()).toEqual([{ 2000: -10_000 }, { 2000: 10_000 }])
})

test('a wrong bill whose payment the bank dated into the next month leaves no money in either', async () => {
  const [[from, day], [, to]] = MONTHS
  const bill = { id: `bill ${owner.id}`, date: day, supplier_name: 'Gulf', payment_method: 'bank' }
  await call('post_purchase', {
    ...bill,
    items: [{ id: 'l', description: 'Cups', qty: 1, unit_price: 50, tax_rate: 0 }],
  })
  await call('reconcile_movements', [bill.id], '2025-02-02')
  await call('cancel_bill', bill.id)
  // The second period runs from January to the end of February. With January empty as well,
  // nothing can be left for February.
  expect([await flows(from, day), await flows(from, to)]).toEqual([{}, {}])
})

test.each([1, 2])('whatever a company does, the statement of any period adds up (%i)', async seed => {
  const random = randomNumbers(seed * 7919)
  const { tasks, goToMonth } = tasksOf(db, owner, random)
  const names = Object.keys(tasks) as (keyof typeof tasks)[]
  for (const [month, [, end]] of MONTHS.entries()) {
    goToMonth(month + 1)
    for (let at = 0; at < 60; at++) {
      await Promise.resolve(tasks[names[random(names.length)]]()).catch(error => {
        // Refusals are an expected outcome of random tasks, such as touching a locked month. Any
        // other error fails the test.
        if (!new RegExp(`period_locked|not_allowed|${REFUSALS.source}`).test(`${error}`)) throw error
      })
    }
    // What is taken back of the first two counts today.
    if (month === 1) await owner.query('insert into period_locks (locked_through) values ($1)', [end])
  }
  // Four single months, all four together, and one period without an end. The results are dropped
  // because the check sits inside `flows`.
  for (const [from, to] of [...MONTHS, [MONTHS[0][0], MONTHS[3][1]], [MONTHS[0][0], null]]) await flows(from, to)
})
