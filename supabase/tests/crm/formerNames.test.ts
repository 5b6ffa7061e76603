/*
 * Checks that accounts stay with the right customer or supplier when names are changed, swapped,
 * reused or deleted. The function directory gives both kinds of party the same actions, so one
 * table of cases runs against each, and the tests for customers alone and suppliers alone follow.
 * Before each test, begin puts a new company into the shared variable owner, which the helpers
 * read whenever they are called. The results are then read with debts or payables, which also
 * require that the various reports agree on every account.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { Procedures } from '../../../src/foundation/backend/schema'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
/**
 * Not reset between tests, as the companies share one database and every document needs an id of
 * its own.
 */
let documents = 0
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

type Answer<Name extends keyof Procedures> = Procedures[Name]['Returns']
/**
 * The name goes into the SQL text itself and also picks the type of the answer, while the values
 * travel as parameters. The call is made as the present owner, and an error in the database
 * rejects the promise, which the tests rely on.
 */
async function ask<Name extends keyof Procedures>(name: Name, ...values: unknown[]): Promise<Answer<Name>> {
  const sql = `select ${name}(${values.map((_, at) => `$${at + 1}`)}) as answer`
  return (await owner.query<{ answer: Answer<Name> }>(sql, values))[0].answer
}

/**
 * The default is evaluated at each call, so it follows the owner that begin has set. debts and
 * payables take the part before the space as their key, so a party such as "noor" must contain no
 * space.
 */
const idOf = (party: string, of = owner) => `${party} ${of.id}`
const newId = () => `renamed ${++documents}`
const goods = (price: number) => [{ id: 'l', description: 'Goods', qty: 1, unit_price: price, tax_rate: 0 }]

/**
 * The changes are spread last and can replace any field. The id returned is the generated one,
 * even if the changes bring another.
 */
async function sell(customer_name: string, price: number, changes: object = {}, by = owner) {
  const sale = { id: newId(), date: '2026-02-02', customer_name, payment_method: 'credit', items: goods(price) }
  await by.query('select post_invoice($1)', [{ ...sale, ...changes }])
  return sale.id
}

async function buy(supplier_name: string, price: number, changes: object = {}, by = owner) {
  const bill = { id: newId(), date: '2026-02-02', supplier_name, payment_method: 'credit', items: goods(price) }
  await by.query('select post_purchase($1)', [{ ...bill, ...changes }])
  return bill.id
}

const paySupplier = (supplier_name: string, amount: number, changes: object = {}, advance = false) =>
  ask('pay_supplier', { id: newId(), supplier_name, amount, method: 'bank', date: '2026-03-03', ...changes }, advance)

/** What each customer owes, which all figures must tell alike. */
async function debts() {
  const customers = await owner.query<{ id: string; name: string }>('select id, name from customers order by id')
  const balances = await ask('customer_balances')
  const ages = (await ask('customer_debts')).rows
  const owed: Record<string, number> = {}
  for (const { id, name } of customers) {
    const { closing } = await ask('customer_statement', id)
    // Ages are looked up by name, so no two customers may share one when this runs. A customer
    // without debts may be missing there and counts as 0, but customer_balances has no such
    // fallback and must list everybody.
    const told = {
      balance: balances.find(row => row.id === id)?.closing,
      ages: ages.find(row => row.customer === name)?.totalOutstanding ?? 0,
      limit: (await ask('customer_credit', name)).outstanding,
      lifetime: (await ask('customer_lifetime_figures', name)).outstandingCredit,
      file: (await ask('customer_360', id)).summary.debt?.outstanding ?? 0,
    }
    expect(told, name).toEqual({ balance: closing, ages: closing, limit: closing, lifetime: closing, file: closing })
    owed[id.split(' ')[0]] = closing
  }
  // Balances without an id belong to names that stand in no directory. They are added under the
  // name itself unless they are zero, as with "Walk-in" and 22.
  const names = balances.filter(({ id, closing }) => !id && closing).map(({ name, closing }) => [name, closing])
  return { ...owed, ...Object.fromEntries(names) }
}

