/*
 * Signs an owner up on a test backend through the page's own modules and records payments with
 * them. What the page shows is compared with what the database stores, and both with the expected
 * book. The steps of the test build on each other, since they write to the same cash book.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type TestBackend, testBackend } from './testing'

let backend: TestBackend
/** The payments of a page, with the tables that it shows. */
let page: Awaited<ReturnType<typeof openPage>>

async function openPage() {
  // Stubbed before the imports below, so the address and key are in place whenever the client's
  // module reads them.
  vi.stubGlobal('window', { __NAVO_BACKEND__: { url: backend.url, anonKey: backend.anonKey } })
  const { supabase } = await import('../src/foundation/backend/client')
  const { sharedTables } = await import('../src/foundation/backend/sharedTables')
  const { tenantContext } = await import('../src/foundation/backend/tenantContext')
  const { data } = await supabase.auth.signUp({ email: 'owner@company.test', password: 'correct horse' })
  tenantContext.set({ id: data.user?.id, scoped: true, pay: true })
  return { ...(await import('../src/accounting/payments')), supabase, ...sharedTables }
}

beforeAll(async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  backend = await testBackend()
  page = await openPage()
})
afterAll(() => backend.close())

/** The cash book as the page shows it, which must be how it is stored. */
async function cashBook() {
  const shown = page.cashbox.state.get().rows
  // Newest first, so a page that shows the right rows in another order fails too.
  const { data } = await page.supabase.from('cashbox').select().order('created_at', { ascending: false })
  expect(shown).toEqual(data)
  return shown.map(({ description, amount, method, ref }) => [description, amount, method, ref])
}

test('payments of customers and to suppliers reach the cash book, each once and whole', async () => {
  const buyer = (customer: string) => ({ account: '', customer })
  const paid = { id: 'c1', method: 'cash', date: '2026-10-01' } as const
  // The text '-99.5' ends up in the book as 99.5. The same id with the number 99.5 therefore
  // counts as a repeat and succeeds, while 100 under that id is refused.
  expect(await page.recordCustomerPayment(buyer('Noor'), { ...paid, amount: '-99.5' })).toBe(true)
  expect(await page.recordCustomerPayment(buyer('Noor'), { ...paid, amount: 99.5 })).toBe(true)
  expect(await page.recordCustomerPayment(buyer('Noor'), { ...paid, amount: 100 })).toBe(false)
  // An amount that is no number is accepted and booked as 0.
  expect(await page.recordCustomerPayment(buyer('Sara'), { ...paid, id: 'c2', amount: 'ten' })).toBe(true)

  const bill = { id: 's1', supplier_name: 'Al Amal', method: 'bank', date: '2026-10-02', ref: 'CHQ 7' } as const
  const pay = (changes: object) => page.paySupplier({ ...bill, amount: '100', ...changes }, 'Sara', { advance: true })
  // The same bill sent twice succeeds twice but leaves one line of -100. Other amounts under its
  // id are refused.
  for (const _ of ['sent', 'sent again']) expect(await pay({})).toBe(true)
  for (const amount of [90, 0, -5]) expect(await pay({ amount })).toBe(false)

  const book = [
    ['سداد للمورد: Al Amal', -100, 'bank', 'CHQ 7'],
    ['تحصيل من العميل: Sara', 0, 'cash', ''],
    ['تحصيل من العميل: Noor', 99.5, 'cash', ''],
  ]
  expect(await cashBook()).toEqual(book)

  // What cannot be booked isn't paid either.
  await page.supabase.from('period_locks').insert({ locked_through: '2026-10-31' })
  // The bill's date, 2026-10-02, lies within the locked period, so neither the book nor the
  // supplier's payments gain a row.
  expect(await pay({ id: 's2', amount: 50 })).toBe(false)
  expect(await cashBook()).toEqual(book)
  const { data } = await page.supabase.from('supplier_payments').select('id, amount, created_by')
  expect(data).toEqual([{ id: 's1', amount: 100, created_by: 'Sara' }])
})
