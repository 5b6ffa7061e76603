/*
 * Posts invoices, credit and debit notes and cancellations through the database functions and
 * checks what they leave in stock, cash, VAT, journal and debts. Documents are built with figures
 * that a page made up, so that a test fails wherever the server believes them. The builders give
 * fresh ids, post picks the function, and books or leftOfSales read the result. One database
 * serves all tests, and a new owner with two stocked items before each keeps their figures apart.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { addDays } from '../../../src/foundation/text/dates'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
  // The item with an empty code is there to be left alone: a line without a code would take from
  // it if codes were simply compared.
  await owner.query(`insert into inventory (code, name, qty) values ('A', 'Apple', 10), ('', 'No code', 10)`)
})
afterAll(() => db.close())

let count = 0
const line = (id: string, qty: unknown, more: object = {}) => ({ id, item_code: 'A', qty, unit_price: 20, ...more })
/** Five apples for 115 riyals, with figures that a page has made up. */
const invoice = (changes: object = {}) => ({
  id: `invoice-${++count}`,
  number: null,
  date: '2026-05-01',
  customer_name: 'C',
  items: [line('l1', 2), line('l2', '3')],
  ...{ discount_value: 0, subtotal: 7, discount_total: 7, vat_total: 7, total: 1, total_functional: 1 },
  payment_method: 'cash',
  payment_ref: 'R-1',
  status: 'canceled',
  type: 'quote',
  prices_include_vat: true,
  ...changes,
})
const dollars = {
  ...{ currency_code: 'USD', functional_currency_code: 'SAR', exchange_rate: 3.75 },
  exchange_rate_date: '2026-05-01',
}

type Posted = {
  document: {
    id: string
    number: string
    total: number
    vat_total: number
    vat_total_functional: number
    items: object[]
  }
  movements: object[]
  items: { qty: number }[]
}
const post = async (document: object, user = owner): Promise<Posted> => {
  // Notes are told from invoices by the presence of invoice_id, so an invoice must not carry that
  // key.
  const procedure = 'invoice_id' in document ? 'post_invoice_note' : 'post_invoice'
  const [{ posted }] = await user.query<{ posted: Posted }>(`select ${procedure}($1) as posted`, [document])
  return posted
}
const books = async () => {
  // Descending by code puts A first and the item without a code second, so [5, 10] means that five
  // apples went.
  const [{ stock }] = await owner.query('select array_agg(qty::float order by code desc) as stock from inventory')
  const cash = await owner.query(
    'select description, amount::float, method, ref, date::text from cashbox order by created_at, description, id',
  )
  return { stock, cash }
}

// In dollars 115 * 3.75 = 431.25 is booked, since the cashbox is kept in riyals. A card part of 15
// leaves 100 in cash, while one of 500 is above the total and is ignored, as is a paid_total of 7.
test.each([
  ['in cash', {}, [{ amount: 115, method: 'cash', ref: 'R-1' }]],
  ['by card', { payment_method: 'card', payment_ref: null }, [{ amount: 115, method: 'bank', ref: '' }]],
  ['in dollars', dollars, [{ amount: 431.25, method: 'cash', ref: 'R-1' }]],
  ['on credit', { payment_method: 'credit' }, []],
  [
    'partly by card',
    { card_amount: 15 },
    [
      { amount: 100, method: 'cash', ref: 'R-1' },
      { amount: 15, method: 'bank', ref: 'R-1' },
    ],
  ],
  ['with more card than it costs', { card_amount: 500 }, [{ amount: 115, method: 'cash', ref: 'R-1' }]],
  ['on credit with a card', { payment_method: 'credit', card_amount: 15 }, []],
  ['for less than anybody read', { paid_total: 7 }, [{ amount: 115, method: 'cash', ref: 'R-1' }]],
])('an invoice %s takes its goods and books its money, whatever the page says of it', async (_, changes, cash) => {
  const posted = await post(invoice(changes))
  expect(posted).toMatchObject({
    document: {
      ...{ number: 'INV-000001', subtotal: 100, vat_total: 15, total: 115, status: 'active', type: null },
      prices_include_vat: false,
    },
    movements: cash,
    items: [{ qty: 5 }],
  })
  const description = 'فاتورة مبيعات INV-000001'
  expect(await books()).toEqual({
    stock: [5, 10],
    cash: cash.map(row => ({ ...row, description, date: '2026-05-01' })),
  })
})

