import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestBackend, testBackend } from '../../../backend/testing'
import type { InvoiceNote, SalesInvoice } from '../../../src/foundation/backend/schema'
import { inRange } from '../../../src/foundation/lists/filters/periods'
import { matchesSearch } from '../../../src/foundation/lists/filters/recordSearch'
import { listSummary } from '../../../src/foundation/lists/listSummary'
import { accountOf, accountsAsked } from '../../../src/foundation/lists/partyAccounts'
import { type InvoiceFilter, type InvoicePage, pageFilterParams } from '../../../src/foundation/reference/invoicePaging'
import { functionalAmountOf } from '../../../src/foundation/tax/currency'
import {
  fromServerInvoiceRow,
  invoiceListRow,
  notesByInvoice,
  shownStatus,
} from '../../../src/sales/invoiceList/invoiceListRows'
import { countedInvoice } from '../../../src/sales/invoiceNote/invoiceNotes'

// The list works out small companies' figures in the page and large ones' on the server: here both do.

const CUSTOMERS = ['شركة الأفق', 'Éclair 100%', 'O_Neil', 'مؤسسة النور', 'Café', '', 'Last']
// Two have one name, and one had another before.
const REGISTERED = [
  { id: 'neil-1', name: 'O_Neil', code: 'C-1' },
  { id: 'neil-2', name: 'O_Neil', code: 'C-2' },
  { id: 'cafe', name: 'Bistro', code: 'C-3' },
]
const KNOWN: Record<number, Partial<SalesInvoice>> = {
  2: { customer_id: 'cafe', customer_code: 'C-3', customer_name: 'Bistro' },
  3: { customer_id: 'neil-1', customer_code: 'C-1' },
  4: { customer_id: 'neil-2', customer_code: 'C-2' },
  5: { customer_id: 'cafe', customer_code: 'C-3' },
}
const METHODS = ['cash', 'bank', 'credit', 'card', null] as const
const INVOICES = 420

/** What a row of a foreign currency comes to in riyals. */
const inRiyals = (row: object) => ({
  total_functional: functionalAmountOf(row),
  vat_total_functional: functionalAmountOf(row, 'vat_total'),
})

/** Invoices of many kinds. Their amounts end in odd halalas, and at these rates some in halves of them. */
function invoice(at: number): Partial<SalesInvoice> {
  const total = (((at * 7919) % 90_000) + 101) / 100
  const currency = {
    ...{ currency_code: 'USD', functional_currency_code: 'SAR', exchange_rate: at % 8 ? 3.75 : 0.5 },
    exchange_rate_date: '2026-01-01',
  }
  const amounts = { total, vat_total: at % 13 ? Math.round((total / 115) * 1500) / 100 : null }
  return {
    id: `i${String(at).padStart(3, '0')}`,
    number: at % 60 ? `INV-${1000 + at}` : `فاتورة-${at}`,
    provisional_no: at % 40 ? null : `OFF-D1-${at}`,
    created_at: new Date(Date.UTC(2026, 0, 1) + at * 60_000).toISOString(),
    date: `2026-0${1 + (at % 7)}-${10 + (at % 3)}`,
    customer_name: CUSTOMERS[(at * at) % CUSTOMERS.length],
    ...KNOWN[at % 7],
    payment_method: METHODS[at % METHODS.length],
    status: at % 11 ? 'active' : 'canceled',
    items: [],
    ...amounts,
    ...(at % 4 === 0 && { ...currency, ...inRiyals({ ...currency, ...amounts }) }),
  }
}

/** For some invoices notes that stay just below, reach or just miss the total. */
function notesOf(invoice: SalesInvoice, at: number): Partial<InvoiceNote>[] {
  const { id, total } = invoice
  const part = Math.round(total * 30) / 100
  const amounts: [InvoiceNote['type'], number][][] = [
    [['credit', total]],
    [['credit', Math.round(total * 100 - 1) / 100]],
    [['credit', Math.round(total * 100 - 2) / 100]],
    [
      ['credit', part],
      ['debit', 50.05],
      ['credit', Math.round((total - part) * 100) / 100],
    ],
    [['debit', 0.01]],
    [['credit', part]],
  ]
  return at % 3
    ? []
    : amounts[(at / 3) % amounts.length].map(([type, amount], place) => {
        const note = { total: amount, vat_total: Math.round(amount * 13) / 100 }
        return {
          ...{ id: `${id}-${place}`, invoice_id: id, type, ...note },
          ...{ number: `N-${id}-${place}`, date: '2026-07-01', reason: 'reason', items: [] },
          ...(invoice.currency_code &&
            inRiyals({ ...invoice, ...note, total_functional: null, vat_total_functional: null })),
        }
      })
}

let backend: TestBackend
let owner: SupabaseClient
let invoices: SalesInvoice[]
let notes: InvoiceNote[]
beforeAll(async () => {
  backend = await testBackend()
  owner = await backend.owner()
  const tenant_id = (await owner.auth.getUser()).data.user?.id
  // Clients write documents by procedures alone.
  const service = backend.client(backend.serviceKey)
  const write = async <Row>(table: string, rows: object[]) => {
    const owned = rows.map(row => ({ ...row, tenant_id }))
    await service.from(table).insert(owned, { defaultToNull: false }).throwOnError()
    const { data } = await owner
      .from(table)
      .select()
      .order('created_at', { ascending: false })
      .order('id')
      .throwOnError()
    return data as Row[]
  }
  await write('customers', REGISTERED)
  await owner.from('customers').update({ name: 'Café' }).eq('id', 'cafe').throwOnError()
  invoices = await write(
    'invoices',
    Array.from({ length: INVOICES }, (_, at) => invoice(at)),
  )
  notes = await write('invoice_notes', invoices.flatMap(notesOf))
  // Another company's documents count nowhere.
  const other = await (await backend.owner()).auth.getUser()
  await service
    .from('invoices')
    .insert({ ...invoice(1), id: 'other', tenant_id: other.data.user?.id })
    .throwOnError()
})
afterAll(() => backend.close())

