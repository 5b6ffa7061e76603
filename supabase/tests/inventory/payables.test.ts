/*
 * Checks what a company owes its suppliers: how payments spread over bills, how late a bill is,
 * who may pay, and what taking a payment back leaves. Bills and payments go in through the helpers
 * bill and pay, and the results come back through the database's own reports, cash book and
 * ledger. All tests share one database, so each makes its own owner and adds that owner's id to
 * the ids it uses. Dates are mostly counted in days from today, which keeps the ages of bills the
 * same whenever the tests run.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { PayableBillPage, PayablesAging } from '../../../src/inventory/jsonColumns'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

/** A day some days from today, as the company counts them. */
const day = (days: number) => new Date(Date.now() + 3 * 3_600_000 + days * 86_400_000).toISOString().slice(0, 10)

/**
 * Books one untaxed line, so total is exactly what the bill comes to. The bill is dated 200 days
 * back so that a due date 91 days ago still lies after it. The changes are spread last and
 * override the terms.
 */
async function bill(owner: User, id: string, total: number, due: number, changes: object = {}) {
  const items = [{ id: 'l', description: 'Goods', qty: 1, unit_price: total, tax_rate: 0 }]
  const terms = { payment_method: 'credit', date: day(-200), due_date: day(due) }
  await owner.query('select post_purchase($1)', [
    { id: id + owner.id, supplier_name: 'Amal', items, ...terms, ...changes },
  ])
}
/**
 * A purchase_id given as the third argument gets the owner's id added, and null stays null. One
 * given in changes replaces it untouched, which suits an id read back from the database. With
 * advance, a payment may go beyond the bill it names; without it, such a payment is refused.
 */
const pay = (owner: User, amount: number, purchase_id: string | null = null, changes: object = {}, advance = false) =>
  owner.query('select pay_supplier($1, $2)', [
    {
      ...{ id: crypto.randomUUID(), supplier_name: 'Amal', amount, method: 'bank', date: day(0) },
      purchase_id: purchase_id && purchase_id + owner.id,
      ...changes,
    },
    advance,
  ])

const payables = async (owner: User) =>
  (await owner.query<{ payables: PayablesAging }>('select payables()'))[0].payables
/**
 * Writes one placeholder for each argument given. With none, the call becomes payable_bills() and
 * the function's own defaults apply.
 */
const openBills = async (owner: User, ...question: unknown[]) => {
  const asked = question.map((_, at) => `$${at + 1}`)
  const [{ bills }] = await owner.query<{ bills: PayableBillPage }>(`select payable_bills(${asked}) as bills`, question)
  return bills
}

test('payments settle the bill they name, and what is left the next that falls due', async () => {
  const owner = await newOwner(db)
  await bill(owner, 'first', 100, -40)
  await bill(owner, 'second', 80, -5)
  await bill(owner, 'third', 60, 7)
  await bill(owner, 'later', 40, 8)
  await bill(owner, 'cash', 999, 0, { payment_method: 'cash', due_date: null })
  // The third bill takes 60 of these 70, and 10 is left over for other bills.
  await pay(owner, 70, 'third', {}, true)
  // With the 10 left over there are 130 to spread by due date: 100 settles the first bill, and 30
  // brings the second from 80 down to 50.
  await pay(owner, 120)
  const { rows: bills, count } = await openBills(owner)
  expect(count).toBe(2)
  // The bill due in 8 days counts as open and not as due soon, which is why dueSoon is 0 in the
  // totals below. The cash bill of 999 was never owed and doesn't appear.
  expect(bills.map(({ id, remaining, status }) => [id.replace(owner.id, ''), remaining, status])).toEqual([
    ['second', 50, 'overdue'],
    ['later', 40, 'open'],
  ])
  expect(await openBills(owner, 'Amal', 'open', 1, 0)).toMatchObject({ count: 1, rows: [{ total: 40 }] })
  // A name is matched as a whole: the bills of Amal are not found under a longer name that begins
  // with it.
  expect(await openBills(owner, 'Amal Trading')).toEqual({ count: 0, rows: [] })
  const { rows, totals } = await payables(owner)
  // The account is the name in small letters with a space before it, while supplier keeps the
  // spelling to show. The 50 is five days late and so falls in d1_30.
  expect(rows).toEqual([
    {
      ...{ account: ' amal', supplier: 'Amal', outstanding: 90, overdue: 50 },
      buckets: { current: 40, d1_30: 50, d31_60: 0, d61_90: 0, d90plus: 0 },
    },
  ])
  expect(totals).toEqual({ outstanding: 90, overdue: 50, dueSoon: 0, suppliers: 1, overdueBills: 1 })
})

