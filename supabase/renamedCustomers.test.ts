/*
 * Tests that debts, limits and history stay with the right customer when names change, swap or
 * pass to somebody else. Every test starts with a new company whose customers Noor and Sara owe
 * 100 and 50. Most documents name their customer by name alone, so the database has to find out
 * whose they are. After the renames, debts compares the figures of several procedures with the
 * customer's statement and returns what is owed.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../backend/database'
import { testDatabase } from '../backend/testing'
import type { Procedures } from '../src/foundation/backend/schema'
import { newOwner, newStaff, type User } from './callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
// Noor owes 300 + 100 - 300 = 100 and Sara 50. The first sale is tied to Noor by id, the second by
// name alone.
beforeEach(async () => {
  owner = await newOwner(db)
  await register('noor', 'Noor')
  await register('sara', 'Sara')
  await sell('Noor', 300, { customer_id: idOf('noor') })
  await sell('Noor', 100)
  await pay('Noor', 300)
  await sell('Sara', 50)
})
afterAll(() => db.close())

/**
 * The default is read at the time of the call, so it is the owner of the running test.
 */
const idOf = (customer: string, of = owner) => `${customer} ${of.id}`
const register = (customer: string, name: string, by = owner) =>
  by.query('insert into customers (id, name) values ($1, $2)', [idOf(customer, by), name])
const rename = (customer: string, name: string, by = owner) =>
  by.query('update customers set name = $2 where id = $1', [idOf(customer, by), name])

/**
 * Counts on through all tests, since they share one database and document ids must not repeat.
 */
let documents = 0
/**
 * Sold on credit and without tax, so the price is exactly what the debt grows by. Entries in
 * `changes` replace those of the sale.
 */
async function sell(customer_name: string, price: number, changes: object = {}, by = owner) {
  const id = `renamed ${++documents}`
  const items = [{ id: 'l', qty: 1, unit_price: price, tax_rate: 0 }]
  const sale = { id, date: '2026-02-02', customer_name, payment_method: 'credit', items }
  await by.query('select post_invoice($1)', [{ ...sale, ...changes }])
  return id
}
const pay = (name: string, amount: number) =>
  owner.query("select record_customer_payment($1, $2, $3, 'bank', '2026-03-03')", [
    ...[`renamed ${++documents}`, name, amount],
  ])

type Answer<Name extends keyof Procedures> = Procedures[Name]['Returns']
/**
 * Calls a procedure as the owner with numbered parameters, as in select name($1,$2), and returns
 * its single answer with the type that the schema gives it.
 */
async function ask<Name extends keyof Procedures>(name: Name, ...values: unknown[]): Promise<Answer<Name>> {
  const sql = `select ${name}(${values.map((_, at) => `$${at + 1}`)}) as answer`
  return (await owner.query<{ answer: Answer<Name> }>(sql, values))[0].answer
}

/** What each customer owes, which all figures must tell alike. */
async function debts() {
  const customers = await owner.query<{ id: string; name: string }>('select id, name from customers order by id')
  const balances = await ask('customer_balances')
  const ages = (await ask('customer_debts')).rows
  const owed: Record<string, number> = {}
  for (const { id, name } of customers) {
    const { closing } = await ask('customer_statement', id)
    // Some procedures are asked by id and others by the present name, and all must agree with the
    // statement. A customer may be missing from the ages or have no debt in the file, which counts
    // as 0, but must have a row among the balances.
    const told = {
      balance: balances.find(row => row.id === id)?.closing,
      ages: ages.find(row => row.customer === name)?.totalOutstanding ?? 0,
      limit: (await ask('customer_credit', name)).outstanding,
      lifetime: (await ask('customer_lifetime_figures', name)).outstandingCredit,
      file: (await ask('customer_360', id)).summary.debt?.outstanding ?? 0,
    }
    expect(told, name).toEqual({ balance: closing, ages: closing, limit: closing, lifetime: closing, file: closing })
    // Drops the owner's id from the key: 'noor <id>' becomes noor.
    owed[id.split(' ')[0]] = closing
  }
  // Balances without an id belong to names that are in no directory; those that come to zero are
  // left out.
  const names = balances.filter(({ id, closing }) => !id && closing).map(({ name, closing }) => [name, closing])
  return { ...owed, ...Object.fromEntries(names) }
}

