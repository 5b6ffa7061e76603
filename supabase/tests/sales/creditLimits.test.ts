/*
 * Pins down how much a seller may sell to a customer on credit: what is owed, plus the new sale,
 * against the limit on the customer's record, plus whatever an administrator granted by accepting
 * a quote. Every test gets a new owner and seller in the same database, and the helpers act as
 * either one. The seller is refused beyond the limit, while the owner's sales pass and still count
 * as owed. Amounts in foreign currency are weighed by the market rates stored once at the start.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner, newStaff, serverOf, type User } from '../../callers'

let db: PGlite
let owner: User
let seller: User
beforeAll(async () => {
  db = await testDatabase()
  // One dollar is 3.75 riyals and 150 yen, so a yen comes to 3.75 / 150 = 0.025 riyals. The yen
  // cases below rest on this.
  await db.query("insert into ecom_market_latest values ('USD_SAR', 3.75, now()), ('USD_JPY', 150, now())")
})
beforeEach(async () => {
  owner = await newOwner(db)
  seller = await newStaff(db, owner, { permissions: { views: ['invoices', 'sales', 'crm'] } })
})
afterAll(() => db.close())

const OVER = 'over_credit_limit'

/**
 * Shared by sales, payments and debit notes and not reset between tests, which keeps their ids
 * distinct in the one database. Ids written out by hand end in the owner's id for the same reason.
 */
let sales = 0
/** Sells for an amount, VAT included. */
function sell(by: User, price: number, changes = {}) {
  // A zero rate makes the price the whole amount owed. The changes are spread last, so a test can
  // replace any field, the id and the items included.
  const items = [{ id: '1', qty: 1, unit_price: price, tax_rate: 0, vat_category: 'Z' }]
  return by.query('select post_invoice($1)', [
    {
      ...{ id: `sale ${++sales}`, date: '2026-05-02', customer_name: 'Noor', payment_method: 'credit', items },
      ...changes,
    },
  ])
}
/**
 * A limit of null means no limit at all, whereas 0 allows no credit. The id is the name followed
 * by the owner's id, which the case that sells by customer id builds again.
 */
const limitTo = (limit: number | null, name = 'Noor') =>
  owner.query('insert into customers (id, name, credit_limit) values ($1, $2, $3)', [name + owner.id, name, limit])
const pay = (amount: number, by = owner) =>
  by.query("select record_customer_payment($1, 'Noor', $2, 'cash', '2026-05-03')", [`payment ${++sales}`, amount])
const creditOf = async (customer: string, by = owner) =>
  (await by.query<{ customer_credit: unknown }>('select customer_credit($1)', [customer]))[0].customer_credit

const dollars = {
  ...{ currency_code: 'USD', functional_currency_code: 'SAR', exchange_rate: 3.75 },
  ...{ exchange_rate_date: '2026-05-02', exchange_rate_source: 'manual' },
}

// With 400 owed beforehand, a limit of 1000 leaves 600. 170 dollars come to 637.50 and are
// refused. 24,000 yen come to exactly 600 and pass, while 24,001 come to 600.025 and do not. The
// typed rate of 0.0001 has no say in these, or the larger yen sale would count as 2.40.
test.each<[string, number | null, number, object, boolean]>([
  ['up to the last halala', 1000, 600, {}, true],
  ['a halala more', 1000, 600.01, {}, false],
  ['up to a limit that reads as 1,000.01', 1000.005, 600.01, {}, true],
  ['cash', 1000, 5000, { payment_method: 'cash' }, true],
  ['without a limit', null, 5000, {}, true],
  ['a limit of nothing', 0, 1, {}, false],
  ['dollars by what they come to', 1000, 170, dollars, false],
  ['dollars at a rate of next to nothing', 1000, 600.01, { ...dollars, exchange_rate: 0.0001 }, false],
  ['yen by the market', 1000, 24_000, { ...dollars, currency_code: 'JPY', exchange_rate: 0.0001 }, true],
  ['more yen by the market', 1000, 24_001, { ...dollars, currency_code: 'JPY', exchange_rate: 0.0001 }, false],
  ['somebody who is no customer yet', 1000, 5000, { customer_name: 'Walk-in' }, true],
  ['the name in other letters and blanks', 1000, 600.01, { customer_name: ' noor ' }, false],
  ['another name with the id of a limited customer', 0, 1, { customer_name: 'N.', customer_id: 'theirs' }, false],
])('a seller sells on credit: %s', async (_, limit, price, changes, allowed) => {
  await sell(owner, 400)
  await limitTo(limit)
  // The table is built before any owner exists, so its customer id is a placeholder that is
  // replaced here by the real one.
  const sale = 'customer_id' in changes ? { ...changes, customer_id: `Noor${owner.id}` } : changes
  if (allowed) await sell(seller, price, sale)
  else await expect(sell(seller, price, sale)).rejects.toThrow(OVER)
})