test('typed quantities count as the page reads them, codes in any case, and free lines move nothing', async () => {
  // A lone dot and an empty quantity count as 0, and ' a' finds A. So 1.5 + 1 goes, which leaves
  // 7.5, and the four free pieces move nothing.
  const items = [
    ...[line('a', ' 1.5 '), line('b', '.'), line('c', '')],
    ...[line('d', 4, { item_code: '' }), line('e', 1, { item_code: ' a' })],
  ]
  await post(invoice({ items }))
  expect(await books()).toMatchObject({ stock: [7.5, 10] })
})

// NaN and Infinity are here because Postgres accepts both as numerics and sorts NaN above all
// other numbers, so a test for negative values alone would let them pass. Most cases with a wrong
// line have a good one beside it or change a single field, so that the reason given is that of the
// fault. Two lines with one id are refused because notes name their lines by id.
test.each<[string, object, string]>([
  ['nobody who buys', { customer_name: ' ' }, 'bad_invoice'],
  ['a negative quantity', { items: [line('a', 5), line('b', -1)] }, 'bad_line'],
  ['a negative price', { items: [line('a', 5), line('b', 1, { unit_price: '-20' })] }, 'bad_line'],
  ['a discount that adds', { items: [line('a', 5, { discount_value: -1 })] }, 'bad_line'],
  ['a VAT rate below nothing', { items: [line('a', 5, { tax_rate: -15, vat_category: 'S' })] }, 'bad_line'],
  ['no number for a quantity', { items: [line('a', 5), line('b', 'NaN')] }, 'bad_line'],
  ['an endless price', { items: [line('a', 5, { unit_price: 'Infinity' })] }, 'bad_line'],
  ['nothing sold', { items: [line('a', 0)] }, 'bad_line'],
  ['no lines', { items: [] }, 'bad_line'],
  [
    'more lines than anybody writes',
    { items: Array.from({ length: 10_001 }, (_, at) => line(`${at}`, 1)) },
    'bad_line',
  ],
  ['two lines that no note can tell apart', { items: [line('a', 1), line('a', 1)] }, 'bad_line'],
  ['a discount above its lines', { discount_type: 'amount', discount_value: 100.01 }, 'discount_above_lines'],
  ['a discount above all', { discount_type: 'percent', discount_value: 101 }, 'discount_above_lines'],
  ['a negative discount', { discount_type: 'amount', discount_value: -5 }, 'bad_invoice'],
  ['no number for a discount', { discount_type: 'amount', discount_value: 'NaN' }, 'discount_above_lines'],
  ['a year typed by half', { date: '0026-05-01' }, 'unlikely_date'],
  ['a date more than a year ahead', { date: '2126-05-01' }, 'unlikely_date'],
  ['a day to come', { date: addDays(1) }, 'dated_ahead'],
  ['no way of payment', { payment_method: null }, 'bad_invoice'],
  ['a due date before its date', { payment_method: 'credit', due_date: '2026-04-30' }, 'due_before_date'],
  ['a date without end', { date: 'infinity' }, 'date_finite'],
  ['a rate of nothing', { ...dollars, exchange_rate: 0 }, 'bad_rate'],
  ['no rate', { ...dollars, exchange_rate: null }, 'bad_rate'],
  ['no number for a rate', { ...dollars, exchange_rate: 'NaN' }, 'check'],
  ['dollars that count as riyals', { ...dollars, functional_currency_code: 'USD' }, 'bad_rate'],
  ['no id', { id: null }, 'id_missing'],
  ['the id of a sample', { id: 'demo-1' }, 'not_allowed'],
])('an invoice with %s is refused, and nothing is left of it', async (_, changes, reason) => {
  await expect(post(invoice(changes))).rejects.toThrow(reason)
  // Reads the books after the refusal, so a sale that took its goods before it failed would show
  // here.
  expect(await books()).toEqual({ stock: [10, 10], cash: [] })
})

test('an invoice that cannot be booked leaves nothing behind, not even its number', async () => {
  // Makes the booking fail late: 50 * 20 with VAT is 1150, above the limit. With "not valid" the
  // rows already stored aren't checked, but new ones are.
  await db.query('alter table cashbox add constraint till_is_full check (amount < 1000) not valid')
  await expect(post(invoice({ items: [line('a', 50)] }))).rejects.toThrow('till_is_full')
  // The database is shared, so the limit has to go before other tests book larger sums.
  await db.query('alter table cashbox drop constraint till_is_full')
  expect(await books()).toEqual({ stock: [10, 10], cash: [] })
  // The number of the failed invoice is given out again. A Postgres sequence would have skipped
  // it, as sequences don't roll back.
  expect((await post(invoice())).document.number).toBe('INV-000001')
})