/** What is owed to each supplier, likewise. */
async function payables() {
  const suppliers = await owner.query<{ id: string; name: string }>('select id, name from suppliers order by id')
  const balances = new Map((await ask('supplier_balances')).map(({ supplier, closing }) => [supplier, closing]))
  const ages = (await ask('payables')).rows
  const owed: Record<string, number> = {}
  for (const { id, name } of suppliers) {
    const { closing } = await ask('supplier_statement', name)
    // Supplier balances are keyed by name, not by id. The unpaid remainders of the single bills
    // must add up to the same closing figure.
    const told = {
      balance: balances.get(name) ?? 0,
      ages: ages.find(({ supplier }) => supplier === name)?.outstanding ?? 0,
      bills: (await ask('payable_bills', name)).rows.reduce((sum, { remaining }) => sum + remaining, 0),
    }
    expect(told, name).toEqual({ balance: closing, ages: closing, bills: closing })
    owed[id.split(' ')[0]] = closing
    // What is left in the map after the loop belongs to names outside the directory.
    balances.delete(name)
  }
  return { ...owed, ...Object.fromEntries([...balances].filter(([, closing]) => closing)) }
}

/** A directory of the company, and the dealings with those who stand in it. */
const directory = (table: 'customers' | 'suppliers', trade: typeof sell, pay: Pay, owed: () => Promise<object>) => {
  const register = (party: string, name: string, by = owner) =>
    by.query(`insert into ${table} (id, name) values ($1, $2)`, [idOf(party, by), name])
  return {
    ...{ register, trade, pay, owed },
    // Finds the party by id, so a case can rename it repeatedly without knowing its present name.
    rename: (party: string, name: string, by = owner) =>
      by.query(`update ${table} set name = $2 where id = $1`, [idOf(party, by), name]),
    remove: (party: string) => owner.query(`delete from ${table} where id = $1`, [idOf(party)]),
    /** Noor still owes 100 of 400, or is owed them, and Sara 50. */
    async begin() {
      // The owner has to be replaced first, since register and idOf below take it as their
      // default. Then 300 + 100 - 300 leaves Noor at 100. One of the documents carries an id, the
      // others a name alone.
      owner = await newOwner(db)
      await register('noor', 'Noor')
      await register('sara', 'Sara')
      await trade('Noor', 300, { customer_id: idOf('noor') })
      await trade('Noor', 100)
      await pay('Noor', 300)
      await trade('Sara', 50)
    },
  }
}
type Pay = (name: string, amount: number) => Promise<unknown>

const collect: Pay = (name, amount) => ask('record_customer_payment', newId(), name, amount, 'bank', '2026-03-03')
/**
 * Both directories are built while the file loads, before there is any owner. That works because
 * their functions look the owner up when they run.
 */
const customers = directory('customers', sell, collect, debts)
const suppliers = directory('suppliers', buy, paySupplier, payables)

