/*
 * Fills tables for a company directly through the database and checks what `cash_position` makes
 * of them for one fixed day. Reading goes through `positionOf`, which asks as a given user, so the
 * same call shows the figures, the separation between companies and what staff may see. The rows
 * sit on both sides of the limits that matter: a day, a year, the range of months and the minimum
 * stock.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import type { CashPosition } from '../../../src/accounting/cashPosition/financeHomeFigures'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
beforeAll(async () => {
  db = await testDatabase()
})
afterAll(() => db.close())

/**
 * The expected figures hang on this day: sales of today, expenses since 1 January 2026 and months
 * back to April 2024. Another day needs other rows.
 */
const TODAY = '2026-03-31'

async function positionOf(user: User): Promise<CashPosition> {
  const [{ position }] = await user.query<{ position: CashPosition }>('select cash_position($1) as position', [TODAY])
  return position
}

test('the overview sums the own company in riyals, whatever the documents were written in', async () => {
  const [owner, other] = [await newOwner(db), await newOwner(db)]
  const store = async (table: string, ...rows: object[]) => {
    for (const row of rows) {
      // Only the columns a row names are inserted, so the rest take the table's defaults.
      // Selecting the whole record would write nulls instead. The item `Low` gets its minimum of 3
      // this way.
      const columns = ['tenant_id', ...Object.keys(row)].join(', ')
      await db.query(
        `insert into ${table} (${columns}) select ${columns} from jsonb_populate_record(null::${table}, $1)`,
        [JSON.stringify({ tenant_id: owner.id, ...row })],
      )
    }
  }
  const dollars = { currency_code: 'USD', functional_currency_code: 'SAR', exchange_rate: 3.75 }
  const invoice = { customer_name: 'Noor', items: [], payment_method: 'cash', date: TODAY }
  // The first invoice counts as 100 × 3.75 = 375 riyals. The last two lie on either side of the
  // oldest month shown: 1 April 2024 is still in, 31 March 2024 is out.
  await store(
    'invoices',
    { ...invoice, id: 'cp-1', total: 100, ...dollars, total_functional: 375, vat_total_functional: 0 },
    { ...invoice, id: 'cp-2', total: 50, date: '2026-02-28' },
    { ...invoice, id: 'cp-3', total: 70, date: '2026-03-30' },
    { ...invoice, id: 'cp-4', total: 9, date: '2024-04-01' },
    { ...invoice, id: 'cp-5', total: 8, date: '2024-03-31' },
  )
  const note = { type: 'credit', date: TODAY, reason: 'Returned', items: [] }
  // The credit note takes back all 70 of `cp-3`, which becomes canceled and adds nothing to March.
  // The debit note is dated in March but raises February, the month of its invoice: 50 + 6 = 56.
  await store('invoice_notes', { ...note, invoice_id: 'cp-3', total: 70 })
  await store('invoice_notes', { ...note, type: 'debit', invoice_id: 'cp-2', total: 6 })
  // The taxi of 31 December appears among the months but not in the categories, which begin with
  // the year. Tea has no category and is listed under a dash.
  await store(
    'expenses',
    { description: 'Rent', amount: 20.1, date: TODAY, category: 'Rent' },
    { description: 'Taxi', amount: 5, date: '2025-12-31', category: 'Taxi' },
    { description: 'Tea', amount: 3, date: '2026-01-01' },
  )
  // The movement with method `credit` touches neither cash nor bank, and today's flow stays at
  // 100.25 despite its -7.
  await store(
    'cashbox',
    { description: 'In', amount: 100.25, method: 'cash', date: TODAY },
    { description: 'Out', amount: -30, method: 'bank', date: '2026-01-01' },
    { description: 'Freight', amount: -7, method: 'credit', date: TODAY },
  )
  // Stock equal to the minimum is already low, 4 against 3 is not, and a minimum of 0 keeps an
  // item with 1 left off the list.
  await store(
    'inventory',
    { name: 'Low', qty: 3 },
    { name: 'Full', qty: 4 },
    { name: 'None kept', qty: 1, min_stock: 0 },
  )

  const position = await positionOf(owner)
  expect(position).toMatchObject({
    ...{ today: TODAY, todaySales: 375, cash: 100.25, bank: -30, todayFlow: 100.25, traded: true, lowStock: 1 },
    categories: [
      { name: 'Rent', value: 20.1 },
      { name: '—', value: 3 },
    ],
    lowItems: [{ name: 'Low', qty: 3, min: 3 }],
  })
  // Sorted, because the order of the months isn't part of what is checked.
  const monthly = position.months.map(({ kind, key, value }) => `${kind} ${key} ${value}`).sort()
  expect(monthly).toEqual([
    ...['exps 2025-12 5', 'exps 2026-01 3', 'exps 2026-03 20.1'],
    ...['sales 2024-04 9', 'sales 2026-02 56', 'sales 2026-03 375'],
  ])
  expect(position.recent.slice(0, 2)).toMatchObject([
    { id: 'cp-1', riyals: 375, status: 'active' },
    { id: 'cp-3', status: 'canceled' },
  ])

  expect(await positionOf(other)).toMatchObject({ cash: 0, months: [], traded: false, lowStock: 0, recent: [] })
  // Editing the inventory doesn't open the overview, although the overview shows stock.
  const colleague = await newStaff(db, owner, { permissions: { inventory: 'edit' } })
  await expect(positionOf(colleague)).rejects.toThrow('not_allowed')
})

test('only administrators get the requests that wait for the last word', async () => {
  const owner = await newOwner(db)
  const colleague = await newStaff(db, owner, { permissions: { views: ['dashboard'] } })
  // Just the advance qualifies: the first leave still waits for its department, and the second
  // belongs to another company.
  await db.query(
    `insert into hr_requests (tenant_id, type, status) values
     ($1, 'advance', 'dept_approved'), ($1, 'leave', 'pending_dept'), ($2, 'leave', 'dept_approved')`,
    [owner.id, (await newOwner(db)).id],
  )
  expect((await positionOf(owner)).requests).toMatchObject([{ type: 'advance' }])
  // A colleague with the dashboard gets the overview with an empty list, not an error.
  expect((await positionOf(colleague)).requests).toEqual([])
})
