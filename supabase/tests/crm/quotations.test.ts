/*
 * Follows quotes from the draft to the answer through save_quote and move_quote, and then tries
 * who may read them, page through them and set prices. The helpers save and move return the stored
 * row, so a test compares what was sent with what the server made of it. Before each test a new
 * owner gets a seller named Sara and a customer named Noor, and because numbers count per company,
 * each test begins again at 0001.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { quoteTotals } from '../../../src/crm/quotations/quotations'
import type { Quotation } from '../../../src/foundation/backend/schema'
import { addDays, todayISO } from '../../../src/foundation/text/dates'
import { newOwner, newStaff, type User } from '../../callers'

let db: PGlite
let owner: User
let seller: User
let noor: string
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
  // Employees of earlier tests stay in the database, so the id includes the owner's.
  const staff_id = `sara ${owner.id}`
  await owner.query("insert into employees (id, name) values ($1, 'Sara')", [staff_id])
  seller = await newStaff(db, owner, { staff_id, permissions: { views: ['sales'] } })
  ;[{ id: noor }] = await owner.query<{ id: string }>("insert into customers (name) values ('Noor') returning id")
})
afterAll(() => db.close())

const year = todayISO().slice(0, 4)

let count = 0
/**
 * Amounts go in as text and the description with blanks around it. The server stores numbers and
 * trimmed text.
 */
const line = (changes: object = {}) => ({ description: ' Paper ', qty: '2', price: '10.005', ...changes })
/**
 * Each call takes a new id unless changes brings one, and sending an id again is how a test
 * repeats a save.
 */
async function save(changes: object = {}, by = seller): Promise<Quotation> {
  const quote = { id: `quote ${++count}`, kind: 'quote', customer_id: noor, lines: [line()], ...changes }
  return (await by.query<{ quote: Quotation }>('select to_jsonb(save_quote($1)) as quote', [quote]))[0].quote
}
/**
 * The name passed is Sara whoever moves the quote, which matters where a colleague does it.
 */
async function move(id: string, status: string, by = seller): Promise<Quotation> {
  const sql = "select to_jsonb(move_quote($1, $2, 'Sara')) as quote"
  return (await by.query<{ quote: Quotation }>(sql, [id, status]))[0].quote
}

test('a draft gets its number, its customer’s name and its amounts from the server, once', async () => {
  // Apart from the id, the lines and created_by, these are fields the server decides for itself,
  // and it must ignore what is claimed here.
  const sent = {
    ...{ id: `draft ${owner.id}`, lines: [line(), { description: 'Pen', qty: 1, price: 0.1 }], created_by: 'Sara' },
    ...{ number: 'Q-1', status: 'accepted', customer_name: 'Huda', subtotal: 1, vat: 0, total: 1 },
    ...{ decided_by: 'Nobody', credit_override_reason: 'Paid for ten years', created_at: '2020-01-01' },
  }
  const draft = await save(sent)
  // The price is rounded before it is multiplied: 10.005 becomes 10.01, twice that is 20.02, and
  // the pen makes it 20.12. Multiplying first would give 20.11. The tax is 15% of 20.12, which is
  // 3.018 and rounds to 3.02. The line itself keeps the price of 10.005.
  expect(draft).toMatchObject({
    ...{ number: `Q-${year}-0001`, status: 'draft', customer_name: 'Noor', created_by: 'Sara' },
    ...{ subtotal: 20.12, vat: 3.02, total: 23.14, decided_by: null, credit_override_reason: null },
    lines: [
      { description: 'Paper', qty: 2, price: 10.005 },
      { description: 'Pen', qty: 1, price: 0.1 },
    ],
  })
  await owner.query("update customers set name = 'Noor Trading'")
  // The same id brings back the first draft unchanged, with the customer's name as it was then. It
  // uses up no number either, so the next quote is 0002.
  expect(await save(sent)).toEqual(draft)
  expect((await save()).number).toBe(`Q-${year}-0002`)
  // Contracts are counted apart from quotes.
  expect((await save({ kind: 'contract' })).number).toBe(`C-${year}-0001`)
})