test('what was paid or taken back may be owed again, and a sale sent twice counts once', async () => {
  await limitTo(100)
  await sell(seller, 100, { id: `first ${owner.id}` })
  // The same id again is accepted without adding to the debt, although the limit is already used
  // up. A sender may therefore repeat a request whose answer was lost.
  await sell(seller, 100, { id: `first ${owner.id}` })
  await expect(sell(seller, 1)).rejects.toThrow(OVER)
  await pay(30)
  await owner.query('select post_invoice_note($1)', [
    {
      ...{ id: `back ${owner.id}`, invoice_id: `first ${owner.id}`, type: 'credit', date: '2026-05-03' },
      ...{ reason: 'Returned', items: [{ id: '1', qty: 0.2 }] },
    },
  ])
  // Of the 100 owed, 30 were paid and a fifth of the goods, worth 20, came back. That leaves 50
  // owed and 50 free, so 50.01 is refused and 50 passes. The owner's 500 then brings the debt to
  // 600, beyond the limit.
  expect(await creditOf('Noor', seller)).toEqual({ limit: 100, outstanding: 50, granted: 0 })
  await expect(sell(seller, 50.01)).rejects.toThrow(OVER)
  await sell(seller, 50)
  await sell(owner, 500)
  expect(await creditOf('Noor')).toEqual({ limit: 100, outstanding: 600, granted: 0 })
})

test('who has paid ahead buys for that beside the limit', async () => {
  await limitTo(100)
  await pay(500)
  // Money paid ahead shows as a negative debt. It adds to the limit, so 500 + 100 = 600 can be
  // bought and not a halala more.
  expect(await creditOf('Noor', seller)).toEqual({ limit: 100, outstanding: -500, granted: 0 })
  await expect(sell(seller, 600.01)).rejects.toThrow(OVER)
  await sell(seller, 600)
  await expect(sell(seller, 0.01)).rejects.toThrow(OVER)
})

test('what is owed under a customer’s own name and that of the company counts for one limit', async () => {
  await owner.query("insert into customers (name, company_name, credit_limit) values ('Ali', 'Najd Markets', 100)")
  await sell(seller, 60, { customer_name: 'Ali' })
  // 60 under the person's name and 41 under the company's would make 101. The 40 that follow fill
  // the limit exactly, and their capitals and double blank do not make another customer.
  await expect(sell(seller, 41, { customer_name: 'najd markets' })).rejects.toThrow(OVER)
  await sell(seller, 40, { customer_name: 'NAJD  markets' })
  await expect(sell(seller, 1, { customer_name: 'najd markets' })).rejects.toThrow(OVER)
  expect(await creditOf('Ali')).toEqual({ limit: 100, outstanding: 100, granted: 0 })
  expect(await owner.query("select credit_watch() -> 0 -> 'outstanding' as owed")).toEqual([{ owed: 100 }])
})