test('asking twice posts once; an invoice that was changed meanwhile is refused by its number', async () => {
  const sent = invoice()
  const first = await post(sent)
  // A changed number or total still counts as the same document, as both are the server's to set.
  // A changed customer doesn't.
  expect(await post({ ...sent, number: 'INV-999999', total: 2 })).toEqual(first)
  await expect(post({ ...sent, customer_name: 'D' })).rejects.toThrow(/already_saved: .*INV-000001/)
  expect(await books()).toMatchObject({ stock: [5, 10], cash: [{ amount: 115 }] })

  // Another company that got hold of the id learns nothing, not even from the very same document.
  await expect(post(sent, await newOwner(db))).rejects.toMatchObject({ code: '42501' })
})

test('numbers are the server’s, whatever a page calls its documents', async () => {
  const { document } = await post(invoice({ number: 'INV-900000' }))
  expect(document.number).toBe('INV-000001')
  expect((await post(note(document.id, { number: 'X' }))).document.number).toBe('CN-000001')
})

/**
 * One apple of line l2 from the default invoice, which comes to 23. Tests further up can use it as
 * well, because their bodies run after the whole module has loaded. Its total, payment method and
 * customer are made up, like those of the invoice.
 */
const note = (invoice_id: string, changes: object = {}) => ({
  id: `note-${++count}`,
  invoice_id,
  number: null,
  type: 'credit',
  date: '2026-05-02',
  reason: 'Returned',
  items: [line('l2', 1)],
  ...{ total: 1, payment_method: 'bank', customer_name: 'Somebody else' },
  ...changes,
})

test('notes give money and goods back, or charge more, as their invoice was paid', async () => {
  const { document } = await post(invoice())
  // Price and rate of a credit come from the invoice line: 20 and 15 percent give 23, whatever the
  // note says.
  const credit = await post(note(document.id, { items: [line('l2', 1, { unit_price: 99, tax_rate: 0 })] }))
  expect(credit).toMatchObject({ document: { customer_name: 'C', total: 23, items: [{ qty: 1, unit_price: 20 }] } })
  await post(note(document.id, { type: 'debit', items: [line('x', 2, { item_code: '', unit_price: 5 })] }))
  const both = { method: 'cash', date: '2026-05-02' }
  expect(await books()).toEqual({
    stock: [6, 10],
    cash: [
      expect.anything(),
      { ...both, description: 'إشعار دائن CN-000001 — مرتبط بالفاتورة INV-000001', amount: -23, ref: 'CN-000001' },
      { ...both, description: 'إشعار مدين DN-000001 — مرتبط بالفاتورة INV-000001', amount: 11.5, ref: 'DN-000001' },
    ],
  })

  const sold = await post(invoice({ payment_method: 'credit' }))
  await post(note(sold.document.id))
  // Neither the sale on credit nor its return adds to the three movements from before.
  expect((await books()).cash).toHaveLength(3)
})

test('what was paid partly by card in dollars goes back by the same shares', async () => {
  // The card part is in riyals: 172.5 of 431.25 is 40 percent. One apple is 23 dollars or 86.25
  // riyals, of which 34.5 goes back to the card and 51.75 in cash.
  const { document } = await post(invoice({ ...dollars, card_amount: 172.5 }))
  await post(note(document.id))
  expect((await books()).cash.map(({ amount, method }) => [method, amount])).toEqual([
    ...[
      ['cash', 258.75],
      ['bank', 172.5],
    ],
    ...[
      ['cash', -51.75],
      ['bank', -34.5],
    ],
  ])
})

test('credits never exceed the invoice, and the last one gives back all that is left', async () => {
  const { document } = await post(invoice({ discount_type: 'amount', discount_value: 0.05 }))
  const credit = (...items: object[]) => post(note(document.id, { items }))
  await credit(line('l2', 2))
  // 2 of the 3 pieces of l2 are back already, so 2 more are too many. A line that was never sold
  // is refused even with a quantity of 0.
  for (const refused of [
    [line('l2', 2)],
    [line('l1', 3)],
    [line('never sold', 1)],
    [line('l1', 1), line('never sold', 0)],
  ]) {
    await expect(credit(...refused), JSON.stringify(refused)).rejects.toThrow('credit_exceeds_invoice')
  }
  // Charges 1150 more, on the same item code. It neither moves stock nor raises what can be
  // credited on the lines of the invoice.
  await post(note(document.id, { type: 'debit', items: [line('x', 50)] }))
  await credit(line('l1', 2), line('l2', '1'))
  const { stock, cash } = await books()
  expect(stock).toEqual([10, 10])
  // VAT is rounded on each line: with the discount split 0.02 and 0.03, it is 6.00 and 9.00, so
  // the total is 114.95. The last credit gets the remainder, 114.95 - 45.98 = 68.97.
  expect(cash.map(({ amount }) => amount)).toEqual([114.95, -45.98, 1150, -68.97])
  await expect(credit(line('l1', 1))).rejects.toThrow('credit_exceeds_invoice')
})

