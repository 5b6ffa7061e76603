/*
 * Checks a customer's account as two queries tell it: the statement with its single movements, and
 * the list of balances for all customers. Each test begins with a new owner and one registered
 * customer, posts invoices, notes, cash book entries or vouchers through the helpers, and reads
 * the account back. Several tests ask both queries about the same events, since their figures have
 * to agree. The rest settle which customer a document belongs to when it carries just a name.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { CustomerBalance, CustomerStatementFigures } from '../../../src/sales/statement/jsonColumns'
import { newOwner, serverOf, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
  // The company name and the limit of 100 matter to later tests, which match documents by the one
  // and expect overLimit by the other. The helper is defined further down, which works because the
  // hook runs after the whole module has loaded.
  await register('Noor Trading', { company_name: 'Noor Holding', credit_limit: 100 })
})
afterAll(() => db.close())

const register = (name: string, changes: { company_name?: string; credit_limit?: number } = {}, by = owner) =>
  by.query('insert into customers (id, name, company_name, credit_limit) values ($1, $2, $3, $4)', [
    ...[by.id + name, name, changes.company_name ?? null, changes.credit_limit ?? null],
  ])

/**
 * Numbers invoices and notes together and is not reset between tests, as their ids share one
 * database.
 */
let documents = 0
async function sell(price: number, changes: object = {}, by = owner) {
  const id = `sold ${++documents}`
  const items = [{ id: 'l', qty: 1, unit_price: price, tax_rate: 0 }]
  const sale = { date: '2026-02-02', customer_name: 'Noor Trading', payment_method: 'credit', items }
  await by.query('select post_invoice($1)', [{ id, ...sale, ...changes }])
  return id
}
const note = (invoice_id: string, changes: object = {}) =>
  owner.query('select post_invoice_note($1)', [
    {
      ...{ id: `note ${++documents}`, invoice_id, type: 'credit', date: '2026-03-03', reason: 'Torn' },
      ...{ items: [{ id: 'l', qty: 1, unit_price: 15, tax_rate: 0 }], ...changes },
    },
  ])
/** Money in the cash book, by the words that other modules write. */
const book = (description: string, amount: number, changes: { ref?: string; date?: string } = {}) =>
  serverOf(db, owner).query(
    "insert into cashbox (tenant_id, description, amount, method, ref, date) values ($1, $2, $3, 'bank', $4, $5)",
    [owner.id, description, amount, changes.ref ?? '', changes.date ?? '2026-03-10'],
  )

/**
 * A voucher of kind 'payment' hands money to the customer, so it raises what they owe. The id
 * holds just the owner's, which allows one voucher per test unless the changes bring another id.
 */
const pay = (changes: object) => {
  const customer = { party_type: 'customer', party_name: 'Noor Trading', date: '2026-03-10', purpose: 'Deposit' }
  const payment = { id: `pv ${owner.id}`, kind: 'payment', amount: 10, method: 'cash', ...customer, ...changes }
  return owner.query('select issue_voucher($1)', [payment])
}

/**
 * The customer is found by id, which register builds from the owner's id and the name. Another
 * company's user can thus ask for this owner's customer.
 */
async function statementOf(name: string, from?: string, to?: string, by = owner) {
  const [{ statement }] = await by.query<{ statement: CustomerStatementFigures }>(
    'select customer_statement($1, $2, $3) as statement',
    [owner.id + name, from, to],
  )
  return statement
}
/**
 * Keyed by name, so two rows with the same name would fall into one entry.
 */
async function balances(from?: string, to?: string) {
  const [{ rows }] = await owner.query<{ rows: CustomerBalance[] }>('select customer_balances($1, $2) as rows', [
    from,
    to,
  ])
  return new Map(rows.map(row => [row.name, row]))
}
/**
 * Folds debit and credit into one signed amount: positive is charged to the customer, negative is
 * in their favour.
 */
const lines = ({ rows }: CustomerStatementFigures) =>
  rows.map(({ kind, desc, debit, credit, balance }) => [kind, desc, debit - credit, balance])

test('what was sold for cash is paid, and what came back of it is given back', async () => {
  await sell(40)
  const cash = await sell(115, { payment_method: 'cash' })
  // Posted before the credit note but dated a day after it, so it must come later in the
  // statement. The credit note gives back the whole line at its invoiced 115, not at the 15 that
  // the helper sends.
  await note(cash, { type: 'debit', date: '2026-03-04' })
  await note(cash)
  const statement = await statementOf('Noor Trading')
  expect(lines(statement)).toEqual([
    ['invoice', 'invoice_credit', 40, 40],
    ['invoice', 'invoice_cash', 115, 155],
    ['paid_at_sale', 'cash', -115, 40],
    ['return', 'INV-000002', -115, -75],
    ['refund', 'cash', 115, 40],
    ['debit_note', 'INV-000002', 15, 55],
    ['paid_at_sale', 'cash', -15, 40],
  ])
  // Debits are 40 + 115 + 115 + 15 = 285, where the second 115 is the refund. Credits are 115 +
  // 115 + 15 = 245. Payments are the 115 and 15 paid at sale, and the refund is not taken off
  // them.
  expect(statement).toMatchObject({
    ...{ opening: 0, closing: 40 },
    totals: { debit: 285, credit: 245, invoices: 155, payments: 130, returns: 115 },
  })
  expect((await balances()).get('Noor Trading')).toMatchObject({ debit: 285, credit: 245, closing: 40, moves: 7 })
})

