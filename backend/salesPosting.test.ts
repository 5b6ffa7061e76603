/*
 * Posts invoices and credit notes from two pages of one company against a real test backend, and
 * compares what the pages show with what is stored. Before each test the tables are emptied, two
 * items get one piece each and both pages are opened anew, so stock and voucher numbers start from
 * known values. Tests act through the posting functions and read the result from `rows()`. An
 * invoice that went through gives undefined and a refused one false, while a note gives its stored
 * row or null.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { NewRow } from '../src/foundation/backend/schema'
import { emptyFxState, fxFieldsFor } from '../src/foundation/tax/currency'
import { invoiceTotals } from '../src/foundation/tax/invoiceMaths'
import { creditedAmounts } from '../src/sales/creditNote'
import { invoiceListRow, notesByInvoice } from '../src/sales/invoiceList/invoiceListRows'
import { type TestBackend, testBackend } from './testing'

const EMAIL = 'owner@company.test'
const PASSWORD = 'correct horse'

/** The sales of a page of its own, as if the backend had served it to another device of the company. */
async function openPage({ url, anonKey }: TestBackend) {
  // Modules hold the state of a page. Without the reset both tills would share one set of tables,
  // so the imports must come after it, and after `window` has the address of the backend.
  vi.resetModules()
  vi.stubGlobal('window', { __NAVO_BACKEND__: { url, anonKey } })
  const { supabase } = await import('../src/foundation/backend/client')
  const { sharedTables } = await import('../src/foundation/backend/sharedTables')
  const { tenantContext } = await import('../src/foundation/backend/tenantContext')
  const { onToast } = await import('../src/foundation/kit/notices/toasts')
  const { addInvoice, addInvoiceNote } = await import('../src/sales/posting')

  const { data, error } = await supabase.auth.signInWithPassword({ email: EMAIL, password: PASSWORD })
  if (error) throw error
  // The user's id serves as the tenant's too, matching the `tenant_id` that beforeEach writes into
  // the stock.
  tenantContext.set({ id: data.user.id, scoped: true })
  const toasts: string[] = []
  onToast(({ message }) => toasts.push(message))
  const { invoices, invoice_notes, cashbox, inventory } = sharedTables
  const shown = [invoices, invoice_notes, cashbox, inventory]
  for (const table of shown) table.open()
  const refresh = () => Promise.all(shown.map(({ actions }) => actions.refresh()))
  await refresh()
  return {
    addInvoice,
    addInvoiceNote,
    supabase,
    toasts,
    refresh,
    // Reads the page's own tables without asking the backend, so a test can tell what is shown
    // before a refresh from what is shown after it.
    rows: () => ({
      invoices: invoices.state.get().rows,
      notes: invoice_notes.state.get().rows,
      cash: cashbox.state.get().rows.map(({ description, amount }) => [description, amount]),
      stock: Object.fromEntries(inventory.state.get().rows.map(({ code, qty }) => [code, qty])),
    }),
  }
}

let backend: TestBackend
let tills: Awaited<ReturnType<typeof openPage>>[]

beforeAll(async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  backend = await testBackend()
  // Signed up once for all tests. The tables emptied below don't include the users, and the stock
  // takes its tenant from them.
  await backend.client().auth.signUp({ email: EMAIL, password: PASSWORD })
})
beforeEach(async () => {
  // The counters are emptied too, as the tests expect numbers to begin at 000001.
  await backend.db.exec('truncate invoices, invoice_notes, cashbox, inventory, stock_serials, voucher_counters cascade')
  // One user crossed with two values makes two rows: LAST without tracking and PHONE tracked by
  // serial number, one piece of each.
  await backend.db.query(
    `insert into inventory (tenant_id, code, name, qty, tracking)
     select id, code, code, 1, tracking from auth.users, (values ('LAST', null), ('PHONE', 'serial')) i (code, tracking)`,
  )
  // Opened one after the other, because the module reset and the stubbed `window` are global and
  // two openings at once would mix.
  tills = [await openPage(backend), await openPage(backend)]
})
// The `?.` covers a setup that failed before there was a backend.
afterAll(() => backend?.close())