describe.each([
  ['customers', customers],
  ['suppliers', suppliers],
])('%s', (_, { register, rename, remove, trade, pay, owed, begin }) => {
  beforeEach(begin)

  // Each case holds a title, the steps, and what differs from 100 for noor and 50 for sara. An
  // expected undefined stands for a party that is no longer in the directory, because toEqual
  // treats it like a missing key.
  test.each<[string, () => Promise<unknown>, object]>([
    ['a new name', () => rename('noor', 'Noor Trading'), {}],
    [
      'another one, and the first again',
      async () => {
        // Sales under three names, one of them taken up again, all reach the same account: 100 + 1
        // + 2 + 4 = 107.
        await rename('noor', 'Noor Trading')
        await trade('Noor Trading', 1)
        await rename('noor', 'Noor Foods')
        await trade('Noor Foods', 2)
        await rename('noor', 'Noor')
        await trade('Noor', 4)
        await rename('noor', 'Noor Foods')
      },
      { noor: 107 },
    ],
    [
      'two who swap their names',
      async () => {
        // After the swap "Noor" means the party sara, who gets the sale of 1 and stands at 51. The
        // payment by "Sara" lowers noor to 90.
        await rename('noor', 'Sara 2')
        await rename('sara', 'Noor')
        await rename('noor', 'Sara')
        await trade('Noor', 1)
        await pay('Sara', 10)
      },
      { noor: 90, sara: 51 },
    ],
    [
      'two who swap their names without a third',
      async () => {
        // For a moment both are called Sara, and the second rename must still carry over only
        // sara's own account.
        await rename('noor', 'Sara')
        await rename('sara', 'Noor')
        await trade('Noor', 1)
      },
      { noor: 100, sara: 51 },
    ],
    [
      'a newcomer with a former name',
      async () => {
        // The former name goes to the newcomer from the registration on: the 7 are new's, while
        // the older debt stays with noor, 100 - 60 = 40.
        await rename('noor', 'Noor Trading')
        await register('new', 'Noor')
        await trade('Noor', 7)
        await pay('Noor Trading', 60)
      },
      { noor: 40, new: 7 },
    ],
    [
      'a former name on what is written later, while nobody else has it',
      async () => {
        // With no other bearer the old name still leads to noor: 100 + 5 - 20 = 85.
        await rename('noor', 'Noor Trading')
        await trade('Noor', 5)
        await pay('Noor', 20)
      },
      { noor: 85 },
    ],
    [
      'for a while that of somebody who is in no directory',
      async () => {
        // Only the sale of 1 falls in the time when noor bore this name, which makes 101. The 20
        // before and the 7 - 5 after it stay with the walk-in, 22 in all.
        await trade('Walk-in', 20)
        await rename('noor', 'Walk-in')
        await trade('Walk-in', 1)
        await rename('noor', 'Noor')
        await trade('Walk-in', 7)
        await pay('Walk-in', 5)
      },
      { noor: 101, 'Walk-in': 22 },
    ],
    [
      'first the one that documents gave it already, and then a third',
      async () => {
        // Unlike the walk-in case, noor does not go back to its first name but on to a third, and
        // it keeps the earlier 20 as well: 100 + 20 + 1 = 121.
        await trade('Noor Est.', 20)
        await rename('noor', 'Noor Est.')
        await rename('noor', 'Noor Establishment')
        await trade('Noor Est.', 1)
      },
      { noor: 121 },
    ],
    [
      'a name of its own, for one of two who had the same',
      async () => {
        // The older bearer keeps the 100 that were written while two had the name; the double
        // starts with its own 3.
        await register('double', 'Noor')
        await rename('double', 'Noor Trading')
        await trade('Noor Trading', 3)
      },
      { double: 3 },
    ],
    [
      'a name of its own, for the older of two',
      async () => {
        await register('new', 'Noor')
        await rename('noor', 'Noor Trading')
        await trade('Noor', 7)
      },
      { new: 7 },
    ],
    [
      'a new name after a document that was typed carelessly',
      async () => {
        // A leading space and a small letter do not make another person. The 8 count for noor and
        // must not pass to the newcomer who takes the name and drops it again.
        await trade(' noor', 8)
        await rename('noor', 'Noor Trading')
        await register('new', 'Noor')
        await rename('new', 'New')
      },
      { noor: 108, new: 0 },
    ],
    [
      'the same name in other letters, and then a new one',
      async () => {
        await trade('NOOR', 8)
        await rename('noor', 'NOOR')
        await rename('noor', 'Noor Trading')
      },
      { noor: 108 },
    ],
    [
      'a new name, and none in the directory any more',
      async () => {
        await rename('noor', 'Noor Trading')
        // An entry with an open balance cannot be deleted. The payment under the former name
        // brings it to zero, and then the same deletion passes.
        await expect(remove('noor')).rejects.toThrow('account_open')
        await pay('Noor', 100)
        await remove('noor')
      },
      { noor: undefined },
    ],
    [
      'a new name, and a new entry in the directory',
      async () => {
        await rename('noor', 'Noor Trading')
        await pay('Noor', 100)
        await remove('noor')
        // The link between the two names outlives the deleted entry: a sale to "Noor" goes to
        // whoever is registered as "Noor Trading" afterwards.
        await trade('Noor', 5)
        await register('again', 'Noor Trading')
      },
      { noor: undefined, again: 5 },
    ],
    [
      'the same name in another company',
      async () => {
        // The neighbour uses the same names with a debt of 9000, and nothing may change in the
        // first company.
        const neighbour = await newOwner(db)
        await register('noor', 'Noor', neighbour)
        await trade('Noor', 9000, {}, neighbour)
        await rename('noor', 'Sara', neighbour)
        await register('new', 'Noor', neighbour)
      },
      {},
    ],
  ])('everybody keeps their account: %s', async (_, happen, changes) => {
    await happen()
    expect(await owed()).toEqual({ noor: 100, sara: 50, ...changes })
  })
})