// Net prices with four decimals stand for round prices with VAT: 2.1739 * 1.15 is 2.5. Returned
// piece by piece, each must give the price that was read, also beside a line that cost nothing and
// where a piece is worth 0.05.
test.each([
  ['beside a gift', { a: [2, 2.1739], bag: [1, 0] }, 5, [2.5, 2.5, 0]],
  ['at one price', { a: [1, 4.3478], b: [1, 4.3478], c: [1, 4.3478] }, 15, [5, 5, 5]],
  ['for a few halalas', { a: [3, 0.0435], b: [1, 10] }, 11.65, [0.05, 0.05, 0.05, 11.5]],
])('goods %s come back at the price that customers read', async (_, sold, paid_total, paid) => {
  const items = Object.entries(sold).map(([id, [qty, unit_price]]) => line(id, qty, { unit_price }))
  const { document } = await post(invoice({ items, paid_total }))
  const back: number[] = []
  for (const [id, [qty]] of Object.entries(sold)) {
    // One note for each piece, in the order of the lines, so that the list can be compared with
    // the prices one by one.
    for (let piece = 0; piece < qty; piece++) {
      back.push((await post(note(document.id, { items: [line(id, 1)] }))).document.total)
    }
  }
  expect(back).toEqual(paid)
})

/** What is left of all sales: in each account and way of payment, on VAT, owed by the customer, and sold. */
const leftOfSales = async () => {
  // Accounts and payment methods that come to zero are dropped, and json_object_agg over no rows
  // gives null. So null for journal or money means that each balance is zero, which is stricter
  // than a total of zero. The statement is that of customer C, the default buyer here, and the
  // status that of the first invoice on the page.
  const [left] = await owner.query(`select
    (select json_object_agg(account, balance) from (
      select account, sum(debit - credit) as balance from journal_lines group by 1 having sum(debit - credit) <> 0
    ) as accounts) as journal,
    (select json_object_agg(method, amount) from (
      select method, sum(amount) as amount from cashbox group by 1 having sum(amount) <> 0) as money) as money,
    (select sum(case kind when 'credit' then -vat else vat end)::float
      from app.document_sums(p_without => app.cancelled_sales(null, null))) as vat,
    (select coalesce(sum(outstanding), 0)::float from app.debts()) as owed,
    (select coalesce(sum(amount), 0)::float from app.credit_documents) as aged,
    (select coalesce(sum(total), 0)::float from app.counted_sales) as sold,
    (customer_statement('C') -> 'closing')::text::float as statement,
    (invoices_page() -> 'rows' -> 0 ->> 'status') as status`)
  return left
}

test('a wrong debit note is taken back line by line, and its invoice stays', async () => {
  const { document } = await post(invoice({ payment_method: 'credit' }))
  const charge = await post(
    note(document.id, {
      type: 'debit',
      items: [line('x', 2, { unit_price: 2000 }), line('l2', 1, { unit_price: 1000 })],
    }),
  )
  const credit = (items: object[], of: object = { debit_note_id: charge.document.id }) =>
    post(note(document.id, { ...of, items }))
  // One of two at 2000 with VAT is 2300. The five apples in stock stay as they were: taking back a
  // charge returns no goods.
  expect(await credit([line('x', 1)])).toMatchObject({ document: { total: 2300, vat_total: 300 }, items: [{ qty: 5 }] })
  // One x is left on the debit note, so two are too many, and l1 is a line of the invoice, not of
  // the note.
  for (const refused of [[line('x', 2)], [line('l1', 1)]]) {
    await expect(credit(refused)).rejects.toThrow('credit_exceeds_invoice')
  }
  const other = await post(invoice())
  // An invoice isn't a debit note, and a debit note can't be credited through another invoice than
  // its own.
  for (const of of [
    { debit_note_id: document.id },
    { debit_note_id: charge.document.id, invoice_id: other.document.id },
  ]) {
    await expect(credit([line('x', 1)], of)).rejects.toThrow('not_allowed')
  }
  // The other invoice goes back entirely, so that what remains below belongs to the first one
  // alone: 115 owed, and no money.
  await post(note(other.document.id, { items: other.document.items }))
  await credit([line('x', 1), line('l2', 1)])
  expect(await leftOfSales()).toEqual({
    ...{ journal: { 1100: 115, 2100: -15, 4000: -100 }, money: null },
    ...{ vat: 15, owed: 115, aged: 115, sold: 115, statement: 115, status: 'canceled' },
  })
  // The line of the invoice that has the same id didn't come back yet.
  await credit([line('l1', 2), line('l2', 3)], {})
  expect(await leftOfSales()).toMatchObject({ journal: null, owed: 0 })
})