const t = (key: string) => key

function worksOutInThePage(filter: InvoiceFilter) {
  const byInvoice = notesByInvoice(notes)
  const accounts = accountsAsked(invoices, 'customer_name', filter.party ?? '')
  const kept = invoices.filter(
    row =>
      inRange(row.date, filter.range) &&
      matchesSearch(row, filter.q ?? '', { textKeys: ['provisional_no'] }) &&
      (!filter.party || accounts.has(accountOf(row, 'customer_name'))) &&
      (!filter.status || shownStatus(row, byInvoice) === filter.status) &&
      (!filter.method || row.payment_method === filter.method),
  )
  const counted = kept.map(row => countedInvoice(row, byInvoice.get(row.id)))
  const { net, avg, ...summary } = listSummary({ rows: counted, partyKey: 'customer_name' })
  const rows = kept.toSorted((a, b) => (a.date < b.date ? 1 : a.date > b.date ? -1 : 0))
  return { rows: rows.map(row => invoiceListRow(row, byInvoice, t)), summary: { ...summary, rowCount: kept.length } }
}

async function asksTheServer(filter: InvoiceFilter, p_offset = 0, p_limit = 1000) {
  const { data } = await owner.rpc('invoices_page', pageFilterParams(filter, { p_offset, p_limit })).throwOnError()
  const { rows, summary }: InvoicePage = data
  return { rows: rows.map(row => fromServerInvoiceRow(row, t)), summary }
}

const ALWAYS = { from: '', to: '' }

test.each<[string, Partial<InvoiceFilter>, found?: boolean]>([
  ['all', {}],
  ['of a period', { range: { from: '2026-02-11', to: '2026-04-10' } }],
  ['until a day', { range: { from: '', to: '2026-01-10' } }],
  ['active', { status: 'active' }],
  ['returned', { status: 'returned' }],
  ['canceled, by notes or before there were any', { status: 'canceled' }],
  ['on credit', { method: 'credit' }],
  ['of one customer', { party: 'Café' }],
  ['of one customer by the name that he had', { party: 'Bistro' }],
  ['of somebody in no register', { party: 'شركة الأفق' }],
  ['of one of two who have one name', { party: 'neil-2' }],
  ['of a name that two have', { party: 'O_Neil' }],
  ['of nobody', { party: 'Caf' }, false],
  ['found by a name in other letters', { q: ' éclair ' }],
  ['found by a name as many write it', { q: 'شركه الافق' }],
  ['found by a number in Arabic digits', { q: '١٠٠٥' }],
  ['found by what searches elsewhere take as a placeholder', { q: '_' }],
  ['found by a percent sign', { q: '%' }],
  ['found by number', { q: 'inv-10' }],
  ['found by its whole number', { q: ' inv-١٠٠٥ ' }],
  ['found by the end of a prefix and what follows', { q: 'v-100' }],
  ['found by a number that somebody copied with its invisible mark', { q: '\u200fINV-10' }],
  ['found by a number in Arabic letters', { q: 'فاتوره' }],
  ['found by letters after digits', { q: '10-inv' }, false],
  ['found by a blank between marks that don’t count', { q: 'ء ء' }],
  ['found by what a till’s receipt says', { q: 'off-d1' }],
  ['found by an amount', { q: '1,0' }],
  ['found by halalas', { q: '.05' }],
  ['found by everything at once', { range: { from: '2026-02-01' }, status: 'canceled', method: 'cash', q: '9' }],
])('the server lists and sums invoices %s as the page does', async (_, chosen, found = true) => {
  const filter = { range: ALWAYS, ...chosen }
  const expected = worksOutInThePage(filter)
  expect(expected.rows.length > 0).toBe(found)
  expect(await asksTheServer(filter)).toEqual(expected)
  const { series, top, pay, ...folded } = expected.summary
  const question = pageFilterParams(filter, { p_sums: true, p_charts: false })
  expect((await owner.rpc('invoices_page', question).throwOnError()).data.summary).toEqual(folded)
})

test('a renamed customer is one, and two of one name are two', async () => {
  const { rows, summary } = await asksTheServer({ range: ALWAYS })
  expect(summary.top?.map(({ name }) => name).sort()).toEqual(
    ['Café', 'O_Neil (C-1)', 'O_Neil (C-2)', 'Éclair 100%', 'شركة الأفق'].sort(),
  )
  const ofCafe = rows.filter(row => row.customer_id === 'cafe').length
  expect((await asksTheServer({ range: ALWAYS, party: 'Café' })).summary.rowCount).toBe(ofCafe)
})

test('pages follow each other without a gap, and tell what all of them come to', async () => {
  const { rows, summary } = worksOutInThePage({ range: ALWAYS })
  for (const offset of [0, 50, 130, 400, 1000]) {
    expect(await asksTheServer({ range: ALWAYS }, offset, 50)).toEqual({
      rows: rows.slice(offset, offset + 50),
      summary,
    })
  }
})

test('a text that is longer than anything it could be found in is refused', async () => {
  const { error } = await owner.rpc('invoices_page', { p_q: 'أ'.repeat(60_000) })
  expect(error?.message).toBe('search_too_long')
})
