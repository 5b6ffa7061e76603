import { createClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { readTables } from '../src/admin/backup/readTables'
import { buildBackupWorkbook } from '../src/admin/backup/workbook'
import type { Database } from '../src/foundation/backend/schema'
import { newOwner, newStaff, type User } from '../supabase/callers'
import { type TestBackend, testBackend } from './testing'
import { signToken } from './tokens'

const secret = 'of these tests'
let backend: TestBackend
beforeAll(async () => {
  backend = await testBackend({ secret })
})
afterAll(() => backend.close())

const META = {
  ...{ company: '', vatNo: '', crNo: '', address: '', phone: '', logo: '', email: '' },
  ...{ exportedAt: '', appVersion: '' },
}

/** Reads tables as somebody does; `before` is told of each request before it is sent. */
function read(user: User, tables: string[], before: (url: string) => unknown = () => {}, company = user.id) {
  const token = signToken(secret, { role: user.caller.role, ...user.caller.claims })
  const client = createClient<Database>(backend.url, backend.anonKey, {
    accessToken: async () => token,
    global: {
      async fetch(url, options) {
        await before(String(url))
        return fetch(url, options)
      },
    },
  })
  return readTables(client, company, tables)
}

/** Customers called 1, 2 and so on, some of them of the same moment. */
const customers = (owner: User, from: number, to: number) =>
  backend.db.query(
    `insert into customers (tenant_id, id, name, created_at)
     select $1::uuid, $1::text || '/' || n, n, timestamptz '2026-01-01' + n / 7 * interval '1 minute' from generate_series($2::int, $3) n`,
    [owner.id, from, to],
  )

test('rows that come, go and change while a table is read are neither missed nor kept', async () => {
  const owner = await newOwner(backend.db)
  await customers(owner, 1, 3500)
  let pages = 0
  const tables = await read(owner, ['customers'], async url => {
    if (!url.includes('/customers?') || ++pages !== 3) return
    // Two pages were read, the newest rows first.
    await backend.db.query(`delete from customers where tenant_id = $1 and name in ('3400', '2000', '1499', '1')`, [
      owner.id,
    ])
    await backend.db.query(`update customers set phone = '050' where tenant_id = $1 and name in ('3300', '2')`, [
      owner.id,
    ])
    await customers(owner, 3501, 3600)
  })
  const { rows, status } = tables.get('customers')!
  const gone = [1, 1499, 2000, 3400]
  expect(status).toBe('ok')
  expect(rows.map(({ name }) => Number(name)).sort((a, b) => a - b)).toEqual(
    Array.from({ length: 3600 }, (_, place) => place + 1).filter(n => !gone.includes(n)),
  )
  expect(rows.filter(({ phone }) => phone).map(({ name }) => name)).toEqual(['2', '3300'])
})

test('a table is read again after an import, and marked when it never stands still', async () => {
  const owner = await newOwner(backend.db)
  await customers(owner, 1, 10)
  let imports = 0
  const importing = (times: number) => async (url: string) => {
    if (!url.includes('table_changes') || imports >= times) return
    imports++
    await customers(owner, imports * 2000, imports * 2000 + 1500)
  }
  const settled = (await read(owner, ['customers'], importing(1))).get('customers')!
  expect([settled.status, settled.rows.length]).toEqual(['ok', 1511])
  const restless = (await read(owner, ['customers'], importing(9))).get('customers')!
  expect(restless.status).toBe('mismatch')
})

test('only rows of the company are read, also by somebody who sees those of others', async () => {
  const [owner, neighbour] = [await newOwner(backend.db), await newOwner(backend.db)]
  await customers(owner, 1, 3)
  await customers(neighbour, 1, 5)
  await backend.db.exec('create policy of_several on customers for select to authenticated using (true)')
  const { rows, status } = (await read(owner, ['customers'])).get('customers')!
  await backend.db.exec('drop policy of_several on customers')
  expect([status, new Set(rows.map(row => row.tenant_id))]).toEqual(['ok', new Set([owner.id])])
  expect((await read(neighbour, ['customers'], undefined, owner.id)).get('customers')!.rows).toEqual([])
})

test('a table says that it is incomplete when the caller may not read all of it', async () => {
  const owner = await newOwner(backend.db)
  await customers(owner, 1, 3)
  await backend.db.exec(
    "create policy secret on customers as restrictive for select to authenticated using (name <> '2')",
  )
  const { rows, status } = (await read(owner, ['customers'])).get('customers')!
  await backend.db.exec('drop policy secret on customers')
  expect([status, rows.map(({ name }) => name)]).toEqual(['hidden', ['1', '3']])
})

test('administrators take a backup, others are refused', async () => {
  const owner = await newOwner(backend.db)
  await customers(owner, 1, 3)
  const admin = await newStaff(backend.db, owner, { is_admin: true })
  const clerk = await newStaff(backend.db, owner, { permissions: { views: ['settings', 'crm', 'hr'] } })
  expect((await read(admin, ['customers'], undefined, owner.id)).get('customers')!.rows).toHaveLength(3)
  await expect(read(clerk, ['customers'], undefined, owner.id)).rejects.toThrow('not_allowed')
})

test('secrets and photos stay on the server, and tables that this installation lacks are left out', async () => {
  const owner = await newOwner(backend.db)
  const asked: string[] = []
  const tables = await read(owner, ['employees', 'unheard_of', 'companies'], url => asked.push(url))
  expect([...tables.keys()]).toEqual(['employees'])
  expect(tables.get('employees')!.columns).toEqual(expect.arrayContaining(['salary', 'passport_number']))
  expect(asked.join()).not.toMatch(/login_pin|photo|permissions/)
})

test('a table that nobody may read is marked, and leaves the others', async () => {
  const owner = await newOwner(backend.db)
  await customers(owner, 1, 3)
  await backend.db.exec('revoke select on suppliers from authenticated')
  vi.spyOn(console, 'warn').mockReturnValueOnce()
  const tables = await read(owner, ['suppliers', 'customers'])
  await backend.db.exec('grant select on suppliers to authenticated')
  expect([...tables].map(([name, { status, rows }]) => [name, status, rows.length])).toEqual([
    ['customers', 'ok', 3],
    ['suppliers', 'failed', 0],
  ])
})

test('the totals of a backup are those of the reports', async () => {
  const owner = await newOwner(backend.db)
  const dollars = { currency_code: 'USD', total_functional: 431.25, vat_total_functional: 56.25 }
  const rows: [table: string, all: object, ...rows: object[]][] = [
    [
      'invoices',
      { customer_name: 'Noor' },
      { id: 'a', total: 1000.1, vat_total: 130.45 },
      { id: 'b', total: 115, vat_total: 15, ...dollars },
      { id: 'c', total: 500, vat_total: 65.22, status: 'cancelled' },
      { id: 'd', total: 200, vat_total: 26.09 },
    ],
    [
      'invoice_notes',
      { reason: 'Returned' },
      { invoice_id: 'd', type: 'credit', total: 100, vat_total: 13.04 },
      {
        invoice_id: 'b',
        type: 'credit',
        total: 11.5,
        vat_total: 1.5,
        currency_code: 'USD',
        total_functional: 43.13,
        vat_total_functional: 5.63,
      },
      { invoice_id: 'a', type: 'debit', total: 20, vat_total: 2.61 },
    ],
    [
      'purchases',
      { supplier_name: 'Noor', payment_method: 'credit', subtotal: 0, freight_cost: 0 },
      { number: '1', total: 230, vat_total: 30 },
      { number: '2', total: 115, vat_total: 15, ...dollars },
      { number: '3', total: 99, vat_total: 9, status: 'void' },
    ],
  ]
  for (const [table, all, ...documents] of rows) {
    for (const document of documents) {
      const row = { tenant_id: owner.id, date: '2026-02-03', items: [], ...all, ...document }
      await backend.db.query(
        `insert into ${table} (${Object.keys(row)}) select ${Object.keys(row)} from jsonb_populate_record(null::${table}, $1)`,
        [row],
      )
    }
  }

  const sums = await owner.query<{ kind: string; total: number; vat: number }>(
    'select kind, sum(total)::float as total, sum(vat)::float as vat from app.document_sums() group by kind',
  )
  const { sales, credit, debit, purchases } = Object.fromEntries(sums.map(sum => [sum.kind, sum]))
  const tables = await read(owner, ['invoices', 'invoice_notes', 'purchases'])
  const summary = Array.from(buildBackupWorkbook(tables, META).sheets[1].rows, ({ cells = [] }) => cells)
  const figure = (name: string) => summary.find(([label]) => String(label).endsWith(`/ ${name}`))?.[1]
  expect(figure('Sales')).toBe(sales.total)
  expect(figure('Output VAT')).toBe(sales.vat)
  expect(figure('Credit notes')).toBe(-credit.total)
  expect(figure('Net sales')).toBeCloseTo(sales.total - credit.total + debit.total, 6)
  expect(figure('Net output VAT')).toBeCloseTo(sales.vat - credit.vat + debit.vat, 6)
  expect(figure('Purchases')).toBe(purchases.total)
  expect(figure('Input VAT')).toBe(purchases.vat)
})
