/*
 * Has several calls bill, return, cancel or receive the same goods at the same moment, and checks
 * that the books take each event once. Every test prepares its documents one after another and
 * then starts the rival calls together with Promise.allSettled, which waits for all of them and
 * keeps the refusals. The counts of successes and the stock or cash left afterwards must fit
 * together. Who wins is left open, so the checks hold for any order.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

const eight = [1, 2, 3, 4, 5, 6, 7, 8]

test('colleagues who bill one order at the same moment bill it once', async () => {
  const owner = await newOwner(db)
  const order = {
    ...{ id: owner.id, supplier_name: 'Al Amal', date: '2026-05-01', payment_method: 'cash' },
    items: [{ id: 'l', item_code: 'A', description: 'Apple', qty: 10, unit_price: 5, tax_rate: 15 }],
  }
  const [{ number }] = await owner.query<{ number: string }>('select * from save_purchase_order($1)', [order])
  // Each call names the state that the order is leaving, so the three have to run in this order.
  // After the last one the goods are in.
  for (const from of ['draft', 'awaiting_approval', 'dispatched'])
    await owner.query('select advance_purchase_order($1, $2)', [owner.id, from])

  // Each bill has an id of its own, so they are rivals and not repeats of one bill. All want the
  // full 10 of the order, and there is room for one.
  const bills = await Promise.allSettled(
    eight.map(n => owner.query('select post_purchase($1)', [{ ...order, id: `${owner.id}${n}`, po_number: number }])),
  )
  const refused = bills.filter(bill => bill.status === 'rejected')
  expect(refused.map(({ reason }) => String(reason))).toEqual(
    Array(7).fill(expect.stringContaining('more_than_ordered')),
  )
  // 10 at 5 with 15% tax is 57.5, taken once.
  expect(await owner.query('select amount::float from cashbox')).toEqual([{ amount: -57.5 }])
})

test('colleagues who send the same goods back at the same moment send them once', async () => {
  const owner = await newOwner(db)
  const items = [{ id: 'l', item_code: 'A', description: 'Apple', qty: 10, unit_price: 5, tax_rate: 15 }]
  const bill = { id: owner.id, supplier_name: 'Al Amal', date: '2026-05-01', payment_method: 'credit', items }
  // With 100 in stock there would be enough for all eight returns of 10. The refusals must
  // therefore come from what this bill brought, not from the stock.
  await owner.query('select post_purchase($1)', [bill])
  // There are more of them than came with this bill.
  await owner.query('select post_purchase($1)', [{ ...bill, id: `${owner.id}more`, items: [{ ...items[0], qty: 90 }] }])
  const drafts = eight.map(n => ({
    ...{ id: `${owner.id}${n}`, supplier_name: 'Al Amal', purchase_ref: 'PUR-000001', date: '2026-05-02' },
    ...{ reason: 'Broken', lines: [{ line_id: 'l', qty: 10 }] },
  }))
  // All eight drafts are saved without a conflict; the goods are contested when the returns are
  // completed.
  for (const draft of drafts) await owner.query('select save_purchase_return($1)', [draft])
  const sent = await Promise.allSettled(
    drafts.map(({ id }) => owner.query('select complete_purchase_return($1)', [id])),
  )
  expect(sent.filter(({ status }) => status === 'fulfilled')).toHaveLength(1)
  expect(await owner.query('select qty::int from inventory')).toEqual([{ qty: 90 }])
})

test('a bill is cancelled once, or some of it is sent back, whoever is first, also while its order comes in', async () => {
  const owner = await newOwner(db)
  const items = [{ id: 'l', item_code: '', description: 'Apple', qty: 10, unit_price: 5, tax_rate: 15 }]
  const order = { id: owner.id, supplier_name: 'Al Amal', date: '2026-05-01', payment_method: 'cash', items }
  const [{ number: po_number }] = await owner.query('select * from save_purchase_order($1)', [order])
  for (const from of ['draft', 'awaiting_approval'])
    await owner.query('select advance_purchase_order($1, $2)', [owner.id, from])
  // The bill is posted while the goods are still on their way, so that their receipt can run
  // against the cancelling below.
  await owner.query('select post_purchase($1)', [{ ...order, id: `${owner.id}bill`, po_number }])
  const cancelled = await Promise.allSettled([
    ...eight.map(() => owner.query('select cancel_bill($1)', [`${owner.id}bill`])),
    owner.query("select advance_purchase_order($1, 'dispatched')", [owner.id]),
  ])
  // Repeated cancelling is no error, and receiving the order is not blocked by it. The two cash
  // rows below are the payment and a single reversal.
  expect(cancelled.map(({ status }) => status)).toEqual(Array(9).fill('fulfilled'))
  expect(await owner.query('select sum(amount)::float as paid, count(*)::int as rows from cashbox')).toEqual([
    { paid: 0, rows: 2 },
  ])

  const bill = { ...order, id: `${owner.id}loose`, payment_method: 'credit' }
  const [{ posted }] = await owner.query<{ posted: { document: { number: string } } }>(
    'select post_purchase($1) as posted',
    [bill],
  )
  const draft = { id: `${owner.id}back`, purchase_ref: posted.document.number, date: '2026-05-02', reason: 'Broken' }
  await owner.query('select save_purchase_return($1)', [
    { ...draft, supplier_name: 'Al Amal', lines: [{ line_id: 'l', qty: 10 }] },
  ])
  // Both would take the same 10 out of stock, so the second to come must be refused.
  const outcomes = await Promise.allSettled([
    owner.query('select complete_purchase_return($1)', [draft.id]),
    owner.query('select cancel_bill($1)', [bill.id]),
  ])
  expect(outcomes.filter(({ status }) => status === 'fulfilled')).toHaveLength(1)
  // The order brought 10 and the loose bill 10. Whichever call won took out the loose 10, and the
  // goods of the order stay although its bill was cancelled.
  expect(await owner.query('select sum(qty)::int as qty from inventory')).toEqual([{ qty: 10 }])
})