test.each([
  ['on credit', { payment_method: 'credit' }],
  ['paid in cash', {}],
  ['paid partly by card in dollars', { ...dollars, exchange_rate: 3.7512, card_amount: 172.5 }],
])('cancelling an invoice %s takes its debit notes along, so that nothing is left of it', async (_, changes) => {
  const { document } = await post(invoice(changes))
  const items = [line('x', 3, { unit_price: 1666.67 })]
  const charge = await post(note(document.id, { type: 'debit', date: '2026-05-04', items }))
  await post(note(document.id, { type: 'debit', items }))
  // One of the three charged pieces is credited beforehand, and with a later date than the
  // cancellation, which must then take back just the other two.
  await post(note(document.id, { date: '2026-05-05', debit_note_id: charge.document.id, items: [line('x', 1)] }))
  const sent = note(document.id, { items: [] })
  const cancel = () => owner.query('select cancel_invoice($1) as posted', [sent])
  const [{ posted }] = await cancel()
  expect(posted).toMatchObject({
    document: { id: sent.id, total: 115 },
    charges: [{ type: 'credit' }, { type: 'credit' }],
  })
  // Its answer was lost.
  expect(await cancel()).toMatchObject([{ posted: { document: { id: sent.id }, charges: [] } }])
  expect(await leftOfSales()).toEqual({
    ...{ journal: null, money: null, vat: 0, owed: 0, aged: 0, sold: 0, statement: 0, status: 'canceled' },
  })
  expect(await books()).toMatchObject({ stock: [10, 10] })
  // With another id it is a second cancellation, not a repeat, and nothing is left to credit.
  await expect(owner.query('select cancel_invoice($1)', [{ ...sent, id: `${sent.id}-2` }])).rejects.toThrow(
    'credit_exceeds_invoice',
  )
  await expect(post(note(document.id, { type: 'debit', items }))).rejects.toThrow('invoice_cancelled')
})

test.each<[string, object, string]>([
  ['before its invoice', { date: '2026-04-30' }, 'note_before_invoice'],
  ["on another company's invoice", { invoice_id: 'elsewhere' }, 'not_allowed'],
  ['that charges VAT on an export', { type: 'debit', items: [line('x', 1, { tax_rate: 15 })] }, 'bad_rate'],
  ['that charges less than nothing', { type: 'debit', items: [line('x', 1, { unit_price: -5 })] }, 'bad_line'],
])('a note %s is refused', async (_, changes, reason) => {
  const { document } = await post(invoice({ items: [line('l2', 1, { tax_rate: 0, vat_category: 'Z' })] }))
  await expect(post(note(document.id, changes))).rejects.toThrow(reason)
  // With the rate of the invoice, 0, a debit note is accepted, so the refusal of the 15 percent
  // was about the rate.
  await post(note(document.id, { type: 'debit', items: [line('x', 1, { tax_rate: 0 })] }))
})

test('an invoice that is dated ahead is taken back on its own day, and no other to come', async () => {
  const { document } = await post(invoice())
  await expect(post(note(document.id, { date: addDays(1) }))).rejects.toThrow('dated_ahead')
  // Posting refuses dates to come, so the invoice is moved 30 days ahead directly in the table.
  // Its credit may bear that very day, but not the one after.
  await db.query('update invoices set date = $1 where id = $2', [addDays(30), document.id])
  await expect(post(note(document.id, { date: addDays(31) }))).rejects.toThrow('dated_ahead')
  await post(note(document.id, { date: addDays(30) }))
})

