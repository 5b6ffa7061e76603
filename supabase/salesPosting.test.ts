/*
 * Posts invoices and their credit and debit notes through database procedures, then compares the
 * answer, the stock and the cash book with exact figures. A document goes to the procedure for
 * notes if it has an invoice_id, otherwise to the one for invoices. One database serves all tests,
 * but each test gets a new owner with two items of 10, which is why numbers start again at
 * INV-000001. The id counter runs on across tests, so an id repeats only where a test sends the
 * same document again.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../backend/database'
import { testDatabase } from '../backend/testing'
import { newOwner, type User } from './callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
  await owner.query(`insert into inventory (code, name, qty) values ('A', 'Apple', 10), ('', 'No code', 10)`)
})
afterAll(() => db.close())

let count = 0
const line = (id: string, qty: unknown, item_code = 'A') => ({ id, item_code, qty })
const invoice = (changes: object = {}) => ({
  id: `invoice-${++count}`,
  number: null,
  date: '2026-05-01',
  customer_name: 'C',
  items: [line('l1', 2), line('l2', '3')],
  discount_value: 0,
  total: 115,
  payment_method: 'cash',
  payment_ref: 'R-1',
  status: 'active',
  ...changes,
})
type Posted = { document: { id: string; number: string }; movements: object[]; items: { qty: number }[] }
const post = async (document: object): Promise<Posted> => {
  const procedure = 'invoice_id' in document ? 'post_invoice_note' : 'post_invoice'
  const [{ posted }] = await owner.query<{ posted: Posted }>(`select ${procedure}($1) as posted`, [document])
  return posted
}
const books = async () => {
  // Descending order puts item A before the item with the empty code, so [5, 10] means 5 apples
  // and 10 of the other.
  const [{ stock }] = await owner.query('select array_agg(qty::float order by code desc) as stock from inventory')
  const cash = await owner.query(
    'select description, amount::float, method, ref, date::text from cashbox order by created_at, description',
  )
  return { stock, cash }
}

test.each([
  ['in cash', {}, [{ amount: 115, method: 'cash', ref: 'R-1' }]],
  ['by card', { payment_method: 'card', payment_ref: null }, [{ amount: 115, method: 'bank', ref: '' }]],
  ['in dollars', { currency_code: 'USD', total_functional: 431.25 }, [{ amount: 431.25, method: 'cash', ref: 'R-1' }]],
  ['on credit', { payment_method: 'credit' }, []],
])('an invoice %s takes its goods and books its money', async (_, changes, cash) => {
  const posted = await post(invoice(changes))
  // The lines of 2 and '3' name the same item and come out as one entry of 5. toMatchObject also
  // compares array lengths, so the empty list of a sale on credit demands that no money moves.
  expect(posted).toMatchObject({ document: { number: 'INV-000001' }, movements: cash, items: [{ qty: 5 }] })
  const description = 'فاتورة مبيعات INV-000001'
  expect(await books()).toEqual({
    stock: [5, 10],
    cash: cash.map(row => ({ ...row, description, date: '2026-05-01' })),
  })
})

test('typed quantities count as the page reads them, and free lines move nothing', async () => {
  // Only the first line takes goods: ' 1.5 ' is read as 1.5, which leaves 8.5. A lone point and an
  // empty text count as 0, the line without a code does not touch the item whose code is empty,
  // and 'a' is not 'A'.
  await post(
    invoice({ items: [line('a', ' 1.5 '), line('b', '.'), line('c', ''), line('d', 4, ''), line('e', 1, 'a')] }),
  )
  expect(await books()).toMatchObject({ stock: [8.5, 10] })
})

test('an invoice that cannot be booked leaves nothing behind, not even its number', async () => {
  // "not valid" spares the rows already there but still checks new ones. An amount of 1000 is not
  // below 1000, so the cash book refuses it, and the stock and the number have to be rolled back
  // with it.
  await db.query('alter table cashbox add constraint till_is_full check (amount < 1000) not valid')
  await expect(post(invoice({ total: 1000 }))).rejects.toThrow('till_is_full')
  await db.query('alter table cashbox drop constraint till_is_full')
  expect(await books()).toEqual({ stock: [10, 10], cash: [] })
  expect((await post(invoice())).document.number).toBe('INV-000001')
})

test('asking twice posts once; an invoice that was changed meanwhile is refused by its number', async () => {
  const sent = invoice()
  const first = await post(sent)
  expect(await post({ ...sent, number: 'INV-999999' })).toEqual(first)
  await expect(post({ ...sent, total: 120 })).rejects.toThrow(/already_saved: .*INV-000001/)
  expect(await books()).toMatchObject({ stock: [5, 10], cash: [{ amount: 115 }] })
})

test('a number that a page made twice is given once', async () => {
  expect((await post(invoice({ number: 'INV-123456' }))).document.number).toBe('INV-123456')
  // The taken number is replaced by the next of the owner's own series, which INV-123456 did not
  // move on.
  expect((await post(invoice({ number: 'INV-123456' }))).document.number).toBe('INV-000001')
})

const note = (invoice_id: string, changes: object = {}) => ({
  id: `note-${++count}`,
  invoice_id,
  original_invoice_number: 'INV-000001',
  number: null,
  type: 'credit',
  date: '2026-05-02',
  reason: 'Returned',
  items: [line('l2', 1)],
  total: 23,
  payment_method: 'cash',
  ...changes,
})

test('notes give money and goods back, or charge more', async () => {
  const { document } = await post(invoice())
  await post(note(document.id))
  await post(note(document.id, { type: 'debit', total: 10 }))
  await post(note(document.id, { payment_method: 'credit', items: [line('l1', 1), line('l2', 1)] }))
  const both = { method: 'cash', date: '2026-05-02' }
  // The first credit lifts the stock from 5 to 6 and the last one, with two lines, to 8; the debit
  // note moves no goods. The note on credit leaves no cash row, so the invoice's row is followed
  // by two.
  expect(await books()).toEqual({
    stock: [8, 10],
    cash: [
      expect.anything(),
      { ...both, description: 'إشعار دائن CN-000001 — مرتبط بالفاتورة INV-000001', amount: -23, ref: 'CN-000001' },
      { ...both, description: 'إشعار مدين DN-000001 — مرتبط بالفاتورة INV-000001', amount: 10, ref: 'DN-000001' },
    ],
  })
})

test('credits never exceed the invoice, neither in all nor of one line', async () => {
  const { document } = await post(invoice())
  await post(note(document.id, { items: [line('l2', 2)], total: 100 }))
  // By now 115 - 100 = 15 in money, 1 of l2 and 2 of l1 are left, so each case breaks one limit,
  // the last with a line that the invoice never had. A refusal must not use anything up: the final
  // credit takes exactly this rest and brings the stock back to 10.
  for (const refused of [
    { total: 15.01 },
    { total: 1, items: [line('l2', 2)] },
    { total: 1, items: [line('l1', 3)] },
    { total: 1, items: [line('never sold', 1)] },
  ]) {
    await expect(post(note(document.id, refused)), JSON.stringify(refused)).rejects.toThrow('credit_exceeds_invoice')
  }
  await post(note(document.id, { type: 'debit', total: 500 }))
  await post(note(document.id, { items: [line('l1', 2), line('l2', 1)], total: 15 }))
  expect(await books()).toMatchObject({ stock: [10, 10] })
})

test('several credits of a foreign invoice give back what it came to in riyals', async () => {
  const { document } = await post(
    invoice({ items: [line('l1', 3)], total: 3, total_functional: 10, vat_total_functional: 1 }),
  )
  const third = () =>
    note(document.id, { items: [line('l1', 1)], total: 1, total_functional: 3.33, vat_total_functional: 0.33 })
  await post(third())
  await post(third())
  // The first two notes gave back 6.66 of 10 and 0.66 of 1, so the one for the last unit is raised
  // from 3.33 to 3.34 and from 0.33 to 0.34. Sending it again must be recognised as the same note,
  // although it still says 3.33.
  const last = third()
  const posted = await post(last)
  expect(posted).toMatchObject({ document: { total_functional: 3.34, vat_total_functional: 0.34 } })
  // Its answer was lost.
  expect(await post(last)).toEqual(posted)
  expect((await books()).cash.map(({ amount }) => amount)).toEqual([10, -3.33, -3.33, -3.34])
})