// The rows sit on the edges of the buckets: the due day itself is not late, day 30 still belongs
// to the first bucket and day 31 opens the next, day 90 closes the third and day 91 opens the
// last. The const assertion keeps the bucket names as literal types, so that they can index
// buckets.
test.each([
  [0, 'due_soon', 'current'],
  [-1, 'overdue', 'd1_30'],
  [-30, 'overdue', 'd1_30'],
  [-31, 'overdue', 'd31_60'],
  [-90, 'overdue', 'd61_90'],
  [-91, 'overdue', 'd90plus'],
] as const)('a bill due %d days from today is %s', async (due, status, bucket) => {
  const owner = await newOwner(db)
  await bill(owner, 'one', 10, due)
  const { rows } = await payables(owner)
  expect([(await openBills(owner)).rows[0].status, rows[0].buckets[bucket]]).toEqual([status, 10])
})

test('nobody pays more than is owed, or without the right to', async () => {
  const owner = await newOwner(db)
  await bill(owner, 'one', 100, 0)
  await bill(owner, 'two', 50, 0)
  await pay(owner, 100, 'one')
  const again = { id: owner.id }
  // The same id twice is one payment. The second bill therefore stands at 30, where two payments
  // would have left 10.
  for (const _ of ['sent', 'sent again']) await pay(owner, 20, 'two', again)
  // The bill that is paid takes no further 1, although the supplier is still owed 30. One
  // hundredth above the 30 is refused with the bill named and without, and so is a bill that
  // doesn't exist.
  for (const [amount, purchase] of [[1, 'one'], [30.01, 'two'], [30.01], [1, 'unknown']] as const) {
    await expect(pay(owner, amount, purchase)).rejects.toThrow('more_than_owed')
  }
  await expect(pay(owner, 1, null, { supplier_name: 'Noor' })).rejects.toThrow('more_than_owed')
  // 0.004 is above zero but comes to 0.00 in two decimals, so it is no payment either.
  for (const amount of [0, -5, 0.004]) await expect(pay(owner, amount)).rejects.toThrow('bad_payment')
  await expect(pay(owner, 1, null, { supplier_name: ' ' })).rejects.toThrow('bad_payment')
  // Seeing purchases doesn't include the right to pay for them.
  const buyer = await newStaff(db, owner, { permissions: { views: ['scm', 'purchases'] } })
  await expect(pay(buyer, 1)).rejects.toThrow('not_allowed')
  const stranger = await newOwner(db)
  expect(await openBills(stranger, 'Amal')).toEqual({ count: 0, rows: [] })
  // 150 owed less 100 and 20 leaves 30, so none of the refused payments left a trace.
  expect((await payables(owner)).totals.outstanding).toBe(30)
})