test('a quote comes to what its form showed, to the halala', async () => {
  // Gives amounts from 0 to 97 with up to three decimals, the same ones on every run, so that a
  // failure can be repeated. The 0.005 added below leaves many of them on half a halala, where
  // rounding on the page and on the server would part first.
  const odd = (n: number) => Number(((n * 7919.37) % 97).toFixed(n % 4))
  for (let n = 1; n <= 40; n++) {
    const lines = [1, 2, 3].map(at => ({ description: 'x', qty: odd(n * at) + 0.005, price: odd(n + at) + 0.005 }))
    const { subtotal, vat, total } = await save({ lines })
    // The lines stand on both sides so that a failure shows which amounts led to it.
    expect({ lines, subtotal, vat, total }).toEqual({ lines, ...quoteTotals(lines) })
  }
})

// Bad lines come after a good one where the sum alone would hide them: 20.02 less 10.01 for a
// quantity of -1 is still more than nothing, so each line has to be checked by itself.
test.each([
  ['without lines', { lines: [] }],
  ['that comes to nothing', { lines: [line({ price: 0 })] }],
  ['with a line that says nothing', { lines: [line(), line({ description: ' ' })] }],
  ['with less than nothing', { lines: [line(), line({ qty: -1 })] }],
  ['that takes money off', { lines: [line(), line({ price: -5 })] }],
  ['with an endless amount', { lines: [line({ price: 'Infinity' })] }],
  ['for nobody', { customer_id: null }],
])('a quote %s is refused, and leaves no gap', async (_, changes) => {
  await expect(save(changes)).rejects.toThrow(/bad_line|customer_gone/)
  // The refused quote must not have used up a number, so the next good one is the first.
  expect((await save()).number).toBe(`Q-${year}-0001`)
})

const PAST = addDays(-1)
// A row holds the steps taken beforehand, the last valid day, the status asked for and whether it
// is granted.
test.each<[string, string[], string | null, string, boolean]>([
  ['a draft is sent', [], null, 'sent', true],
  ['a draft is rejected', [], null, 'rejected', true],
  ['nobody accepts what wasn’t sent', [], null, 'accepted', false],
  ['a draft doesn’t expire', [], PAST, 'expired', false],
  ['the last day still counts', ['sent'], todayISO(), 'accepted', true],
  ['what has lapsed isn’t accepted', ['sent'], PAST, 'accepted', false],
  ['what has lapsed expires', ['sent'], PAST, 'expired', true],
  ['nothing expires before its day', ['sent'], todayISO(), 'expired', false],
  ['a quote without a last day doesn’t expire', ['sent'], null, 'expired', false],
  ['nothing goes back', ['sent'], null, 'draft', false],
  ['an answer stays', ['sent', 'accepted'], null, 'rejected', false],
  ['nobody converts a quote', ['sent', 'accepted'], null, 'converted', false],
])('%s', async (_, before, valid_until, status, allowed) => {
  const { id } = await save({ valid_until })
  // The steps must succeed themselves, so a quote whose last day has passed can still be sent. It
  // just can't be accepted afterwards.
  for (const step of before) await move(id, step)
  if (!allowed) return expect(move(id, status)).rejects.toThrow('quote_moved_on')
  const moved = await move(id, status)
  expect(moved).toMatchObject({ status, decided_by: 'Sara', decided_at: expect.any(String) })
  // Asking for the status it already has returns the same row, with the first decided_at.
  expect(await move(id, status)).toEqual(moved)
})

test('nobody answers for a colleague', async () => {
  await db.query("insert into app.employees (id, tenant_id, name) values ($1, $2, 'Salem')", [owner.id, owner.id])
  const salem = await newStaff(db, owner, { staff_id: owner.id, permissions: { views: ['sales'] } })
  // Salem claims to be Sara here, and move passes her name for him as well. The server puts in the
  // name of the employee the user belongs to.
  const quote = await save({ created_by: 'Sara' }, salem)
  expect(quote.created_by).toBe('Salem')
  expect((await move(quote.id, 'sent', salem)).decided_by).toBe('Salem')
})