// Each case gives its title, what happens, and the debts that then differ from noor 100 and sara
// 50.
test.each<[string, () => Promise<unknown>, object]>([
  ['a new name', () => rename('noor', 'Noor Trading'), {}],
  [
    'another one, and the first again',
    async () => {
      // Sales under each of the names add up: 100 + 1 + 2 + 4 = 107.
      await rename('noor', 'Noor Trading')
      await sell('Noor Trading', 1)
      await rename('noor', 'Noor Foods')
      await sell('Noor Foods', 2)
      await rename('noor', 'Noor')
      await sell('Noor', 4)
      await rename('noor', 'Noor Foods')
    },
    { noor: 107 },
  ],
  [
    'two who swap their names',
    async () => {
      // The detour over a third name keeps the two from having the same name at any time.
      // Afterwards 'Noor' means sara, who owes 50 + 1, and 'Sara' means noor, who owes 100 - 10.
      await rename('noor', 'Sara 2')
      await rename('sara', 'Noor')
      await rename('noor', 'Sara')
      await sell('Noor', 1)
      await pay('Sara', 10)
    },
    { noor: 90, sara: 51 },
  ],
  [
    'a newcomer with a former name',
    async () => {
      // The old debt stays with noor, less the 60 paid under the new name, while the sale of 7 is
      // the newcomer's.
      await rename('noor', 'Noor Trading')
      await register('new', 'Noor')
      await sell('Noor', 7)
      await pay('Noor Trading', 60)
    },
    { noor: 40, new: 7 },
  ],
  [
    'a former name on what is written later, while nobody else has it',
    async () => {
      // With no other Noor in the directory the former name still leads to the same customer: 100
      // + 5 - 20 = 85.
      await rename('noor', 'Noor Trading')
      await sell('Noor', 5)
      await pay('Noor', 20)
    },
    { noor: 85 },
  ],
  [
    'for a while that of somebody who is in no directory',
    async () => {
      // Bearing the name for a while must not take over the 20 that a stranger owes.
      await sell('Walk-in', 20)
      await rename('noor', 'Walk-in')
      await rename('noor', 'Noor')
    },
    { 'Walk-in': 20 },
  ],
  [
    'a name of its own, for one of two who had the same',
    async () => {
      // What was written before the second Noor came stays with the first, so double owes its own
      // 3 alone.
      await register('double', 'Noor')
      await rename('double', 'Noor Trading')
      await sell('Noor Trading', 3)
    },
    { double: 3 },
  ],
  [
    'a name of its own, for the older of two',
    async () => {
      // Once the older one has left the name, a sale to Noor belongs to the newer one.
      await register('new', 'Noor')
      await rename('noor', 'Noor Trading')
      await sell('Noor', 7)
    },
    { new: 7 },
  ],
  [
    'a new name after a sale that was typed carelessly',
    async () => {
      // The blank and the small letter still mean Noor, so the 8 goes along with the rename. The
      // newcomer then leaves the name without taking anything.
      await sell(' noor', 8)
      await rename('noor', 'Noor Trading')
      await register('new', 'Noor')
      await rename('new', 'New')
    },
    { noor: 108, new: 0 },
  ],
  [
    'a new name, and none in the directory any more',
    async () => {
      // The debt outlives the directory entry and is told under the last name. For toEqual an
      // undefined entry is the same as a missing one.
      await rename('noor', 'Noor Trading')
      await owner.query('delete from customers where id = $1', [idOf('noor')])
    },
    { noor: undefined, 'Noor Trading': 100 },
  ],
  [
    'the same name in another company',
    async () => {
      // The neighbour uses the same names in its own company, and nothing may change for this
      // owner.
      const neighbour = await newOwner(db)
      await register('noor', 'Noor', neighbour)
      await sell('Noor', 9000, {}, neighbour)
      await rename('noor', 'Sara', neighbour)
      await register('new', 'Noor', neighbour)
    },
    {},
  ],
])('everybody owes what they bought: %s', async (_, happen, changes) => {
  await happen()
  expect(await debts()).toEqual({ noor: 100, sara: 50, ...changes })
})