describe('customers alone', () => {
  const { register, rename, remove, begin } = customers
  beforeEach(begin)

  test('what is taken back or added later goes with its document, whoever has the name by then', async () => {
    const invoice = await sell('Noor', 40)
    const voucher = {
      id: `voucher ${owner.id}`,
      kind: 'receipt',
      party_type: 'customer',
      party_name: 'Noor',
      amount: 30,
    }
    await ask('issue_voucher', { ...voucher, date: '2026-02-03', method: 'cash', purpose: 'Invoice' })
    await rename('noor', 'Noor Trading')
    await register('new', 'Noor')
    // From here on "Noor" is the newcomer, yet the voucher and the notes belong to documents of
    // the renamed customer. Its debt is 100 + 40 - 30, then 30 back, less 20 for half the invoice,
    // plus 6, which gives 126. Lifetime value leaves payments out: 440 - 20 + 6 = 426.
    await ask('void_voucher', voucher.id, 'Mistake')
    for (const [type, line] of [
      ['credit', { qty: 0.5 }],
      ['debit', { qty: 1, unit_price: 6, tax_rate: 0 }],
    ] as const) {
      const note = { id: `${type} ${owner.id}`, invoice_id: invoice, type, date: '2026-02-04', reason: 'Agreed' }
      await ask('post_invoice_note', { ...note, items: [{ id: 'l', ...line }] })
    }
    expect(await debts()).toEqual({ noor: 126, sara: 50, new: 0 })
    expect(await ask('customer_lifetime_figures', 'Noor Trading')).toMatchObject({ ltv: 426 })
    expect(await ask('customer_lifetime_figures', 'Noor')).toMatchObject({ ltv: 0 })
  })

  test('a limit holds under the old name too, and so does what was granted beyond it', async () => {
    await owner.query('update customers set credit_limit = 150 where id = $1', [idOf('noor')])
    await rename('noor', 'Noor Trading')
    const seller = await newStaff(db, owner, { permissions: { views: ['invoices'] } })
    for (const name of ['Noor', 'Noor Trading']) {
      // With 100 owed and a limit of 150, a sale of 50.01 is too much under the first name. The 25
      // then sold bring the debt to 125 and, under the second name, to 150, so both names draw on
      // one limit.
      await expect(sell(name, 50.01, {}, seller)).rejects.toThrow('over_credit_limit')
      await sell(name, 25, {}, seller)
    }

    await rename('noor', 'Noor')
    const quote = { id: `quote ${owner.id}`, kind: 'quote', customer_id: idOf('noor') }
    await ask('save_quote', { ...quote, lines: [{ description: 'Goods', qty: 1, price: 100 }] })
    await ask('move_quote', quote.id, 'sent', 'Sara')
    // The debt already equals the limit, so the sales below can pass only through this accepted
    // quote. What it grants is used under both names: after 15 as Noor, 101.01 is refused and 100
    // is stored.
    await ask('move_quote', quote.id, 'accepted', 'Sara', 'Paid for ten years')
    await sell('Noor', 15, {}, seller)
    await rename('noor', 'Noor Trading')
    await expect(sell('Noor Trading', 101.01, {}, seller)).rejects.toThrow('over_credit_limit')
    await sell('Noor Trading', 100, {}, seller)
  })

  test('who was deleted and entered again has one account and one limit, also by the former id', async () => {
    await rename('noor', 'Noor Trading')
    await collect('Noor', 100)
    await remove('noor')
    await register('again', 'Noor Trading')
    await owner.query('update customers set credit_limit = 100 where id = $1', [idOf('again')])
    const seller = await newStaff(db, owner, { permissions: { views: ['invoices'] } })
    for (const name of ['Noor', 'Noor Trading']) {
      // The id is that of the deleted entry, and still the limit of the new one applies. Two sales
      // of 40 must fit below 100 together, and both land on the new account.
      await expect(sell(name, 100.01, { customer_id: idOf('noor') }, seller)).rejects.toThrow('over_credit_limit')
      await sell(name, 40, { customer_id: idOf('noor') }, seller)
    }
    expect(await debts()).toEqual({ again: 80, sara: 50 })
  })

  test('a sale whose answer was lost is stored once, whoever has the name by then', async () => {
    const id = await sell('Noor', 40)
    await rename('noor', 'Noor Trading')
    await register('new', 'Noor')
    // Sending the same id again is taken as a repetition, although "Noor" now means somebody else;
    // the debt stays at 100 + 40. The same id for Sara is a different sale and is refused.
    await sell('noor', 40, { id })
    await expect(sell('Sara', 40, { id })).rejects.toThrow('already_saved')
    expect(await debts()).toEqual({ noor: 140, sara: 50, new: 0 })
  })

  test('the file of a customer holds what was said and offered under its former name', async () => {
    const log = (name: string) =>
      owner.query(
        "insert into customer_activities (customer_name, type, note, activity_date) values ($1, 'call', $1, $2)",
        [...[name, '2026-04-04']],
      )
    await log('Noor')
    await rename('noor', 'Noor Trading')
    await register('new', 'Noor')
    await log('Noor')
    const [old, newcomer] = [await ask('customer_360', idOf('noor')), await ask('customer_360', idOf('new'))]
    // The call of April comes before the two invoices of February. The second call was written
    // after the newcomer had taken the name, so it stands in the other file.
    expect(old.rows.map(({ kind }) => kind)).toEqual(['call', 'invoice', 'invoice'])
    expect(newcomer.rows.map(({ kind }) => kind)).toEqual(['call'])
  })
})

