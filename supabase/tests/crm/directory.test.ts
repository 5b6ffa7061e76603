/*
 * Checks the directory of customers and suppliers and the pages of invoice notes: who may rename
 * or delete a customer with a credit limit, what a typed text finds and in which order, and how
 * notes are filtered, sorted and summed. Each test starts with a new owner in the shared database,
 * so its expected rows are those it inserts itself. Where a test needs its own timestamps or note
 * numbers, it writes through serverOf and has to name the tenant in the row.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PGlite } from '../../../backend/database'
import { testDatabase } from '../../../backend/testing'
import { newOwner, newStaff, serverOf, type User } from '../../callers'

let db: PGlite
let owner: User
beforeAll(async () => {
  db = await testDatabase()
})
beforeEach(async () => {
  owner = await newOwner(db)
})
afterAll(() => db.close())

test('nobody sheds a credit limit with the customer’s name who may not lift it', async () => {
  await owner.query(
    "insert into customers (name, company_name, credit_limit) values ('Limited', 'Ltd.', 500), ('Free', '', null)",
  )
  const seller = await newStaff(db, owner, { permissions: { views: ['crm'] } })
  const finance = await newStaff(db, owner, { permissions: { approvals: ['finance'] } })
  // The phone is written along with the name, so renaming Limited to itself is still a real
  // update. That it passes for the seller shows that the change of name is refused, not every
  // change to a limited customer. The returned rows prove that the update reached somebody.
  const rename = (user: User, from: string, to: string) =>
    user.query('update customers set name = $2, phone = $2 where name = $1 returning name', [from, to])

  // 42501 is the PostgreSQL code for insufficient privilege.
  const refused = { code: '42501' }
  await expect(rename(seller, 'Limited', 'Another')).rejects.toMatchObject(refused)
  await expect(seller.query("update customers set company_name = '' where name = 'Limited'")).rejects.toMatchObject(
    refused,
  )
  await expect(seller.query("delete from customers where name = 'Limited'")).rejects.toMatchObject(refused)
  expect(await rename(seller, 'Limited', 'Limited')).toHaveLength(1)
  expect(await rename(seller, 'Free', 'Freed')).toHaveLength(1)
  await seller.query("delete from customers where name = 'Freed'")
  expect(await rename(finance, 'Limited', 'Another')).toHaveLength(1)
  // Without a condition this deletes whoever is left, here the limited customer under its new
  // name, and the owner then finds the directory empty.
  await finance.query('delete from customers')
  expect(await owner.query('select name from customers')).toEqual([])
})

test('what is typed into a form finds its customer or supplier as the page does, whoever bears the name first', async () => {
  // The second name is entered with two spaces, yet it is expected back with one. One phone has a
  // country code and spaces, the other is written in Arabic digits.
  await owner.query(`insert into customers (name, company_name, code, phone, tax_number, created_at) values
    ('Noor Trading East', null, 'C-1', '+966 50 123 4567', null, now()), ('Noor  Trading', 'Amal', 'C-10', null, null, now()),
    ('مؤسسة الأمل', null, 'X-1', '٠٥٥٧٦٥٤٣٢١', '300000000000003', now() - interval '1 day')`)
  await owner.query("insert into suppliers (name, phone) values ('Noor Supplies', '0501234567')")
  const stranger = await newOwner(db)
  await stranger.query("insert into customers (name, code) values ('Noor', 'C-1')")

  const found = async (text: string, register = 'customers') =>
    (await owner.query<{ name: string }>(`select name from find_${register}($1)`, [text])).map(({ name }) => name)
  const [east, noor, hope] = ['Noor Trading East', 'Noor Trading', 'مؤسسة الأمل']
  // The name that equals the text comes before the one that only begins with it, although the
  // longer one was inserted first. Codes behave alike below: C-1 comes before C-10.
  expect(await found('noor trading')).toEqual([noor, east])
  expect(await found('trading eas')).toEqual([east])
  // Spellings without the hamza, and with a final ه for ة, find the name that is written with
  // them.
  expect(await found('موسسه الامل')).toEqual([hope])
  expect(await found('مؤسسه الامل')).toEqual([hope])
  expect(await found('amal')).toEqual([noor])
  expect(await found('c-1')).toEqual([east, noor])
  // The stored number is +966 50 123 4567. A leading 0, 00966, +966 or no prefix at all must lead
  // to the same digits, even when the number is typed in part.
  for (const phone of ['0501234', '050 123 4567', '501234567', '00966501234567', '+966 501'])
    expect(await found(phone)).toEqual([east])
  expect(await found('0557')).toEqual([hope])
  expect(await found('30000000000')).toEqual([hope])
  // The percent sign is a wildcard in LIKE, but here it has to count as plain text and find
  // nobody. A blank text, in contrast, lists all three.
  expect(await found('%')).toEqual([])
  expect(await found(' ')).toHaveLength(3)
  const [{ id }] = await owner.query<{ id: string }>('select id from customers where name = $1', [hope])
  expect(await found(id)).toEqual([hope])
  expect(await found('050123', 'suppliers')).toEqual(['Noor Supplies'])
  expect(await stranger.query('select name from find_customers($1)', [id])).toEqual([])
})

test('of several customers with one name a form takes the oldest, whether the page or the server holds them', async () => {
  // Age 0 is inserted first, so the newest comes first in the table and the expected order is the
  // reverse of the order of insertion.
  await serverOf(db, owner).query(
    `insert into customers (tenant_id, name, created_at)
     select $1, 'Twin', now() - make_interval(days => age) from generate_series(0, 7) as age`,
    [owner.id],
  )
  const ids = async (sql: string) => (await owner.query<{ id: string }>(sql)).map(({ id }) => id)
  expect(await ids("select id from find_customers('Twin')")).toEqual(
    await ids('select id from customers order by created_at'),
  )
})

interface Page {
  rows: { number: string; total: number }[]
  count: number
  summary: object
}

test('notes of all years come in pages, and their sums in riyals whichever are listed', async () => {
  // Columns that the object leaves out are inserted as null, not with their defaults, since
  // jsonb_populate_record fills the whole row. The given values are spread last and so replace the
  // date set here.
  const note = (user: User, values: object) =>
    serverOf(db, user).query(`insert into invoice_notes select (jsonb_populate_record(null::invoice_notes, $1)).*`, [
      {
        ...{ id: crypto.randomUUID(), tenant_id: user.id, created_at: '2026-01-01', invoice_id: 'i', items: [] },
        ...{ reason: 'Returned', date: '2026-01-01', ...values },
      },
    ])
  const foreign = { currency_code: 'USD', exchange_rate: 3.75, total_functional: 37.5, vat_total_functional: 0 }
  await note(owner, { number: 'CN-1', type: 'credit', total: 100.25, date: '2024-05-01' })
  await note(owner, { number: 'CN-2', type: 'credit', total: 10, date: '2026-05-01', ...foreign })
  await note(owner, { number: 'DN-1', type: 'debit', total: 7, date: '2025-05-01' })
  const stranger = await newOwner(db)
  await note(stranger, { number: 'CN-9', type: 'credit', total: 9000 })

  const page = async (type: string | null, limit = 50, offset = 0, sort: string | null = null, dir = 'asc') => {
    const sql = 'select invoice_notes_page($1, $2, $3, $4, $5) as page'
    const [{ page }] = await owner.query<{ page: Page }>(sql, [type, limit, offset, sort, dir])
    return { ...page, rows: page.rows.map(({ number }) => number) }
  }
  // The credit sum is 100.25 + 37.5 = 137.75: the note of 10 dollars counts with its functional
  // total. It stays the same for every page and type, while the count beside the rows follows the
  // type. The stranger's 9000 must not appear.
  const summary = { count: 3, credit: 137.75, debit: 7 }
  expect(await page(null)).toEqual({ rows: ['CN-2', 'DN-1', 'CN-1'], count: 3, summary })
  expect(await page(null, 2, 2)).toEqual({ rows: ['CN-1'], count: 3, summary })
  expect(await page('credit')).toEqual({ rows: ['CN-2', 'CN-1'], count: 2, summary })
  // All notes are sorted, not the page alone.
  expect((await page(null, 2, 0, 'total')).rows).toEqual(['DN-1', 'CN-2'])
  expect((await page(null, 2, 0, 'number', 'desc')).rows).toEqual(['DN-1', 'CN-2'])
  // A column of the table is not thereby one to sort by; the name has to be among those that the
  // function accepts.
  await expect(page(null, 2, 0, 'tenant_id')).rejects.toThrow('no order by')
})