test('what is taken back or added later goes with its document, whoever has the name by then', async () => {
  // Invoice and receipt are written while the name is still noor's; the rest follows after it has
  // passed to the newcomer.
  const invoice = await sell('Noor', 40)
  const voucher = { id: `voucher ${owner.id}`, kind: 'receipt', party_type: 'customer', party_name: 'Noor', amount: 30 }
  await ask('issue_voucher', { ...voucher, date: '2026-02-03', method: 'cash', purpose: 'Invoice' })
  await rename('noor', 'Noor Trading')
  await register('new', 'Noor')
  // Voiding the receipt of 30 brings the debt back to 140.
  await ask('void_voucher', voucher.id, 'Mistake')
  // The credit note takes back half of the 40, and the debit note adds 6.
  for (const [type, line] of [
    ['credit', { qty: 0.5 }],
    ['debit', { qty: 1, unit_price: 6, tax_rate: 0 }],
  ] as const) {
    const note = { id: `${type} ${owner.id}`, invoice_id: invoice, type, date: '2026-02-04', reason: 'Agreed' }
    await ask('post_invoice_note', { ...note, items: [{ id: 'l', ...line }] })
  }
  // 100 + 40 - 20 + 6 = 126, and nothing falls to the newcomer who has the name now.
  expect(await debts()).toEqual({ noor: 126, sara: 50, new: 0 })
  // Everything bought, whether paid or not: 300 + 100 + 40 - 20 + 6 = 426.
  expect(await ask('customer_lifetime_figures', 'Noor Trading')).toMatchObject({ ltv: 426 })
  expect(await ask('customer_lifetime_figures', 'Noor')).toMatchObject({ ltv: 0 })
})

test('a limit holds under the old name too, and so does what was granted beyond it', async () => {
  // With 100 owed already, 50 are left.
  await owner.query('update customers set credit_limit = 150 where id = $1', [idOf('noor')])
  await rename('noor', 'Noor Trading')
  const seller = await newStaff(db, owner, { permissions: { views: ['invoices'] } })
  for (const name of ['Noor', 'Noor Trading']) {
    // A sale of 50.01 is too much under either name, while two of 25 reach the limit of 150
    // exactly.
    await expect(sell(name, 50.01, {}, seller)).rejects.toThrow('over_credit_limit')
    await sell(name, 25, {}, seller)
  }

  await rename('noor', 'Noor')
  const quote = { id: `quote ${owner.id}`, kind: 'quote', customer_id: idOf('noor') }
  await ask('save_quote', { ...quote, lines: [{ description: 'Goods', qty: 1, price: 100 }] })
  await ask('move_quote', quote.id, 'sent', 'Sara')
  // Accepting the quote with a reason gives room for 115 beyond the 150: the sale of 15 and later
  // one of 100 fit, and 100.01 is a cent too much. The rename in between must not lose the grant.
  await ask('move_quote', quote.id, 'accepted', 'Sara', 'Paid for ten years')
  await sell('Noor', 15, {}, seller)
  await rename('noor', 'Noor Trading')
  await expect(sell('Noor Trading', 100.01, {}, seller)).rejects.toThrow('over_credit_limit')
  await sell('Noor Trading', 100, {}, seller)
})

test('the file of a customer holds what was said and offered under its former name', async () => {
  // The name serves as the note too, so $1 stands twice.
  const log = (name: string) =>
    owner.query(
      "insert into customer_activities (customer_name, type, note, activity_date) values ($1, 'call', $1, $2)",
      [...[name, '2026-04-04']],
    )
  await log('Noor')
  await rename('noor', 'Noor Trading')
  await register('new', 'Noor')
  // Logged after the name has passed on, so this call is the newcomer's.
  await log('Noor')
  const [old, newcomer] = [await ask('customer_360', idOf('noor')), await ask('customer_360', idOf('new'))]
  // The call of April comes before the two invoices of February.
  expect(old.rows.map(({ kind }) => kind)).toEqual(['call', 'invoice', 'invoice'])
  expect(newcomer.rows.map(({ kind }) => kind)).toEqual(['call'])
})