test('an invoice says of its buyer what the register says by then, unless somebody typed or emptied it', async () => {
  await owner.query(
    `insert into customers (name, code, tax_number, address, national_address)
     values ('Noor', 'N-1', '٣١١ ١١١ ١١١ ١١١ ١١٣', 'Old town', 'Malaz')`,
  )
  // The register's tax number comes out in Western digits without spaces, and the national address
  // is preferred to the old one.
  const known = { customer_code: 'N-1', customer_tax_number: '311111111111113', customer_address: 'Malaz' }
  const sent = invoice({ customer_name: ' noor' })
  const posted = await post(sent)
  expect(posted).toMatchObject({ document: known })
  // A field that is sent, even an empty one, is kept; the missing customer_code is filled from the
  // register.
  const typed = { customer_tax_number: '', customer_address: 'Door 7' }
  expect(await post(invoice({ customer_name: 'Noor', ...typed }))).toMatchObject({ document: { ...known, ...typed } })
  const nothing = { customer_code: '', customer_tax_number: '', customer_address: '' }
  expect(await post(invoice())).toMatchObject({ document: nothing })

  // The answer was lost, and the customer moved since.
  await owner.query("update customers set national_address = 'Olaya'")
  expect((await post(sent)).document).toEqual(posted.document)
  // The note takes the buyer from its invoice, so it still says Malaz after the move to Olaya.
  expect(await post(note(posted.document.id))).toMatchObject({ document: known })
})

test('documents keep the seller that issued them, and those from before it was known get it once', async () => {
  const sellers = () => owner.query("select seller ->> 'address' as place from invoices")
  const sent = invoice({ seller: { company_name: 'Somebody else' } })
  const { document } = await post(sent)
  expect(document).toMatchObject({ seller: null })
  await owner.query("insert into settings (company_name, address) values ('Noor', 'Olaya')")
  // Name and address alone don't fill in the seller; that comes once the tax number and the
  // registration number are there too.
  expect(await sellers()).toEqual([{ place: null }])
  await owner.query("update settings set tax_number = '310122393500003', cr_number = '1010'")
  const seller = { company_name: 'Noor', address: 'Olaya', tax_number: '310122393500003', cr_number: '1010' }
  const { id } = document
  // Sending the invoice again returns the stored one, which has its seller by now, and not the one
  // that the page named.
  expect(await post(sent)).toMatchObject({ document: { id, seller } })

  await owner.query("update settings set address = 'Malaz'")
  expect(await post(note(id))).toMatchObject({ document: { seller: { ...seller, address: 'Malaz' } } })
  // The later move shows on the new note, while the invoice keeps the address it was given.
  expect(await sellers()).toEqual([{ place: 'Olaya' }])
})

test('several credits of a foreign invoice give back what it came to in riyals', async () => {
  const items = [line('l1', 3, { unit_price: 1, tax_rate: 0 })]
  const { document } = await post(invoice({ ...dollars, exchange_rate: 3.3333, items }))
  const third = () => note(document.id, { items: [line('l1', 1)] })
  await post(third())
  await post(third())
  const last = third()
  const posted = await post(last)
  expect(posted).toMatchObject({ document: { total: 1, total_functional: 3.34, vat_total_functional: 0 } })
  // Its answer was lost.
  expect(await post(last)).toEqual(posted)
  // Three at 1 dollar come to 9.9999, booked as 10. A third is 3.33, and the last credit gives the
  // rest, 10 - 6.66 = 3.34.
  expect((await books()).cash.map(({ amount }) => amount)).toEqual([10, -3.33, -3.33, -3.34])
})

test('the halalas that credits were off go back with the last taxed goods, never with exempt ones', async () => {
  const items = [line('l1', 7, { unit_price: 4.35 }), line('l2', 1, { tax_rate: 0, vat_category: 'E' })]
  const { document } = await post(invoice({ ...dollars, exchange_rate: 3.7512, items }))
  const vatOf = async (id: string, qty: number) => {
    const posted = await post(note(document.id, { items: [line(id, qty)] }))
    return [posted.document.vat_total, posted.document.vat_total_functional]
  }
  // VAT on 7 * 4.35 is 4.5675, so 4.57, or 17.14 riyals. The three credits add up to exactly that:
  // 0.65 + 1.31 + 2.61, and 2.44 + 4.91 + 9.79. The exempt line comes last and must still give 0,
  // not a stray halala.
  expect([document.vat_total, document.vat_total_functional]).toEqual([4.57, 17.14])
  expect(await vatOf('l1', 1)).toEqual([0.65, 2.44])
  expect(await vatOf('l1', 2)).toEqual([1.31, 4.91])
  expect(await vatOf('l1', 4)).toEqual([2.61, 9.79])
  expect(await vatOf('l2', 1)).toEqual([0, 0])
})