/**
 * A cash sale of one piece at 100 with 15 % tax, so 115 in total. The number is null because
 * posting assigns it, and `changes` come last to override any field.
 */
const sale = (changes: Partial<NewRow<'invoices'>> = {}): NewRow<'invoices'> => ({
  number: null,
  date: '2026-05-01',
  customer_name: 'نورة',
  items: [
    {
      ...{ id: 'l1', item_code: 'LAST', description: 'Last piece', qty: '1', unit_price: 100, tax_rate: 15 },
      ...{ discount_type: 'amount', discount_value: 0 },
    },
  ],
  discount_type: 'amount',
  discount_value: 0,
  total: 115,
  vat_total: 15,
  payment_method: 'cash',
  payment_ref: '',
  due_date: '',
  status: 'active',
  ...changes,
})

test('two tills that sell the last piece at the same moment both count', async () => {
  expect(await Promise.all(tills.map(till => till.addInvoice(sale())))).toEqual([undefined, undefined])
  // Two numbers from both tills together mean that each page shows just its own sale until it
  // refreshes.
  const numbers = tills.flatMap(till => till.rows().invoices.map(({ number }) => number))
  expect(numbers.sort()).toEqual(['INV-000001', 'INV-000002'])
  // The slower of the two has seen both sales.
  expect(Math.min(...tills.map(till => till.rows().stock.LAST))).toBe(-1)

  await Promise.all(tills.map(till => till.refresh()))
  expect(tills[0].rows()).toEqual(tills[1].rows())
  expect(tills[0].rows()).toMatchObject({
    stock: { LAST: -1 },
    cash: expect.arrayContaining(numbers.map(number => [`فاتورة مبيعات ${number}`, 115])),
  })
})

test('an invoice whose answer got lost is stored once', async () => {
  const [till, other] = tills
  // The id is fixed here, so the second attempt sends the same invoice and not a new one.
  const invoice = sale({ id: crypto.randomUUID() })
  const send = globalThis.fetch
  // The request reaches the backend and is carried out, and only then does the page see a network
  // failure.
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    await send(...request)
    throw new TypeError('Failed to fetch')
  })
  expect(await till.addInvoice(invoice)).toBe(false)
  vi.stubGlobal('fetch', send)
  // The backend has the sale by now, but the page must show none of it: no invoice, no cash and
  // the piece still in stock.
  expect(till.rows()).toMatchObject({ invoices: [], cash: [], stock: { LAST: 1 } })
  expect(till.toasts).toEqual([expect.stringContaining('لا يوجد اتصال بالإنترنت')])

  expect(await till.addInvoice(invoice)).toBeUndefined()
  const seen = till.rows()
  // Stock is 0 and not -1, and the cash book has one entry, so the second attempt did not count
  // again.
  expect(seen).toMatchObject({ cash: [['فاتورة مبيعات INV-000001', 115]], stock: { LAST: 0 } })
  await till.refresh()
  expect(till.rows()).toEqual(seen)

  // A page that changed it after the answer got lost is refused, and shows what is stored.
  expect(await other.addInvoice({ ...invoice, customer_name: 'سارة' })).toBe(false)
  await vi.waitFor(() => expect(other.rows()).toEqual(seen))
})

test('a serial number that is not on record is told, and the invoice stands', async () => {
  const [till] = tills
  const [line] = sale().items
  // The table of serial numbers was emptied, so SN1 is unknown. The piece still leaves the stock,
  // from 1 to 0.
  expect(await till.addInvoice(sale({ items: [{ ...line, item_code: 'PHONE', serial_no: 'SN1' }] }))).toBeUndefined()
  await vi.waitFor(() => expect(till.toasts).toEqual(['تنبيه: راجع الدفعات/الأرقام التسلسلية (serial SN1)']))
  expect(till.rows()).toMatchObject({ stock: { PHONE: 0 } })
})