test('a payment to the wrong supplier is taken back whole, on its own day while that is open', async () => {
  const owner = await newOwner(db)
  await bill(owner, 'one', 100, 0)
  await bill(owner, 'two', 50, 0)
  const paid = (id: string, date: string) => pay(owner, 40, 'one', { id: id + owner.id, date })
  // The id gets the first owner's id whoever calls, so the clerk and the other company really aim
  // at this owner's payment.
  const takeBack = (id: string, by: User = owner) => by.query('select take_back_payment($1)', [id + owner.id])
  await paid('open', day(-3))
  await paid('closed', day(-100))
  // Locked after both payments are in: the one of 100 days ago now lies in a closed period, the
  // one of 3 days ago in an open one.
  await owner.query('insert into period_locks (locked_through) values ($1)', [day(-50)])
  const clerk = await newStaff(db, owner, { permissions: { views: ['treasury_bank', 'scm'] } })
  await expect(takeBack('open', clerk)).rejects.toThrow('not_allowed')
  await expect(takeBack('open', await newOwner(db))).rejects.toThrow('not_allowed')
  // The first payment is taken back twice. The repeat must pass without an error and without
  // booking anything, as the two entries below show.
  for (const id of ['open', 'open', 'closed']) await takeBack(id)

  // sort without a comparator compares numbers as text, which is why 100 comes before 50.
  expect((await openBills(owner)).rows.map(({ remaining }) => remaining).sort()).toEqual([100, 50])
  // A reversal takes the day of its payment while that is open. The day of the other one is
  // locked, so its reversal is dated today.
  expect(
    await owner.query("select date::text, amount::float from cashbox where id like '%/void' order by date"),
  ).toEqual([
    { date: day(-3), amount: 40 },
    { date: day(0), amount: 40 },
  ])
  // Both payments and both reversals cancel out in 1010, and 2000 is back at the 150 of the two
  // bills. Debit less credit makes a debt negative.
  const accounts = 'select account, sum(debit - credit)::float as balance from journal_lines group by 1 order by 1'
  expect(await owner.query(accounts)).toEqual([
    { account: '1010', balance: 0 },
    { account: '2000', balance: -150 },
    { account: '5200', balance: 150 },
  ])

  const voucher = { id: `v${owner.id}`, kind: 'payment', party_type: 'supplier', party_name: 'Amal', purpose: 'Goods' }
  await owner.query('select issue_voucher($1)', [{ ...voucher, amount: 5, method: 'cash', date: day(0) }])
  // The helper adds the owner's id, so this aims at the voucher itself. A payment that belongs to
  // a voucher can't be taken back by this way.
  await expect(takeBack('v')).rejects.toThrow('payment_of_document')
  // Taking the payment back once more is harmless, but the entry ending in /void that it left
  // can't be taken back in its turn.
  await expect(
    takeBack('open', owner).then(() => owner.query('select take_back_payment($1)', [`open${owner.id}/void`])),
  ).rejects.toThrow('payment_of_document')
})