// Ten at 120 with VAT are 1380. After 230 off, 1150 is left, 115 a piece: 345 for three and 805
// for seven. With the discount it is 1242 - 207 = 1035, untaxed 1200 - 200 = 1000, and with 100
// off 1280, 128 a piece.
test.each([
  ['a price that was typed wrongly', {}, 230, [345, 805]],
  ['in an invoice with a discount', { discount_type: 'percent', discount_value: 10 }, 207, [310.5, 724.5]],
  ['of untaxed goods', { tax_rate: 0, vat_category: 'Z' }, 200, [300, 700]],
  ['to what no piece shares evenly', {}, 100, [384, 896]],
])(
  'an amount is credited without goods, and pieces go back at the lowered price: %s',
  async (_, changes, off, back) => {
    // Separates the fields of the line from those of the invoice, as each case mixes them.
    const { tax_rate, vat_category, ...discount } = { tax_rate: 15, vat_category: 'S', ...changes }
    const sold = line('l1', 10, { unit_price: 120, tax_rate, vat_category })
    const { document } = await post(invoice({ ...discount, items: [sold] }))
    const stock = async () => (await owner.query("select qty::float from inventory where code = 'A'"))[0].qty
    const before = (await stock()) as number
    const lowered = note(document.id, { items: [{ id: 'l1', amount: off }] })
    const { document: credit } = await post(lowered)
    // Sent again under the same id, the amount isn't taken off twice, which the totals of the
    // returns below would show as well.
    expect((await post(lowered)).document.number).toBe(credit.number)
    expect([credit.total, await stock()]).toEqual([off, before])

    const returned = []
    for (const qty of [3, 7]) returned.push((await post(note(document.id, { items: [{ id: 'l1', qty }] }))).document)
    expect(returned.map(({ total }) => total)).toEqual(back)
    expect(await stock()).toBe(before + 10)
    const vat = [credit, ...returned].reduce((sum, { vat_total }) => sum + (vat_total ?? 0), 0)
    // The parts were rounded one by one, yet have to add up to the VAT of the invoice. The
    // comparison is approximate because the sum is made in floats.
    expect(vat).toBeCloseTo(document.vat_total ?? 0, 6)
    // All ten pieces are back, so not even 0.01 is left to credit.
    await expect(post(note(document.id, { items: [{ id: 'l1', amount: 0.01 }] }))).rejects.toThrow('credit_exceeds')
  },
)

test('no page says itself what a credit comes to, or by how much a price was lowered', async () => {
  // Sent with the invoice as well as with the notes, so that neither way gets a made-up change of
  // price into the books.
  const marks = { line_id: 'l1', off_each: -50 }
  const { document } = await post(
    invoice({ payment_method: 'credit', items: [line('l1', 4, { unit_price: 100, ...marks })] }),
  )
  const forged = { total: 460, vat_total: 60, items: [{ id: 'l1', qty: 1, unit_price: 400, ...marks }] }
  // One piece at 100 with VAT is 115. The second note is a new document, and shows that the first
  // didn't change the price for those after it.
  for (const _ of ['', 'again']) expect((await post(note(document.id, forged))).document.total).toBe(115)
})

test('the rest of a rounded payment is cleared, and nobody credits more than a line came to', async () => {
  const items = [line('l1', 1, { unit_price: 100 }), line('l2', 2, { unit_price: 50 })]
  const { document } = await post(invoice({ payment_method: 'credit', items }))
  const off = (...amounts: [string, unknown][]) =>
    post(note(document.id, { items: amounts.map(([id, amount]) => ({ id, amount })) }))
  // Each line came to 115. An amount below one halala is refused as well, and NaN, which isn't
  // smaller than any limit in Postgres.
  for (const amount of [0, -1, 0.005, 'NaN', 115.02])
    await expect(off(['l1', amount])).rejects.toThrow('credit_exceeds')
  await expect(off(['l1', 1], ['l1', 1])).rejects.toThrow('bad_line')
  await expect(off(['other', 1])).rejects.toThrow('credit_exceeds')
  // The amount includes VAT: 0.5 * 15 / 115 is 0.065, so 0.07. The next credit gives back the rest
  // of the 30, which is 29.93.
  expect((await off(['l1', 0.5])).document).toMatchObject({ total: 0.5, vat_total: 0.07, subtotal: 0.43 })
  expect((await off(['l1', 114.5], ['l2', 115])).document).toMatchObject({ total: 229.5, vat_total: 29.93 })
  expect(await owner.query('select from app.debts()')).toEqual([])
})

test('an invoice with the id of a customer stands under a name of theirs, and so in one account', async () => {
  const [{ id }] = await owner.query(
    "insert into customers (name, company_name) values ('Ali', 'Najd Markets') returning id",
  )
  await owner.query("insert into customers (name) values ('Noor')")
  const nameFor = async (customer_name: string) =>
    (await post(invoice({ customer_id: id, customer_name, payment_method: 'credit' }))).document
  // A name or company name of the customer is accepted and spelled as in the register. Any other,
  // even that of another customer, gives way to the name behind the id.
  expect(await nameFor(' najd markets')).toMatchObject({ customer_name: 'Najd Markets' })
  expect(await nameFor('Noor')).toMatchObject({ customer_name: 'Ali' })
  expect(await nameFor('N.')).toMatchObject({ customer_name: 'Ali' })
})