test('a note counts at the rate of its invoice, and only as often as the invoice allows', async () => {
  const [till, other] = tills
  // 115 dollars at 3.75 are 431.25 riyals.
  const dollars = {
    ...{ currency_code: 'USD', functional_currency_code: 'SAR', exchange_rate: 3.75 },
    ...{ exchange_rate_date: '2026-05-01', exchange_rate_source: 'manual', total_functional: 431.25 },
  }
  await till.addInvoice(sale(dollars))
  const [invoice] = till.rows().invoices
  const note = {
    ...{ type: 'credit' as const, date: '2026-05-02', reason: 'Returned', number: null, items: invoice.items },
    ...{ subtotal: 100, vat: 15, total: 115 },
  }
  // A copy of the invoice without its rate is refused. It uses up no number, as the next note is
  // still CN-000001.
  expect(await till.addInvoiceNote({ ...invoice, exchange_rate: null }, note)).toBeNull()
  // Both pages credit the whole invoice at once, and one of them must get null. The tax of the
  // other is 15 × 3.75 = 56.25.
  const answers = await Promise.all([till, other].map(page => page.addInvoiceNote(invoice, note)))
  expect(answers.filter(Boolean)).toMatchObject([{ number: 'CN-000001', vat_total: 15, vat_total_functional: 56.25 }])
  await till.refresh()
  expect(till.rows()).toMatchObject({
    stock: { LAST: 1 },
    cash: [
      ['إشعار دائن CN-000001 — مرتبط بالفاتورة INV-000001', -431.25],
      ['فاتورة مبيعات INV-000001', 431.25],
    ],
  })
})

test.each([
  ['riyals', 'SAR', ''],
  ['dollars', 'USD', '3.7512'],
  ['yen', 'JPY', '0.0251'],
])('what was sold in %s and came back piece by piece leaves nothing in the cash book', async (_, currency, rate) => {
  const [till] = tills
  // The rounds pile up in one till, with 1 to 8 % discount. The first sells three pieces at 79.19
  // and two at 226.48.
  for (let at = 1; at <= 8; at++) {
    // Prices and discounts that no piece shares evenly.
    const items = [3, 2].map((qty, line) => ({
      ...{ ...sale().items[0], id: `${line}`, qty, unit_price: ((at * 7919 + line * 104_729) % 90_000) / 100 },
      ...(line && { vat_category: 'Z' as const }),
    }))
    const { subtotal, invoiceDiscount, vat, total } = invoiceTotals(items, 'percent', at)
    await till.addInvoice({
      ...sale({ items, subtotal, discount_total: invoiceDiscount, vat_total: vat, total }),
      ...{ discount_type: 'percent', discount_value: at },
      ...fxFieldsFor({ ...emptyFxState(), currency, rate }, '2026-05-01', { vat, total }),
    })
    // Relies on the newest invoice standing first.
    const [invoice] = till.rows().invoices
    // Quantities of 3 and 2 become five notes of one piece. The notes are read anew for each, so
    // the amounts take account of those just saved.
    for (const piece of items.flatMap(line => Array(line.qty).fill({ ...line, qty: 1 }))) {
      const { vat, ...amounts } = creditedAmounts(invoice, till.rows().notes, [piece])
      const saved = await till.addInvoiceNote(invoice, {
        type: 'credit',
        date: '2026-05-02',
        reason: 'Back',
        number: null,
        vat,
        ...amounts,
      })
      // The page showed what the server makes of it.
      expect(saved).toMatchObject({ ...amounts, vat_total: vat })
    }
    const { cash, stock, notes } = till.rows()
    // Sums over all rounds so far, so a remainder from any of them would show. The tolerance is
    // for floating-point addition.
    expect(cash.reduce((sum, [, amount]) => sum + Number(amount), 0)).toBeCloseTo(0, 5)
    expect(invoiceListRow(invoice, notesByInvoice(notes), key => key)).toMatchObject({
      status: 'canceled',
      after: expect.closeTo(0),
    })
    // Five pieces went out and five came back, which leaves the one from the start.
    expect(stock.LAST).toBe(1)
  }
})
