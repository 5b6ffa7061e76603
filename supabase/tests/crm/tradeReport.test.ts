import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { TradeDocumentPage, TradeSums } from '../../../src/crm/report/jsonColumns'
import type { Procedures } from '../../../src/foundation/backend/schema'
import { newOwner, newStaff, serverOf, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
  owner = await newOwner(db)
  const server = serverOf(db, owner)
  const invoice = (id: string, date: string, customer: string, total: number, vat: number, riyals?: number[]) =>
    server.query(
      `insert into invoices (tenant_id, id, number, date, customer_name, total, vat_total, total_functional,
         vat_total_functional, currency_code, items)
       values ($1, $2, $2, $3, $4, $5, $6, $7, $8, $9, '[]')`,
      [owner.id, id, date, customer, total, vat, riyals?.[0], riyals?.[1], riyals ? 'USD' : null],
    )
  const note = (invoice: string, type: string, date: string, customer: string, total: number, riyals?: number) =>
    server.query(
      `insert into invoice_notes (tenant_id, invoice_id, type, date, customer_name, total, total_functional, reason, items)
       values ($1, $2, $3, $4, $5, $6, $7, 'Returned', '[]')`,
      [owner.id, invoice, type, date, customer, total, riyals],
    )
  await invoice('first', '2021-05-20', 'Amal', 11.5, 1.5)
  await invoice('too early', '2026-01-28', 'Amal', 1000, 0)
  await invoice('before', '2026-01-29', 'Amal', 230, 30)
  await invoice('yesterday', '2026-02-28', 'Noor', 170, 0)
  await invoice('opens', '2026-03-01', 'Amal', 115, 15)
  await invoice('dollars', '2026-03-31', 'Noor', 100, 0, [375, 0])
  await invoice('canceled', '2026-03-31', '', 46, 6)
  await invoice('after', '2026-04-01', 'Noor', 5000, 0)
  await note('canceled', 'credit', '2026-03-31', '', 46)
  await note('dollars', 'credit', '2026-03-31', 'Noor', 10, 37.5)
  await note('opens', 'debit', '2026-03-02', 'Amal', 20)
  await note('dollars', 'credit', '2026-04-01', 'Noor', 10, 37.5)
  const bill = (number: string, status: string | null) =>
    server.query(
      `insert into purchases (tenant_id, number, date, supplier_name, total, vat_total, subtotal, payment_method, items, status)
       values ($1, $2, '2026-03-05', 'Mill', 23, 3, 20, 'cash', '[]', $3)`,
      [owner.id, number, status],
    )
  await bill('PUR-1', null)
  await bill('PUR-2', 'canceled')
})
afterAll(() => db.close())

type Asked = [kind: string, from?: string | null, to?: string | null, party?: string]
const report = async ([kind, from = null, to = null, party]: Asked, user = owner) =>
  (await user.query<{ sums: TradeSums }>('select trade_report($1, $2, $3, $4) as sums', [kind, from, to, party]))[0]
    .sums

test('a month holds its invoices as stored, and whatever is compared counts with what its notes left of it', async () => {
  expect(await report(['sales', '2026-03-01', '2026-03-31'])).toEqual({
    ...{ from: '2026-03-01', to: '2026-03-31', ranged: true, cut: false },
    months: [{ key: '2026-03', count: 3, net: 515, vat: 21, total: 536, adj: -63.5, worth: 435 }],
    parties: [
      { name: 'Noor', count: 1, total: 300 },
      { name: 'Amal', count: 1, total: 135 },
    ],
    topDay: { day: '2026-03-31', total: 300 },
    prev: { from: '2026-01-29', to: '2026-02-28', total: 400 },
  })
})