test('who stands in no register has one account, however the name is spelled', async () => {
  const pay = (name: string) =>
    owner.query("select record_customer_payment($1, $2, 15, 'cash', '2026-05-02')", [`paid ${owner.id} ${name}`, name])
  await pay('Fahd')
  // Fahd pays before his invoice and Walk-in after it, with other capitals each time. Both
  // payments must find the account: 115 - 15 = 100.
  for (const customer_name of [' fahd', 'Walk-in']) await post(invoice({ customer_name, payment_method: 'credit' }))
  await pay('WALK-IN')
  expect(await owner.query('select customer, outstanding::float from app.debts() order by 1')).toEqual([
    { customer: 'Walk-in', outstanding: 100 },
    { customer: 'fahd', outstanding: 100 },
  ])
})

test('giving back what was paid takes the approval of finance, by whatever note', async () => {
  const permissions = { views: ['invoices', 'sales', 'pos'], approvals: ['hr', 'warehouse'] }
  const clerk = await newStaff(db, owner, { permissions })
  const manager = await newStaff(db, owner, { permissions: { views: ['invoices'], approvals: ['finance'] } })
  const paid = (await post(invoice(), clerk)).document.id
  await expect(post(note(paid), clerk)).rejects.toMatchObject({ code: '42501', message: /refund_not_allowed/ })
  const charge = await post(note(paid, { type: 'debit', items: [line('x', 1, { item_code: '' })] }), clerk)
  const back = note(paid, { debit_note_id: charge.document.id, items: [line('x', 1)] })
  // The charge was paid in cash too, so crediting it hands money out, just as lowering a price or
  // cancelling does. Each of these ways has to be closed to the clerk.
  await expect(post(back, clerk)).rejects.toThrow('refund_by_finance')
  const off = note(paid, { items: [{ id: 'l2', amount: 1 }] })
  await expect(post(off, clerk)).rejects.toMatchObject({ code: '42501', message: /refund_by_finance/ })
  await expect(clerk.query('select cancel_invoice($1)', [note(paid)])).rejects.toThrow('refund_by_finance')
  await post(note(paid), manager)

  // Of 115 on credit 92 were collected since.
  const owed = (await post(invoice({ payment_method: 'credit' }), clerk)).document.id
  await clerk.query("select record_customer_payment($1, 'C', 92, 'cash', '2026-05-02')", [`paid ${owed}`])
  // 23 is still owed. Two apples would be 46, so part of it would be paid out; one is just 23 and
  // lowers the debt, which a clerk may do. After that nothing is owed, and a further return needs
  // finance again.
  await expect(post(note(owed, { items: [line('l2', 2)] }), clerk)).rejects.toThrow('refund_not_allowed')
  await post(note(owed), clerk)
  await expect(post(note(owed), clerk)).rejects.toThrow('refund_not_allowed')
  await post(note(owed), manager)
})

test('selling takes the view of the invoices, and changing the stock that of the items', async () => {
  const clerk = await newStaff(db, owner, { permissions: { views: ['invoices'] } })
  const { document } = await post(invoice({ payment_method: 'credit' }), clerk)
  await post(note(document.id), clerk)
  const [{ id }] = await owner.query("select id from inventory where code = 'A'")
  // The outer brackets are the parameters of the query, the inner ones the list of items that the
  // function gets.
  const change = (user: User) => user.query('select from inventory_apply($1)', [[{ id, qty: 1 }]])
  await change(await newStaff(db, owner, { permissions: { views: ['inventory'] } }))
  // The clerk's sale moved stock through the invoice, but changing it directly takes the other
  // view.
  await expect(change(clerk)).rejects.toMatchObject({ code: '42501' })

  const other = await newStaff(db, owner, { permissions: { views: ['crm', 'inventory'], approvals: ['hr'] } })
  for (const refused of [
    post(invoice(), other),
    post(note(document.id), other),
    other.query('select consume_tracked_stock($1)', [document.id]),
  ]) {
    await expect(refused).rejects.toMatchObject({ code: '42501' })
  }
  // 10 less 5 sold, plus 1 returned and 1 added by hand. The refused calls left no trace.
  expect(await books()).toMatchObject({ stock: [7, 10] })
})
