/*
 * Checks the sums that sales_figures gives a company: sales, ranking, sleeping customers, quotes
 * and orders. Most rows are written straight into the tables through seller, which sets dates and
 * amounts freely, while the test about tills posts its invoices through post_invoice. Each test
 * starts a new company, so its figures come from its own rows alone.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { SalesSums } from '../../../src/crm/dashboard/jsonColumns'
import { newOwner, newStaff, serverOf, type User } from '../../callers'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

/** The company's day. */
const today = new Date(Date.now() + 3 * 3_600_000).toISOString().slice(0, 10)
/**
 * The clock is set three hours ahead before the date is cut off, so at 22:00 UTC on 31 December
 * this is already the next year.
 */
const year = Number(today.slice(0, 4))
/**
 * A bare date is read as midnight UTC, where each day has the same length, so adding whole days
 * can't slip to a neighbouring date.
 */
const day = (days: number) => new Date(Date.parse(today) + days * 86_400_000).toISOString().slice(0, 10)

const figures = async (user: User) => (await user.query<{ sums: SalesSums }>('select sales_figures() as sums'))[0].sums

/**
 * The invoice's number serves as its id too, which is what credit refers to. Without riyals
 * total_functional stays null, and the figures then go by total. Credit notes are dated today.
 */
const seller = (owner: User) => {
  const { query } = serverOf(db, owner)
  return {
    query,
    invoice: (number: string, date: string, customer: string, total: number, riyals: number | null = null) =>
      query(
        `insert into invoices (tenant_id, id, number, date, customer_name, total, total_functional, vat_total_functional,
           payment_method, items)
         values ($1, $2, $2, $3, $4, $5, $6, 0, 'cash', '[]')`,
        [owner.id, number, date, customer, total, riyals],
      ),
    credit: (invoice: string, total: number, riyals: number | null = null) =>
      query(
        `insert into invoice_notes (tenant_id, invoice_id, type, date, total, total_functional, reason, items)
         values ($1, $2, 'credit', $3, $4, $5, 'Returned', '[]')`,
        [owner.id, invoice, today, total, riyals],
      ),
  }
}

test('sales count in riyals less what came back, canceled ones nowhere, and as much as at home', async () => {
  const owner = await newOwner(db)
  const { invoice, credit } = seller(owner)
  // Amal's sales are 375 less 75 riyals, so 300. With the 50.25 of the plain invoice the year
  // comes to 350.25.
  await invoice('dollars', today, 'Amal', 100, 375)
  await credit('dollars', 20, 75)
  await invoice('plain', today, '', 50.25)
  await invoice('canceled', today, 'Noor', 1000)
  // A credit for the whole amount cancels the invoice, so Noor is missing from this year's
  // figures.
  await credit('canceled', 1000)
  await invoice('last year', `${year - 1}-12-31`, 'Noor', 70)

  const sums = await figures(owner)
  // The invoice of last year is in the overall count of 3 but not in the year's 2. The sale
  // without a name counts as a customer and is ranked under a dash.
  expect(sums).toMatchObject({
    ...{ today, invoices: 3, monthInvoices: 2 },
    year: {
      ...{ sales: 350.25, invoices: 2, customers: 2, payMix: [{ name: 'cash', value: 2 }] },
      ranked: [
        { name: 'Amal', value: 300, registered: false },
        { name: '—', value: 50.25 },
      ],
    },
  })
  expect(sums.months).toContainEqual({ key: `${year - 1}-12`, value: 70 })
  expect(sums.weekdays.reduce((sum, count) => sum + count, 0)).toBe(3)
  // Newest first: of the two invoices of today, the one entered later leads. The totals are in
  // riyals and less what came back.
  expect(sums.latest.map(({ number, total }) => [number, total])).toEqual([
    ['plain', 50.25],
    ['dollars', 300],
    ['last year', 70],
  ])
  const [{ home }] = await owner.query<{ home: { monthSales: number } }>('select home_figures() as home')
  // Both functions work out the sales of this month, and they must agree.
  expect(sums.months.find(({ key }) => key === today.slice(0, 7))?.value).toBe(home.monthSales)
})

test('whoever comes to a till is no one customer, also where the register has one of that name, or had', async () => {
  const owner = await newOwner(db)
  // The register spells the name with another last letter than the invoice below, but the two
  // count as one name.
  for (const name of ['عميل نقدى', 'Noor']) await owner.query('insert into customers (name) values ($1)', [name])
  for (const customer_name of ['عميل نقدي', 'Noor', 'Amal']) {
    // The price is the length of the name, so the till leads with 9. Amal and Noor both have 4 and
    // are expected in the order of their names.
    const items = [{ id: 'l', description: 'Tea', qty: 1, unit_price: customer_name.length, tax_rate: 0 }]
    const id = `${customer_name} ${owner.id}`
    await owner.query('select post_invoice($1)', [{ id, date: today, customer_name, items, payment_method: 'cash' }])
  }
  const ranked = async () => (await figures(owner)).year.ranked.map(({ name, registered }) => [name, registered])
  const others = [
    ['Amal', false],
    ['Noor', true],
  ]
  expect(await ranked()).toEqual([['عميل نقدى', false], ...others])
  // The posted invoice follows its customer to the new name, but he must not turn into a
  // registered customer by that.
  await owner.query("update customers set name = 'Tills' where name <> 'Noor'")
  expect(await ranked()).toEqual([['Tills', false], ...others])
})

// Of these just Asleep counts. 90 days are not yet too long, a later invoice wakes a customer, a
// sale without a name has nobody to sleep, and the credit cancels the one invoice of Never bought.
test('customers sleep after 90 days without an invoice that counts', async () => {
  const owner = await newOwner(db)
  const { invoice, credit } = seller(owner)
  await invoice('1', day(-91), 'Asleep', 1)
  await invoice('2', day(-90), 'Awake', 1)
  await invoice('3', day(-500), 'Came back', 1)
  await invoice('4', day(0), 'Came back', 1)
  await invoice('5', day(-91), '', 1)
  await invoice('6', day(-91), 'Never bought', 1)
  await credit('6', 1)
  expect((await figures(owner)).dormant).toBe(1)
})

test('quotations and orders wait by their status and day', async () => {
  const owner = await newOwner(db)
  const { query } = seller(owner)
  const quote = (number: string, status: string, until: string | null) =>
    query(
      `insert into sales_quotes (tenant_id, number, kind, status, valid_until, lines) values ($1, $2, 'quote', $3, $4, '[]')`,
      [owner.id, number, status, until],
    )
  await quote('Q-1', 'sent', day(-1))
  await quote('Q-2', 'draft', day(0))
  await quote('Q-3', 'accepted', day(-1))
  await query(`insert into customers (tenant_id, name) values ($1, 'Amal')`, [owner.id])
  // Of the two quotes whose last day has passed, the one still waiting as sent counts as expired,
  // and the accepted one doesn't.
  expect(await figures(owner)).toMatchObject({
    ...{ quotes: { sent: 1, draft: 1, accepted: 1 }, expiredQuotes: 1, openOrders: 0, customers: 1 },
  })
  const stranger = await newOwner(db)
  // A company without quotes gets an empty object, not a zero for each status.
  expect(await figures(stranger)).toMatchObject({ quotes: {}, expiredQuotes: 0, customers: 0, latest: [], months: [] })
  const clerk = await newStaff(db, owner, { permissions: { views: ['inventory'] } })
  await expect(figures(clerk)).rejects.toThrow('not_allowed')
})