test.each<[string, Asked, object]>([
  [
    'one customer, with their notes',
    ['sales', '2026-03-01', '2026-03-31', 'Amal'],
    { months: [{ key: '2026-03', count: 1, net: 100, vat: 15, total: 115, adj: 20 }], prev: { total: 230 } },
  ],
  [
    'an open start is the first document, and no more than three years are shown',
    ['sales', null, '2026-03-31'],
    { from: '2021-05-20', to: '2024-04-30', cut: true, prev: { to: '2021-05-19', total: 0 } },
  ],
  [
    'five years, compared with as many days as are shown',
    ['sales', '2024-04-01', '2029-03-31'],
    { to: '2027-03-31', cut: true, prev: { from: '2021-04-02', to: '2024-03-31', total: 11.5 } },
  ],
  ['nothing before the first document', ['sales', null, '2020-01-31'], { from: '2020-01-31', to: '2020-01-31' }],
  [
    'purchases without canceled ones',
    ['purchases', '2026-03-01', '2026-03-31'],
    { parties: [{ name: 'Mill', count: 1, total: 23 }], months: [{ count: 1, net: 20, vat: 3, adj: 0 }] },
  ],
])('%s', async (_, asked, expected) => {
  expect(await report(asked)).toMatchObject(expected)
})

test('without a range, or with one that ends before it starts, the last twelve months are shown', async () => {
  const today = new Date(Date.now() + 3 * 3_600_000).toISOString().slice(0, 7)
  for (const asked of [['sales'], ['sales', '2026-03-02', '2026-03-01']] as Asked[]) {
    const { months, ranged, prev } = await report(asked)
    expect([months.length, months[11].key, ranged, prev]).toEqual([12, today, false, null])
  }
})

test('the documents behind a figure come in pages, each in its own money, and with what it adds to the figure', async () => {
  const page = async (offset: number) =>
    (
      await owner.query<{ page: TradeDocumentPage }>(
        `select trade_documents('sales', '2026-03-01', '2026-03-31', null, 2, $1) as page`,
        [offset],
      )
    )[0].page
  const [first, second] = [await page(0), await page(2)]
  const rows = [...first.rows, ...second.rows]
  expect([first.count, second.count]).toEqual([3, 3])
  expect(rows.map(({ number, total, currency, worth }) => [number, total, currency, worth])).toEqual([
    ['canceled', 46, 'SAR', 0],
    ['dollars', 100, 'USD', 300],
    ['opens', 115, 'SAR', 135],
  ])
})

test('whoever may not see the documents sees no sums of them, and nobody those of others', async () => {
  const buyer = await newStaff(db, owner, { permissions: { views: ['purchases'] } })
  for (const call of [
    `trade_report('sales')`,
    `trade_parties('sales')`,
    `trade_documents('sales', '2026-03-01', '2026-03-31')`,
  ]) {
    await expect(buyer.query(`select ${call}`)).rejects.toThrow('not_allowed')
  }
  const stranger = await newOwner(db)
  expect((await report(['sales', '2021-01-01', '2026-12-31'], stranger)).parties).toEqual([])
  expect(await stranger.query(`select trade_parties('sales') as names`)).toEqual([{ names: [] }])
  expect(await owner.query(`select trade_parties('sales') as names`)).toEqual([{ names: ['Amal', 'Noor', '—'] }])
})

test('two customers of one name are two in reports, and who left the register keeps the name', async () => {
  const company = await newOwner(db)
  const today = new Date(Date.now() + 3 * 3_600_000).toISOString().slice(0, 10)
  const customers = ['C-1', 'C-2', 'gone'].map(code => ({ code, id: `${code} ${company.id}` }))
  for (const [at, { code, id }] of customers.entries()) {
    const name = code === 'gone' ? 'Huda' : 'Noor'
    await company.query('insert into customers (id, name, code) values ($1, $2, $3)', [id, name, code])
    const sale = { id: `sold to ${id}`, date: today, customer_id: id, customer_name: name, payment_method: 'cash' }
    const items = [{ id: 'l', description: 'Goods', qty: 1, unit_price: 10 ** at, tax_rate: 0 }]
    await company.query('select post_invoice($1)', [{ ...sale, items }])
  }
  await company.query('delete from customers where id = $1', [customers[2].id])

  const sold = [
    { name: 'Huda', total: 100 },
    { name: 'Noor (C-2)', total: 10 },
    { name: 'Noor (C-1)', total: 1 },
  ]
  expect((await report(['sales'], company)).parties).toEqual(sold.map(party => ({ ...party, count: 1 })))
  expect((await report(['sales', null, null, 'Noor (C-2)'], company)).parties).toMatchObject([sold[1]])
  const [{ figures }] = await company.query<{ figures: Procedures['sales_figures']['Returns'] }>(
    'select sales_figures() as figures',
  )
  expect(figures.year.ranked).toEqual(sold.map(({ name, total }) => ({ name, value: total, registered: true })))
})