test('what is owed already at a typed rate of next to nothing counts by the market’s', async () => {
  await limitTo(1000)
  // At the typed rate this invoice is worth 2.40 riyals, but at the market's 0.025 it weighs 600
  // against the limit. A second one would bring the total to 1200.
  const yen = { ...dollars, currency_code: 'JPY', exchange_rate: 0.0001 }
  await sell(seller, 24_000, { ...yen, id: `yen ${owner.id}` })
  expect(await creditOf('Noor')).toEqual({ limit: 1000, outstanding: 600, granted: 0 })
  await expect(sell(seller, 24_000, yen)).rejects.toThrow(OVER)
  await expect(sell(seller, 24_000, { ...yen, exchange_rate: 1e-8 })).rejects.toThrow('bad_rate')
  const items = [{ id: '1', qty: 1, unit_price: 24_000, tax_rate: 0, vat_category: 'Z' }]
  const note = { id: `more ${owner.id}`, invoice_id: `yen ${owner.id}`, type: 'debit', date: '2026-05-02', items }
  await expect(seller.query('select post_invoice_note($1)', [{ ...note, reason: 'Forgotten' }])).rejects.toThrow(OVER)
  // 2.40 settles the invoice at its own typed rate, and with it the whole 600 that it weighed. The
  // full 1000 is free again, which is just what 40,000 yen come to.
  await pay(2.4)
  await sell(seller, 40_000, yen)
})

test('what a debit note charges is owed like the invoice that it adds to', async () => {
  // Sold before the customer has a record, and under capitals. The 10 still count once the limit
  // is set, so 90 may be added by debit note and 90.01 may not.
  await sell(seller, 10, { id: `small ${owner.id}`, customer_name: 'NOOR' })
  await limitTo(100)
  const charge = (price: number, by = seller) =>
    by.query('select post_invoice_note($1)', [
      {
        ...{ id: `more ${++sales}`, invoice_id: `small ${owner.id}`, type: 'debit', date: '2026-05-02' },
        ...{ reason: 'Forgotten', items: [{ id: '1', qty: 1, unit_price: price, tax_rate: 0, vat_category: 'Z' }] },
      },
    ])
  await expect(charge(90.01)).rejects.toThrow(OVER)
  await charge(90)
  await expect(sell(seller, 0.01)).rejects.toThrow(OVER)
  await charge(1, owner)
  expect(await creditOf('noor')).toEqual({ limit: 100, outstanding: 101, granted: 0 })
})

test('a second record of the same name lends no credit, and other companies neither owe nor pay', async () => {
  const neighbour = await newOwner(db)
  await sell(neighbour, 5000)
  await pay(3000, neighbour)
  await limitTo(100)
  // None of these records has a limit, yet the 100 on the first Noor still holds for both
  // spellings. Ali can buy because he goes by his own name, even though his company is called
  // Noor. A later record with a limit of 5000 does not raise the 100 either.
  await seller.query(
    "insert into customers (name, company_name) values ('Noor', null), ('NOOR ', null), ('Ali', 'Noor')",
  )
  await sell(seller, 100)
  for (const customer_name of ['Noor', 'NOOR ']) await expect(sell(seller, 1, { customer_name })).rejects.toThrow(OVER)
  await sell(seller, 1, { customer_name: 'Ali' })
  await limitTo(5000, 'NOOR')
  await expect(sell(seller, 1)).rejects.toThrow(OVER)
  // The neighbour sees its own 5000 less 3000 and no limit, as it keeps no record of this
  // customer.
  expect(await creditOf('Noor', neighbour)).toEqual({ limit: null, outstanding: 2000, granted: 0 })
})

const REASON = 'Paid for ten years'
/**
 * Writes the quote straight into its table as already sent, ready to be accepted. Its id serves as
 * its number too, and accept finds it by the same id and owner.
 */
const quote = (id: string, total: number) =>
  serverOf(db, seller).query(
    `insert into sales_quotes (id, number, kind, customer_name, status, lines, total)
     values ($1, $1, 'quote', 'Noor', 'sent', '[]', $2)`,
    [id + owner.id, total],
  )
const accept = (by: User, id: string, reason: string | null = null) =>
  by.query("select move_quote($1, 'accepted', 'Sara', $2)", [id + owner.id, reason])

