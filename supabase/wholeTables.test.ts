import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { type TestBackend, testBackend } from '../backend/testing'

let backend: TestBackend
let page: typeof import('../src/foundation/backend/client') & typeof import('../src/foundation/backend/readAllRows')

beforeAll(async () => {
  backend = await testBackend()
  const { url, anonKey } = backend
  vi.stubGlobal('window', { __NAVO_BACKEND__: { url, anonKey } })
  page = {
    ...(await import('../src/foundation/backend/client')),
    ...(await import('../src/foundation/backend/readAllRows')),
  }
  const { data } = await page.supabase.auth.signUp({ email: 'boss@company.test', password: 'correct horse' })
  // Dozens share a moment or a day, and the days of some are unknown.
  await backend.db.query(
    `insert into stock_lots (tenant_id, item_code, lot_no, qty, received_date, expiry_date, created_at)
     select $1, 'MILK', n, 1, date '2020-01-01' + n % 7,
       case when n % 4 > 0 then date '2030-01-01' + n / 30 end, timestamptz '2025-01-01 00:00:00.123456Z' + n / 40 * interval '1 second'
     from generate_series(1, 6500) as n`,
    [data.user!.id],
  )
})
afterEach(() => vi.restoreAllMocks())
afterAll(async () => {
  await page.supabase.auth.signOut()
  await backend.close()
})

/** Has something happen before a request is answered; they are answered one after the other. */
function beforeRequest(number: number, happens: () => Promise<unknown>) {
  const answer = globalThis.fetch
  let sent = 0
  let turn: Promise<unknown> = Promise.resolve()
  return vi.spyOn(globalThis, 'fetch').mockImplementation((...request) => {
    const own = ++sent
    const answered = turn.then(async () => (own === number && (await happens())) || answer(...request))
    turn = answered.catch(() => {})
    return answered as Promise<Response>
  })
}

const lots = () => page.supabase.from('stock_lots').select()

test.each([
  ['created_at desc, id', {}],
  ['id', { orderBy: [] }],
  ['expiry_date, id', { orderBy: ['expiry_date'], ascending: true }],
  ['expiry_date desc, id', { orderBy: ['expiry_date'] }],
  ['received_date, expiry_date, id', { orderBy: ['received_date', 'expiry_date'], ascending: true }],
])('a long table is read whole in the order of %s, also while others add and delete rows', async (order, options) => {
  const { rows } = await backend.db.query<{ id: string }>(`select id from stock_lots order by ${order}`)
  const ids = rows.map(({ id }) => id)

  const requests = beforeRequest(3, async () => {
    await backend.db.query('delete from stock_lots where id = any($1)', [ids.slice(1200, 1210)])
    await backend.db.query(
      `insert into stock_lots select (jsonb_populate_record(lot, jsonb_build_object('id', lot.id || '+', 'lot_no', lot.id))).*
       from stock_lots as lot where id = $1`,
      [ids[10]],
    )
  })
  const read = await page.readAllRows<{ id: string }>(lots, options)
  expect(read.capped).toBe(false)
  // The deleted ones had been read by then.
  expect(read.rows.map(({ id }) => id)).toEqual(ids)
  expect(requests.mock.calls.length).toBeLessThan(14)
})

test('a table of which a part can’t be read is not read at all', async () => {
  beforeRequest(4, async () => Response.json({ message: 'too busy' }, { status: 500 }))
  await expect(page.readAllRows(lots)).rejects.toMatchObject({ message: 'too busy' })
})
