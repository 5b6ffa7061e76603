/*
 * Checks the file that customer_360 gives for one customer: its list of contacts and invoices,
 * what the customer owes, and who may read it or change the credit limit in it. One database
 * serves all the tests, while each test gets a new owner whose company holds a single customer,
 * Noor, under the id made of the owner's id and the name. The helpers post sales, credit notes,
 * payments and calls as the user they are given, and fileOf then reads the result back.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { Procedures } from '../../../src/foundation/backend/schema'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
  await newCustomer(owner)
})
afterAll(() => db.close())

const newCustomer = (of: User, name = 'Noor') =>
  of.query('insert into customers (id, name, phone, credit_limit) values ($1, $2, $3, 1000)', [
    of.id + name,
    name,
    '05',
  ])

/**
 * Counts on through the whole run, because the database outlives each test and a repeated id would
 * meet a document that is already stored.
 */
let documents = 0
async function sell(by: User, price: number, changes = {}) {
  const items = [{ id: 'l', qty: 1, unit_price: price, tax_rate: 0 }]
  const sale = { date: '2026-05-02', customer_name: 'Noor', payment_method: 'credit', items }
  const id = `sale ${++documents}`
  await by.query('select post_invoice($1)', [{ id, ...sale, ...changes }])
  return id
}
const credit = (by: User, invoice_id: string, qty: number) =>
  by.query('select post_invoice_note($1)', [
    {
      id: `note ${++documents}`,
      invoice_id,
      type: 'credit',
      date: '2026-05-03',
      reason: 'Back',
      items: [{ id: 'l', qty }],
    },
  ])
const pay = (by: User, amount: number) =>
  by.query("select record_customer_payment($1, 'Noor', $2, 'cash', '2026-05-03')", [`paid ${++documents}`, amount])
const log = (by: User, note: string, date: string, created: string, customer = 'Noor') =>
  by.query(
    "insert into customer_activities (customer_name, type, note, activity_date, created_at) values ($1, 'call', $2, $3, $4)",
    [customer, note, date, created],
  )

const fileOf = async (by: User, ...question: unknown[]) => {
  // Makes one placeholder for each value, so three values become customer_360($1,$2,$3), and a
  // question with the id alone passes no page size or offset.
  const asked = question.map((_, at) => `$${at + 1}`)
  const [{ file }] = await by.query<{ file: Procedures['customer_360']['Returns'] }>(
    `select customer_360(${asked}) as file`,
    question,
  )
  return file
}

test('contacts and invoices stand in one list, the latest first', async () => {
  await sell(owner, 10, { date: '2026-05-01', payment_method: 'cash' })
  // Both calls bear the same activity date, so it is created_at that puts the one of 09:00 before
  // the one of 08:00.
  await log(owner, 'first', '2026-05-02', '2026-05-02T08:00Z')
  await log(owner, 'second', '2026-05-02', '2026-05-02T09:00Z')
  await sell(owner, 20)
  // Credited with its full quantity of 1, this sale of 30 is absent from the list, and so is its
  // note. The sale and the call of Noor Foods belong to another name, which leaves four rows.
  await credit(owner, await sell(owner, 30), 1)
  await sell(owner, 40, { customer_name: 'Noor Foods' })
  await log(owner, 'with somebody else', '2026-05-03', '2026-05-03T08:00Z', 'Noor Foods')

  const { rows, count } = await fileOf(owner, `${owner.id}Noor`)
  expect(rows.map(({ kind, text, amount }) => [kind, text, amount])).toEqual([
    ['call', 'second', null],
    ['call', 'first', null],
    ['invoice', 'INV-000002', 20],
    ['invoice', 'INV-000001', 10],
  ])
  expect(count).toBe(4)
  expect((await fileOf(owner, `${owner.id}Noor`, 2, 1)).rows.map(({ text }) => text)).toEqual(['first', 'INV-000002'])
})

test('what is owed is what home and the ages of debts say, in this company alone', async () => {
  const stranger = await newOwner(db)
  await newCustomer(stranger)
  // Each company ends with 100 sold, 25 credited and 30 paid, which is 45; the cash sale of 500
  // adds no debt. As both do the same, figures that mixed them would show 90.
  for (const company of [owner, stranger]) {
    await credit(company, await sell(company, 100), 0.25)
    await pay(company, 30)
    await sell(company, 500, { payment_method: 'cash' })
  }
  const { customer, debt } = (await fileOf(owner, `${owner.id}Noor`)).summary!
  expect(customer).toMatchObject({ name: 'Noor', credit_limit: 1000 })
  expect(debt).toMatchObject({ outstanding: 45 })
  const [{ home_figures }] = await owner.query<{ home_figures: object }>('select home_figures()')
  expect(home_figures).toMatchObject({ receivables: 45 })
  // The sale has a fixed date, so its age bracket depends on the day of the run. The sum does not.
  const { b0_30, b31_60, b61_90, b90plus } = debt!
  expect(b0_30 + b31_60 + b61_90 + b90plus).toBe(45)

  await expect(fileOf(stranger, `${owner.id}Noor`)).rejects.toThrow('not_allowed')
})

test('only who approves money sets a credit limit', async () => {
  const limit = 'update customers set credit_limit = 5 where tenant_id = app.tenant_id()'
  // Seeing customers and sales does not suffice to set the limit, whereas the finance approval
  // does, even with fewer views. The seller still reads the new limit of 5 afterwards.
  const seller = await newStaff(db, owner, { permissions: { views: ['crm', 'sales', 'invoices'] } })
  await expect(seller.query(limit)).rejects.toThrow('not_allowed')
  const treasurer = await newStaff(db, owner, { permissions: { views: ['crm'], approvals: ['finance'] } })
  await treasurer.query(limit)
  expect((await fileOf(seller, `${owner.id}Noor`)).summary?.customer.credit_limit).toBe(5)
})