// The bill is 10,000 euros at 4.4, so 44,000 riyals. Paying 44,112 costs 112, a debit in 5000;
// paying 43,900 brings in 100, a credit in 4000. 39,000 would mean a rate of 3.9, which is
// refused, and the null marks that case.
test.each([
  ['dearer, which costs', 44_112, { 5000: 112 }],
  ['cheaper, which brings in', 43_900, { 4000: -100 }],
  ['far from it, which is no exchange rate', 39_000, null],
])('a bill in euros is settled in full by a payment that is %s', async (_, paid, difference) => {
  const owner = await newOwner(db)
  const euros = {
    currency_code: 'EUR',
    functional_currency_code: 'SAR',
    exchange_rate: 4.4,
    exchange_rate_date: day(-9),
  }
  await bill(owner, 'euros', 10_000, 5, euros)
  await bill(owner, 'older', 500, -5)
  const payment = { id: `p${owner.id}`, supplier_name: 'Amal', method: 'bank', date: day(0), amount: paid }
  // owed is the debt that the payer believes to be settling, passed as p_settles. It has to agree
  // with what the bill still owes, or the payment is refused.
  const settle = (changes = {}, owed = 44_000) =>
    owner.query('select pay_supplier($1, p_settles => $2)', [
      { ...payment, purchase_id: `euros${owner.id}`, ...changes },
      owed,
    ])
  // Leaves out 5200 and accounts that come to zero, so an exchange difference that was booked and
  // then undone disappears from the result.
  const balances = async () =>
    Object.fromEntries(
      (
        await owner.query<{ account: string; balance: number }>(
          `select account, sum(debit - credit)::float as balance from journal_lines
           where account <> '5200' group by 1 having sum(debit - credit) <> 0`,
        )
      ).map(({ account, balance }) => [account, balance]),
    )
  // The refused case ends here, since it has no payment to take back. Returning the promise makes
  // the test wait for it.
  if (!difference) return expect(settle()).rejects.toThrow('not_in_full')
  // A bill in riyals has no exchange rate to explain a gap, so 499 for 500 doesn't settle it,
  // small as the difference is.
  await expect(settle({ id: 'riyals', purchase_id: `older${owner.id}`, amount: 499 }, 500)).rejects.toThrow(
    'not_in_full',
  )
  // A colleague paid a part after the dialog had opened.
  await expect(settle({ id: 'late' }, 45_000)).rejects.toThrow('not_in_full')
  // The second call repeats the id and content of the first and books nothing more. The same id
  // with another amount is refused as saved_before.
  await settle()
  await settle()
  await expect(settle({ amount: paid + 1 })).rejects.toThrow('saved_before')
  // Nothing is left to settle.
  await expect(settle({ id: 'colleague', amount: 0 }, 0)).rejects.toThrow('not_in_full')
  expect(await openBills(owner)).toMatchObject({ count: 1, rows: [{ remaining: 500, abroad: false }] })
  // For the dearer payment that is -44,112 in 1010, -500 in 2000 for the older bill, and 112 in
  // 5000.
  expect(await balances()).toEqual({ 1010: -paid, 2000: -500, ...difference })

  await owner.query('select take_back_payment($1)', [payment.id])
  expect(await openBills(owner)).toMatchObject({
    count: 2,
    rows: [{ remaining: 500 }, { remaining: 44_000, abroad: true }],
  })
  // The payment and its exchange difference are both undone: 44,000 and 500 are owed again, and no
  // gain or loss remains.
  expect(await balances()).toEqual({ 2000: -44_500 })
})

test('a registered supplier is one, however bills and payments spell the name', async () => {
  const owner = await newOwner(db)
  await owner.query("insert into suppliers (name) values ('Amal Trading')")
  // Small letters, two spaces and, in the payment, a leading space all lead to the registered
  // supplier, whose own spelling is the one shown.
  await bill(owner, 'one', 100, 0, { supplier_name: 'amal  trading' })
  await pay(owner, 40, null, { supplier_name: ' AMAL TRADING' })
  expect((await payables(owner)).rows).toMatchObject([{ supplier: 'Amal Trading', outstanding: 60 }])
})

test('a supplier who stands in no register has one account, however the name is spelled', async () => {
  const owner = await newOwner(db)
  await bill(owner, 'one', 100, 0, { supplier_name: 'ACME' })
  await pay(owner, 40, null, { supplier_name: ' acme' })
  // Without a register entry the spelling comes from the bill, and the payment in small letters is
  // still set against it.
  expect((await payables(owner)).rows).toMatchObject([{ supplier: 'ACME', outstanding: 60 }])
})

test('freight is owed and paid with its bill, and an asset bought on credit to who sold it', async () => {
  const owner = await newOwner(db)
  await bill(owner, 'one', 100, 0, { freight_cost: 20 })
  await owner.query(
    `insert into fixed_assets (name, acquisition_date, cost, payment_method, supplier_name)
     values ('Van', $1, 500, 'credit', 'AMAL')`,
    [day(0)],
  )
  // Reads the same debt twice, from the ledger and from the supplier's statement, which have to
  // agree: 100 for goods, 20 freight and 500 for the van make 620.
  const owed = async () => {
    const [{ balance }] = await owner.query<{ balance: number }>(
      "select sum(credit - debit)::float as balance from journal_lines where account = '2000'",
    )
    const [{ closing }] = await owner.query<{ closing: number }>(
      "select (supplier_statement('Amal') ->> 'closing')::float as closing",
    )
    return [balance, closing]
  }
  expect(await owed()).toEqual([620, 620])
  // 120 passes without an advance because the freight belongs to the bill here. What remains is
  // the van, listed like a bill with its name as the number.
  await pay(owner, 120, 'one')
  expect(await openBills(owner)).toMatchObject({ rows: [{ number: 'Van', remaining: 500 }] })
  expect(await owed()).toEqual([500, 500])
})