test('others neither write quotes nor read them', async () => {
  const { id } = await save()
  const clerk = await newStaff(db, owner, { permissions: { views: ['invoices'] } })
  const neighbour = await newOwner(db)
  await expect(save({}, clerk)).rejects.toThrow('not_allowed')
  await expect(move(id, 'sent', clerk)).rejects.toThrow('not_allowed')
  await expect(move(id, 'sent', neighbour)).rejects.toThrow('not_allowed')
  // The neighbour may write quotes in his own company, but Noor isn't a customer there.
  await expect(save({}, neighbour)).rejects.toThrow('customer_gone')
  // An id that another company already uses is refused and doesn't return that company's quote.
  await expect(save({ id }, neighbour)).rejects.toThrow('not_allowed')
  // Even the owner has no right to update the table directly, so a status changes through
  // move_quote, where the order of steps is checked.
  await expect(owner.query("update sales_quotes set status = 'accepted'")).rejects.toThrow('permission denied')
  const [{ page, undecided }] = await neighbour.query('select quotes_page() as page, undecided_quotes() as undecided')
  expect([page, undecided]).toEqual([{ count: 0, rows: [] }, 0])
})

test('pages begin with the newest quote, and a search finds numbers and customers', async () => {
  for (const kind of ['quote', 'quote', 'contract', 'quote']) await save({ kind })
  // The fifth document is rejected, so it still appears on the pages but no longer counts as
  // undecided.
  await move((await save()).id, 'rejected')
  const page = async (...args: unknown[]) => {
    const [{ page }] = await seller.query<{ page: { count: number; rows: Quotation[] } }>(
      'select quotes_page($1, $2, $3) as page',
      args,
    )
    // Shortens a number such as Q-2026-0004 to Q4. The count in front is of everything found, not
    // of the rows on this page.
    return [page.count, ...page.rows.map(({ number }) => number.replace(`-${year}-000`, ''))]
  }
  expect(await page(null, 2, 0)).toEqual([5, 'Q4', 'Q3'])
  // The arguments are the search, the size of a page and how many rows to skip: after four of
  // five, one is left.
  expect(await page(null, 2, 4)).toEqual([5, 'Q1'])
  expect(await page(' noor ', 9, 0)).toEqual([5, 'Q4', 'Q3', 'C1', 'Q2', 'Q1'])
  // The search ignores case and matches part of a number, here the start of C-2 and the rest of
  // the year.
  expect(await page('c-2', 9, 0)).toEqual([1, 'C1'])
  const [{ undecided }] = await seller.query('select undecided_quotes() as undecided')
  expect(undecided).toBe(4)
})

test('prices are decided by finance, not by who sells at them', async () => {
  // Both of them may see invoices, so it is the approval for finance that makes the difference.
  const finance = await newStaff(db, owner, { permissions: { views: ['invoices'], approvals: ['finance'] } })
  const crm = await newStaff(db, owner, { permissions: { views: ['invoices', 'sales', 'crm'] } })
  const write = (by: User) => by.query("insert into price_lists (name, items) values ('Wholesale', '[]') returning id")
  const assign = (by: User) => by.query("update customers set price_list_id = 'w' returning price_list_id")
  await expect(write(crm)).rejects.toThrow('not_allowed')
  await expect(assign(crm)).rejects.toThrow('not_allowed')
  expect(await write(finance)).toHaveLength(1)
  expect(await assign(finance)).toEqual([{ price_list_id: 'w' }])
})

test('a price list keeps an item whose code changes', async () => {
  const items = ['A', 'B'].map(code => ({ code, name: code, price: 5 }))
  await owner.query("insert into price_lists (name, items) values ('Wholesale', $1)", [items])
  const storekeeper = await newStaff(db, owner, { permissions: { views: ['inventory'] } })
  await owner.query("insert into inventory (code, name) values ('B', 'Bag')")
  // The storekeeper has no view of sales, yet the code he changes must follow into the list. A has
  // no item in the inventory and stays as it is.
  await storekeeper.query("update inventory set code = 'B-2'")
  expect(await owner.query("select jsonb_path_query_array(items, '$[*].code') as codes from price_lists")).toEqual([
    { codes: ['A', 'B-2'] },
  ])
})
