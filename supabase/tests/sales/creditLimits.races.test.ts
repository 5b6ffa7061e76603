/*
 * Sends competing requests at the same moment and counts how many get through, so that two of them
 * cannot both spend the same remaining amount. It runs on realPostgres because the outcome depends
 * on transactions that overlap. Both tests give the colleagues of one company equal requests of
 * 100, wait for all to settle, and check the number of refusals and their reason. Which colleague
 * wins is left open.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner, newStaff } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

const items = [{ id: '1', qty: 1, unit_price: 100, tax_rate: 0, vat_category: 'Z' }]

test('sellers at once take no more than what is left of a limit', async () => {
  const owner = await newOwner(db)
  await owner.query("insert into customers (name, credit_limit) values ('Noor', 500)")
  // Twelve sellers each try to sell for 100 against a limit of 500, so five sales fit and seven
  // must be refused.
  const sellers = await Promise.all(
    Array.from({ length: 12 }, () => newStaff(db, owner, { permissions: { views: ['invoices'] } })),
  )
  // allSettled waits for the refused sales as well, where Promise.all would reject at the first
  // one and leave nothing to count.
  const sales = await Promise.allSettled(
    sellers.map((seller, at) =>
      seller.query('select post_invoice($1)', [
        { id: `${at}`, date: '2026-05-02', customer_name: 'Noor', payment_method: 'credit', items },
      ]),
    ),
  )
  const refusals = sales.flatMap(sale => (sale.status === 'rejected' ? [`${sale.reason}`] : []))
  expect(refusals).toHaveLength(7)
  for (const refusal of refusals) expect(refusal).toContain('over_credit_limit')
})

test('clerks at once take back no more than a customer still owes', async () => {
  const owner = await newOwner(db)
  const clerks = await Promise.all(
    Array.from({ length: 8 }, () => newStaff(db, owner, { permissions: { views: ['invoices'] } })),
  )
  // The invoices are posted one after another, so only the notes compete. Eight of 100 make 800,
  // and the payment of 500 leaves 300 owed. Three notes of 100 fit into that, and the other five
  // are refused.
  for (const clerk of clerks) {
    await owner.query('select post_invoice($1)', [
      { id: `of ${clerk.id}`, date: '2026-05-02', customer_name: 'Noor', payment_method: 'credit', items },
    ])
  }
  await owner.query("select record_customer_payment($1, 'Noor', 500, 'cash', '2026-05-03')", [`paid ${owner.id}`])
  const notes = await Promise.allSettled(
    clerks.map(clerk =>
      clerk.query('select post_invoice_note($1)', [
        {
          ...{ id: `back ${clerk.id}`, invoice_id: `of ${clerk.id}`, type: 'credit', date: '2026-05-03' },
          ...{ reason: 'Torn bags', items },
        },
      ]),
    ),
  )
  const refusals = notes.flatMap(note => (note.status === 'rejected' ? [`${note.reason}`] : []))
  expect(refusals).toHaveLength(5)
  for (const refusal of refusals) expect(refusal).toContain('refund_not_allowed')
})