test('only an administrator accepts a quote over the limit, and says why', async () => {
  await limitTo(1000)
  await sell(owner, 900)
  await quote('small', 100)
  // 900 owed and 100 quoted just reach the limit. The reason is not needed here and is not kept,
  // as the null at the end shows.
  await accept(seller, 'small', 'Not needed')

  await quote('large', 100.01)
  await expect(accept(seller, 'large')).rejects.toThrow(OVER)
  // A reason does not help a seller. The owner needs one as well, and ' why ' is not enough of
  // one.
  await expect(accept(seller, 'large', REASON)).rejects.toThrow(OVER)
  await expect(accept(owner, 'large')).rejects.toThrow(OVER)
  await expect(accept(owner, 'large', ' why ')).rejects.toThrow('credit_override_reason')
  await accept(owner, 'large', REASON)
  const kept = await owner.query('select total, credit_override_reason from sales_quotes order by total::numeric')
  expect(kept).toEqual([
    { total: '100', credit_override_reason: null },
    { total: '100.01', credit_override_reason: REASON },
  ])
})

test('what was accepted over the limit can be invoiced by a seller, and no more than that', async () => {
  await limitTo(1000)
  await sell(owner, 1000)
  await quote('a', 500)
  await quote('b', 300)
  await accept(owner, 'a', REASON)
  await accept(owner, 'b', REASON)
  // Accepting the same quote again adds nothing: the grant stays at 500 + 300 = 800.
  await accept(owner, 'b', REASON)
  expect(await creditOf('Noor')).toEqual({ limit: 1000, outstanding: 1000, granted: 800 })

  // Invoices use up the grant, here leaving 300 of it. After 299.99 more, a sale of 0.03 still
  // passes although it brings the total to 800.02. From then on even 0.01 is refused.
  await sell(seller, 500, { customer_name: 'noor' })
  await expect(sell(seller, 301.01)).rejects.toThrow(OVER)
  await sell(seller, 299.99)
  // Line by line its VAT is rounded to a few halalas more.
  await sell(seller, 0.03)
  await expect(sell(seller, 0.01)).rejects.toThrow(OVER)
})

test('the watch lists whoever has a limit, also one of nothing', async () => {
  await limitTo(1000)
  await limitTo(0, 'Huda')
  await limitTo(null, 'Free')
  await sell(owner, 250.5)
  const [{ credit_watch }] = await seller.query<{ credit_watch: { name: string }[] }>('select credit_watch()')
  // The answer is sorted by name first, so the test does not depend on the order in which the list
  // arrives. Free has no limit and must be absent.
  expect(credit_watch.sort((a, b) => a.name.localeCompare(b.name))).toEqual([
    { id: expect.any(String), name: 'Huda', limit: 0, outstanding: 0 },
    { id: expect.any(String), name: 'Noor', limit: 1000, outstanding: 250.5 },
  ])
})

test('what a customer brought in counts its notes, cash or credit, and what is owed only credit', async () => {
  const figures = async () =>
    (await seller.query<{ figures: unknown }>("select customer_lifetime_figures('Noor') as figures"))[0].figures
  expect(await figures()).toEqual({ ltv: 0, lastPurchaseDate: null, outstandingCredit: 0 })
  await sell(owner, 100, { payment_method: 'cash', id: `cash ${owner.id}`, date: '2026-06-01' })
  await sell(owner, 200)
  await sell(owner, 100, dollars)
  for (const [type, qty] of [
    ['credit', 0.5],
    ['debit', 0.1],
  ] as const) {
    const items = [{ id: '1', qty, unit_price: 100, tax_rate: 0, vat_category: 'Z' }]
    await owner.query('select post_invoice_note($1)', [
      { id: type + owner.id, invoice_id: `cash ${owner.id}`, type, date: '2026-06-02', reason: 'Returned', items },
    ])
  }
  // Sales of 100, 200 and 100 dollars at 3.75 make 675. The credit note takes off 50 and the debit
  // note adds 10, which gives 635. Only the 200 and the 375 were sold on credit, hence 575. The
  // notes are dated a day later but do not move the last purchase date.
  expect(await figures()).toEqual({ ltv: 635, lastPurchaseDate: '2026-06-01', outstandingCredit: 575 })
})