describe('suppliers alone', () => {
  const { register, rename, begin } = suppliers
  beforeEach(begin)

  test('who pays under either name settles the same bills, and never more than is owed', async () => {
    await rename('noor', 'Noor Trading')
    await expect(paySupplier('Noor', 100.01)).rejects.toThrow('more_than_owed')
    const { document } = await ask('post_purchase', {
      ...{ id: newId(), date: '2026-04-04', supplier_name: 'Noor Trading', payment_method: 'credit', items: goods(60) },
    })
    // Naming a bill settles that one first: 60 - 50 leaves 10, while the older bill keeps its 100.
    // The next payment names none and leaves 10 owed in total.
    await paySupplier('Noor', 50, { purchase_id: document.id })
    expect((await ask('payable_bills', 'Noor')).rows.map(({ remaining }) => remaining)).toEqual([100, 10])
    await paySupplier('Noor Trading', 100)

    await register('new', 'Noor')
    // The name now means the newcomer, who is owed nothing, so even the 10 still open on the
    // renamed supplier's account cannot be paid under it.
    await expect(paySupplier('Noor', 10)).rejects.toThrow('more_than_owed')
    expect(await payables()).toEqual({ noor: 10, sara: 50, new: 0 })
  })

  test('what is taken back goes with its payment, and goods with the supplier of their day', async () => {
    const voucher = { id: newId(), kind: 'payment', party_type: 'supplier', party_name: 'Noor', amount: 30 }
    await ask('issue_voucher', { ...voucher, date: '2026-02-03', method: 'cash', purpose: 'Bill' })
    const back = { id: newId(), supplier_name: 'Noor', date: '2026-02-04', reason: 'Broken' }
    // Any item will do for the return, but the new company must have at least one in its
    // inventory, or the destructuring fails.
    const [{ code }] = await owner.query<{ code: string }>('select code from inventory limit 1')
    await ask('save_purchase_return', { ...back, lines: [{ item_code: code, qty: 1, unit_cost: 25 }] })
    await rename('noor', 'Noor Trading')
    await register('new', 'Noor')
    await ask('void_voucher', voucher.id, 'Mistake')
    // The return was saved for the old bearer of the name and is completed after the newcomer has
    // it. The voided payment gives back its 30, so 100 - 25 = 75 remain.
    await ask('complete_purchase_return', back.id)
    expect(await payables()).toEqual({ noor: 75, sara: 50, new: 0 })
  })

  test('orders and purchases of both names count together, and documents keep theirs', async () => {
    const order = (supplier_name: string) =>
      ask('save_purchase_order', { id: newId(), supplier_name, date: '2026-02-02', items: goods(10) })
    // Takes the date at UTC+3 by adding three hours before cutting the UTC text: 22:30 UTC is
    // already the next day. The purchases need the present date to count in this year's figures.
    const today = new Date(Date.now() + 3 * 3_600_000).toISOString().slice(0, 10)
    await buy('Noor', 1000, { date: today })
    await order('Noor')
    await rename('noor', 'Noor Trading')
    await order('Noor Trading')
    await buy('Noor Trading', 1000, { date: today })
    // The array must also match in length, so the two orders have to appear as one supplier under
    // the present name.
    expect(await ask('supplier_performance')).toMatchObject([{ supplier: 'Noor Trading', poCount: 2 }])
    expect((await ask('supply_figures')).suppliers).toMatchObject([{ supplier: 'Noor Trading', orders: 2 }])
    expect((await ask('procurement_figures')).year.ranked[0].name).toBe('Noor Trading')
    const written = await owner.query(
      `select (select count(*)::int from purchases where supplier_name = 'Noor') as bills,
         (select count(*)::int from cashbox where description ~ ': Noor$') as movements`,
    )
    // The stored texts keep the old name: the bills of 300, 100 and 1000, and the payment of 300
    // in the cashbox. Rewriting them on a rename would lower both counts.
    expect(written).toEqual([{ bills: 3, movements: 1 }])
  })
})
