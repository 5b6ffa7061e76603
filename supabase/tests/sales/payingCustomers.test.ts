import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { addDays, todayISO } from '../../../src/foundation/text/dates'
import { newOwner, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
  await owner.query("insert into customers (name, credit_limit) values ('Noor', 5000)")
})
afterAll(() => db.close())

const today = todayISO()
let made = 0
const newId = () => `${++made} ${owner.id}`
const call = async <Answer>(sql: string, ...values: unknown[]): Promise<Answer> =>
  (await owner.query<{ answer: Answer }>(`select to_jsonb(${sql}) as answer`, values))[0].answer

async function sell(total: number, changes: object = {}) {
  const items = [{ id: 'l', description: 'Service', qty: 1, unit_price: total, tax_rate: 0 }]
  const sale = { id: newId(), date: today, customer_name: 'Noor', payment_method: 'credit', items, ...changes }
  return (await call<{ document: { id: string; number: string } }>('post_invoice($1)', sale)).document
}
const planFor = (invoice_number: string | null, total: number, changes: object = {}) =>
  call<{ id: string }>('create_installment_plan($1)', {
    ...{ id: newId(), invoice_number, customer_name: 'Noor', total, count: 4, frequency: 'monthly' },
    ...{ first_due: addDays(-40), ...changes },
  })

/** What is left to collect, by number. */
const left = async () =>
  Object.fromEntries(
    (await call<{ rows: { seq: number; remaining: number }[] }>('installments_page()')).rows.map(row => [
      row.seq,
      row.remaining,
    ]),
  )
async function collect(seq: number, amount: number) {
  const { rows } = await call<{ rows: { id: string; seq: number; remaining: number }[] }>('installments_page()')
  const due = rows.find(row => row.seq === seq)
  await call("collect_installment($1, $2, $3, $4, 'cash')", newId(), due?.id, due?.remaining, amount)
}
const voucher = (amount: number, kind = 'receipt') =>
  call('issue_voucher($1)', {
    ...{ id: newId(), kind, date: today, party_type: 'customer', party_name: 'Noor' },
    ...{ amount, method: 'cash', purpose: 'Account' },
  })
const bankLine = (amount: number) =>
  call('post_cash_movement($1)', {
    ...{ id: newId(), description: 'تحصيل من العميل: Noor', amount, method: 'bank', date: today, reconciled: true },
  })
const writeOff = (amount: number) =>
  call(
    "coalesce(post_journal_entry($1, $2, 'Bad debt', 'manual', null, $3)::text, '')",
    newId(),
    today,
    JSON.stringify([
      { account: '5000', debit: amount },
      { account: '1100', credit: amount, party_name: 'Noor' },
    ]),
  )

/** What the customer owes, by whoever is asked. */
async function owed() {
  const [row] = await owner.query<Record<string, number>>(
    `select (customer_balances() -> 0 ->> 'closing')::float as account,
       (select coalesce(sum(b0_30 + b31_60 + b61_90 + b90plus), 0)::float from app.debt_aging()) as ageing,
       (customer_credit('Noor') ->> 'outstanding')::float as limit,
       (select sum(debit - credit)::float from journal_lines where account = '1100') as books`,
  )
  return row
}
const allSay = (amount: number) => ({
  ...{ account: amount, ageing: Math.max(0, amount), limit: amount, books: amount },
})

test.each<[string, () => Promise<unknown>, Record<number, number>]>([
  ['the instalment that is collected', () => collect(1, 100), { 2: 100, 3: 100, 4: 100 }],
  ['a later one that somebody pays early', () => collect(3, 100), { 1: 100, 2: 100, 4: 100 }],
  ['a voucher, by the oldest', () => voucher(150), { 2: 50, 3: 100, 4: 100 }],
  ['a line of the bank’s statement', () => bankLine(100), { 2: 100, 3: 100, 4: 100 }],
  ['a debt written off', () => writeOff(250), { 3: 50, 4: 100 }],
  ['more than all of it', () => voucher(450), {}],
])('an instalment is paid by %s', async (_, pay, expected) => {
  const { number } = await sell(400)
  await planFor(number, 400)
  await pay()
  expect(await left()).toEqual(expected)
  const open = Object.values(expected).reduce((sum, one) => sum + one, 0)
  expect(await owed()).toEqual(allSay(open || -50))
})

test('money settles what is due first, and an instalment’s own money stays with it', async () => {
  const older = await sell(300, { date: addDays(-90), due_date: addDays(-60) })
  const { number } = await sell(500, { date: addDays(-50) })
  await planFor(number, 500, { down_payment: 100 })
  expect(await left()).toEqual({ 1: 100, 2: 100, 3: 100, 4: 100 })
  await voucher(300)
  expect(await left()).toEqual({ 1: 100, 2: 100, 3: 100, 4: 100 })
  await voucher(30)
  await collect(2, 100)
  expect(await left()).toEqual({ 1: 70, 3: 100, 4: 100 })
  expect(await owed()).toEqual(allSay(270))
  // The age goes by the instalments, not by the day of their invoice.
  expect(await owner.query('select b0_30::float, b31_60::float from app.debt_aging()')).toEqual([
    { b0_30: 200, b31_60: 70 },
  ])

  // Half of the older one is credited, which frees money that settled it.
  const half = { items: [{ id: 'l', qty: 0.5 }], type: 'credit', reason: 'Agreed', date: today }
  await call('post_invoice_note($1)', { id: newId(), invoice_id: older.id, ...half })
  expect(await left()).toEqual({ 3: 20, 4: 100 })
  expect(await owed()).toEqual(allSay(120))

  // Money that went back by a voucher is owed again.
  await voucher(200, 'payment')
  expect(await left()).toEqual({ 1: 100, 3: 100, 4: 100 })
  expect(await owed()).toEqual(allSay(320))
})

test('a plan that was paid stays so when more is sold, and is open again when money goes back', async () => {
  const { number } = await sell(400)
  await planFor(number, 400)
  await voucher(400)
  const status = async () => (await owner.query('select status from installment_plans'))[0].status
  expect(await status()).toBe('completed')
  await sell(100, { date: addDays(-90), due_date: addDays(-80) })
  expect([await status(), await left()]).toEqual(['completed', {}])
  expect(await owner.query('select b0_30::float, b61_90::float from app.debt_aging()')).toEqual([
    { b0_30: 0, b61_90: 100 },
  ])
  await voucher(50, 'payment')
  expect([await status(), await left()]).toEqual(['active', { 3: 50, 4: 100 }])
  expect(await owed()).toEqual(allSay(150))
})

test('a plan without an invoice is paid by what its own receipts bring, and by what is left after what is due', async () => {
  await sell(200, { due_date: today })
  await sell(100, { due_date: addDays(20) })
  const { id } = await planFor(null, 400)
  await voucher(150)
  expect(await left()).toEqual({ 1: 100, 2: 100, 3: 100, 4: 100 })
  await collect(1, 100)
  expect(await left()).toEqual({ 2: 100, 3: 100, 4: 100 })
  await voucher(130)
  expect(await left()).toEqual({ 2: 20, 3: 100, 4: 100 })
  await call('cancel_installment_plan($1)', id)
  expect(await left()).toEqual({})
})