test('a period begins with all that was before it, and ends before what came later', async () => {
  await sell(100, { date: '2026-01-31' })
  // A cash sale is charged and paid at once, so these 7 leave the opening balance at 100.
  await sell(7, { date: '2026-01-31', payment_method: 'cash' })
  // The Arabic words say that money was collected from the customer whose name follows. The entry
  // holds no customer id, so that name ties it to the account.
  await book('تحصيل من العميل: Noor Trading', 30, { date: '2026-02-01' })
  await sell(50, { date: '2026-02-28' })
  await sell(1000, { date: '2026-03-01' })
  const statement = await statementOf('Noor Trading', '2026-02-01', '2026-02-28')
  expect(lines(statement)).toEqual([
    ['payment', 'bank', -30, 70],
    ['invoice', 'invoice_credit', 50, 120],
  ])
  // Both ends of the period belong to it: the payment on its first day and the invoice on its last
  // are counted. That gives 100 - 30 + 50 = 120, over the limit of 100. The invoice of 1 March
  // appears only in the opening balance from April, 120 + 1000 = 1120.
  expect(statement).toMatchObject({ opening: 100, closing: 120, totals: { debit: 50, credit: 30 } })
  expect((await balances('2026-02-01', '2026-02-28')).get('Noor Trading')).toMatchObject({
    ...{ opening: 100, debit: 50, credit: 30, closing: 120, moves: 2, lastDate: '2026-02-28' },
    ...{ side: 'debit', overLimit: true },
  })
  expect((await balances('2026-04-01')).get('Noor Trading')).toMatchObject({ opening: 1120, moves: 0, lastDate: '' })
})

test('who owes a halala more than the limit that pages show is over it, and nobody before', async () => {
  // The limit of 100.005 is compared as the 100.01 that it rounds to. Owing 100.01 is therefore
  // not over it, and 100.02 is.
  await register('Sara', { credit_limit: 100.005 })
  const over = async () => (await balances()).get('Sara')?.overLimit
  await sell(100.01, { customer_name: 'Sara' })
  expect(await over()).toBe(false)
  await sell(0.01, { customer_name: 'Sara' })
  expect(await over()).toBe(true)
})

// The steps are functions because the owner they mention is created anew before each case. Besides
// the matches by company, letters and id, some cases must leave the account at 0: 'Noor' is a mere
// part of the name, and a voucher with a category is an expense and no deposit returned.
test.each<[string, () => Promise<unknown>, number]>([
  ['an invoice to its company, in other letters', () => sell(10, { customer_name: ' noor  HOLDING' }), 10],
  ['an invoice with its id', () => sell(10, { customer_name: 'N.', customer_id: `${owner.id}Noor Trading` }), 10],
  ['an invoice to somebody else', () => sell(10, { customer_name: 'Noor' }), 0],
  ['a payment by its company', () => book('تحصيل من العميل: Noor Holding', 10), -10],
  ['a payment in other letters', () => book('تحصيل من العميل: noor trading', 10), -10],
  ['a deposit that it got back', () => pay({}), 10],
  ['an expense that was paid to it', () => pay({ category: 'Fuel' }), 0],
  [
    'a cancelled invoice',
    async () => db.query("update invoices set status = 'Void' where id = $1", [await sell(10)]),
    0,
  ],
])('%s changes the account by what it should', async (_, happen, closing) => {
  await happen()
  // Both queries have to give the same closing balance. The side reads 'zero' when nothing is owed
  // either way.
  expect((await statementOf('Noor Trading')).closing).toBe(closing)
  expect((await balances()).get('Noor Trading')).toMatchObject({ closing, side: closing ? expect.any(String) : 'zero' })
})

test('whoever is known by a name alone has one balance, and a shared name is the oldest customer’s', async () => {
  // Registered after Noor Trading with the same company name, so the 20 sold to Noor Holding must
  // go to the older record and leave Branch at 0.
  await register('Branch', { company_name: 'Noor Holding' })
  await sell(10, { customer_name: 'Walk-in' })
  await sell(5, { customer_name: ' walk-in ' })
  await book('تحصيل من العميل: Walk-in', 4)
  await sell(20, { customer_name: 'Noor Holding' })
  const rows = await balances()
  // Walk-in has no record, hence the null id. Its two spellings and the payment come together as
  // 10 + 5 - 4 = 11. The pattern accepts either spelling, as it does not matter which one names
  // the row.
  expect([...rows.values()].map(({ name, id, closing }) => [name, id, closing]).sort()).toEqual([
    ['Branch', `${owner.id}Branch`, 0],
    ['Noor Trading', `${owner.id}Noor Trading`, 20],
    [expect.stringMatching(/walk-in/i), null, 11],
  ])
})

test('other companies see nothing of it', async () => {
  await sell(10)
  const stranger = await newOwner(db)
  await register('Noor Trading', {}, stranger)
  await sell(3, {}, stranger)
  // The stranger asks with the first owner's customer id and gets an empty statement, not an
  // error, although their own customer bears the same name.
  expect(await statementOf('Noor Trading', undefined, undefined, stranger)).toMatchObject({ closing: 0, rows: [] })
  const [{ rows }] = await stranger.query<{ rows: CustomerBalance[] }>('select customer_balances() as rows')
  // toMatchObject also compares the length of an array, so this proves that the stranger sees one
  // balance and not the other company's 10.
  expect(rows).toMatchObject([{ closing: 3 }])
})