test('the freight of an import is owed to its carrier, and paid there', async () => {
  const owner = await newOwner(db)
  await owner.query("insert into suppliers (name) values ('Red Sea Lines')")
  // A freight party, even an empty one, takes the freight off the goods supplier's account. Here
  // 400 goes to the named carrier, and the 30 of the next bill to a general freight account. The
  // cash bill leaves no debt for goods or freight, so Amal is owed 1000 + 10.
  await bill(owner, 'named', 1000, 0, { freight_cost: 400, freight_party_name: 'red sea lines' })
  await bill(owner, 'nameless', 10, 0, { freight_cost: 30, freight_party_name: '' })
  await bill(owner, 'cash', 10, 0, { freight_cost: 5, freight_party_name: '', payment_method: 'cash', due_date: null })
  const owed = async () => (await payables(owner)).rows.map(({ supplier, outstanding }) => [supplier, outstanding])
  expect(await owed()).toEqual([
    ['Amal', 1010],
    ['Red Sea Lines', 400],
    ['شحن وجمارك · Freight and customs', 30],
  ])
  const carrier = { supplier_name: 'Red Sea Lines' }
  // Paid by the carrier's name, the purchase counts with its freight of 400 and not with its goods
  // of 1000.
  await expect(pay(owner, 401, 'named', carrier)).rejects.toThrow('more_than_owed')
  const [freight] = (await openBills(owner, 'Red Sea Lines')).rows
  // The id read from the list is already complete, so it goes in through changes, where nothing is
  // added to it.
  await pay(owner, 400, null, { ...carrier, purchase_id: freight.id })
  // The result isn't compared; the call has to run without an error for a supplier known by
  // freight alone.
  await owner.query("select supplier_statement('Red Sea Lines')")
  expect(await owed()).toEqual([
    ['Amal', 1010],
    ['شحن وجمارك · Freight and customs', 30],
  ])
  // Cancelling the purchase removes both debts that it made, the 10 for goods and the 30 for
  // freight.
  await db.query("update purchases set status = 'cancelled' where id = $1", [`nameless${owner.id}`])
  expect(await owed()).toEqual([['Amal', 1000]])
})

test('an account runs on from what stood before the period, whatever the spacing of the name', async () => {
  const owner = await newOwner(db)
  await bill(owner, 'a', 1000, 0, { date: '2026-01-10', supplier_name: ' AMAL  Trading' })
  // Paid by bank at once, this bill gives two rows in the statement, a credit and a debit of 500,
  // and leaves the balance where it was.
  await bill(owner, 'b', 500, 0, { date: '2026-01-18', supplier_name: 'Amal Trading', payment_method: 'bank' })
  await pay(owner, 400, null, { date: '2026-01-20', supplier_name: 'amal trading' }, true)
  await pay(owner, 5, null, { date: '2026-02-01', supplier_name: 'amal trading' }, true)
  const [{ statement }] = await owner.query(
    "select supplier_statement('Amal trading', '2026-01-15', '2026-01-31') as statement",
  )
  // The bill of 10 January makes the opening 1000. Adding 500 and taking off 500 and 400 gives a
  // closing of 600. The payment of 1 February lies after the period and is left out.
  expect(statement).toMatchObject({
    ...{ opening: 1000, closing: 600, totals: { debit: 900, credit: 500, bills: 500, payments: 900 } },
    rows: [
      { kind: 'bill', credit: 500, balance: 1500 },
      { kind: 'paid_at_purchase', debit: 500, balance: 1000 },
      { kind: 'payment', debit: 400, balance: 600 },
    ],
  })
  const [{ balances }] = await owner.query("select supplier_balances('2026-01-15', '2026-01-31') as balances")
  // The list of balances has to tell the same as the statement; moves counts its three rows.
  expect(balances).toMatchObject([{ opening: 1000, debit: 900, credit: 500, closing: 600, moves: 3 }])
})
