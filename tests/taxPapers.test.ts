import { randomUUID } from 'node:crypto'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PGlite } from '../backend/database'
import { testDatabase } from '../backend/testing'
import type { InvoiceNote, PosShift, SalesInvoice } from '../src/foundation/backend/schema'
import { qrSvg } from '../src/foundation/tax/qrSvg'
import { addDays, todayISO } from '../src/foundation/text/dates'
import { platformInvoiceCode, platformInvoiceHtml } from '../src/owner/books/invoices/printPlatformInvoice'
import type { ListedInvoice } from '../src/owner/books/jsonColumns'
import { addCartLine, cartTotals, emptyCart, type SaleItem, settlePayment } from '../src/pos/offlineOutbox/cart'
import { buildSale } from '../src/pos/offlineOutbox/posInvoice'
import { type ReceiptModel, receiptQrValue } from '../src/pos/offlineOutbox/receipt'
import { receiptHtml } from '../src/pos/offlineOutbox/receiptHtml'
import { invoiceDetails } from '../src/sales/invoiceView/invoiceDetails'
import { issueTime } from '../src/sales/issueTime'
import { invoiceDocHtml } from '../src/sales/paper/invoiceDocument'
import { noteDocument } from '../src/sales/paper/noteDocument'
import { newOperator, newOwner, type User } from '../supabase/callers'
import { openShelf } from '../supabase/tests/ecommerce/onlineOrders'
import { launchChromium } from './chromium'
import { readQr } from './readQr'

// Each tax document that the company issues, from every place that issues them, is read back from its paper.

const SELLER = {
  company_name: 'شركة نجد',
  tax_number: '310122393500003',
  cr_number: '1010101010',
  address: 'العليا، الرياض',
}
const BUYER = { name: 'مؤسسة النور', code: 'C-7', tax_number: '311111111111113', address: 'الملز' }
const TITLES = {
  standard: ['فاتورة ضريبية', 'Tax Invoice'],
  simplified: ['فاتورة ضريبية مبسطة', 'Simplified Tax Invoice'],
  credit: ['إشعار دائن', 'Credit Note'],
  debit: ['إشعار مدين', 'Debit Note'],
}
const ROWS = {
  taxable: 'Total taxable amount',
  exempt: 'Exempt',
  out: 'Out of scope',
  vat: 'Total VAT',
  total: 'Total due',
  riyalVat: 'VAT in SAR',
  riyals: 'Document equivalent in Saudi riyals',
}
type Amounts = Partial<Record<keyof typeof ROWS, number>>

const line = (id: string, unit_price: number, vat_category: string) => ({
  ...{ id, description: `Goods ${id}`, qty: 1, unit_price, vat_category, tax_rate: vat_category === 'S' ? 15 : 0 },
})
const ALL_KINDS = [line('s', 100, 'S'), line('z', 200, 'Z'), line('e', 50, 'E'), line('o', 30, 'O')]
const ALL_AMOUNTS: Amounts = { taxable: 300, exempt: 50, out: 30, vat: 15, total: 395 }
const DOLLARS = {
  ...{ currency_code: 'USD', functional_currency_code: 'SAR', exchange_rate: 3.75, exchange_rate_date: '2026-01-05' },
}

let db: PGlite
let owner: User
let browser: Browser
let page: Page
beforeAll(async () => {
  db = await testDatabase()
  browser = await launchChromium()
  page = await browser.newPage({ deviceScaleFactor: 3 })
  await page.emulateMedia({ media: 'print' })
  owner = await newOwner(db)
  await owner.query('insert into settings (company_name, tax_number, cr_number, address) values ($1, $2, $3, $4)', [
    ...Object.values(SELLER),
  ])
  await owner.query('insert into customers (name, code, tax_number, national_address) values ($1, $2, $3, $4)', [
    ...Object.values(BUYER),
  ])
})
afterAll(async () => {
  await browser.close()
  await db.close()
})

const rowOf = async <Row>(table: string, where: string, value: unknown) =>
  (await owner.query<{ row: Row }>(`select to_jsonb(t) as row from ${table} as t where ${where} = $1`, [value]))[0].row

async function issue(changes: object): Promise<SalesInvoice> {
  const id = randomUUID()
  const invoice = { id, date: todayISO(), customer_name: BUYER.name, items: ALL_KINDS, payment_method: 'credit' }
  await owner.query('select post_invoice($1)', [{ ...invoice, ...changes }])
  return rowOf('invoices', 'id', id)
}

async function correct(invoice: SalesInvoice, type: 'credit' | 'debit', items: object[], date = todayISO()) {
  const id = randomUUID()
  const note = { id, invoice_id: invoice.id, type, date, reason: 'Agreed', items }
  await owner.query('select post_invoice_note($1)', [note])
  return rowOf<InvoiceNote>('invoice_notes', 'id', id)
}

async function bill(): Promise<SalesInvoice> {
  const { id } = await rowOf<{ id: string }>('customers', 'name', BUYER.name)
  const stale = { customer_tax_number: '300000000000003', customer_address: 'Moved' }
  await owner.query(
    `insert into recurring_invoices (id, title, frequency, start_date, items, customer_id, customer_name,
       customer_tax_number, customer_address)
     values ('rent', 'Rent', 'monthly', $1, $2, $3, $4, $5, $6)`,
    [todayISO(), ALL_KINDS, id, BUYER.name, stale.customer_tax_number, stale.customer_address],
  )
  await owner.query("select recurring_issue_now('rent')")
  return rowOf('invoices', 'payment_ref', `RECUR:rent:${todayISO()}`)
}

async function sell(customer: string, offlineSince?: Date) {
  const item: SaleItem = {
    id: 'tea',
    code: 'TEA',
    name: 'Tea',
    barcode: null,
    sale_price: 10,
    qty: 99,
    asset_category: null,
    tracking: null,
  }
  await owner.query(
    "insert into inventory (id, code, name, qty, sale_price) values ('tea', 'TEA', 'Tea', 99, 10) on conflict do nothing",
  )
  const [{ shift }] = await owner.query<{ shift: PosShift }>(
    "select to_jsonb(shift) as shift from pos_open_shift($1, 'Sami', 0, null) as shift",
    [randomUUID()],
  )
  if (offlineSince)
    await db.query("update pos_shifts set opened_at = now() - interval '3 days' where id = $1", [shift.id])
  const cart = { ...addCartLine(emptyCart(), item, 10), customer }
  const paid = settlePayment({ total: cartTotals(cart).total, cash: 200 })
  if (!paid.ok) throw new Error(paid.error)
  const customers = [await rowOf<never>('customers', 'name', BUYER.name)]
  const place = { shift, cashier: 'Sami', customers, settings: SELLER, numbering: true }
  const sale = buildSale(cart, paid, place, randomUUID(), offlineSince)
  const late = offlineSince && {
    ...{ offline: true, device_id: 'D', offline_at: offlineSince.toISOString(), provisional_no: 'OFF-D-1' },
  }
  const [{ sold }] = await owner.query<{ sold: { invoice: SalesInvoice; sale: { receipt: ReceiptModel } } }>(
    'select pos_checkout($1) as sold',
    [{ ...sale, ...late }],
  )
  await owner.query('select pos_close_shift($1, 0)', [shift.id])
  return { invoice: sold.invoice, receipt: sold.sale.receipt, handedOver: sale.receipt }
}

/** The fields of the code on a paper. */
async function codeOf(): Promise<string[]> {
  const bytes = Buffer.from((await readQr(page, await page.locator('.qr').screenshot())) ?? '', 'base64')
  const fields: string[] = []
  for (let at = 0; at < bytes.length; at += 2 + bytes[at + 1]) {
    fields.push(bytes.subarray(at + 2, at + 2 + bytes[at + 1]).toString())
  }
  return fields
}

/** What stands on a paper, with the amounts at its foot. */
async function read(html: string, width = 718) {
  await page.setViewportSize({ width, height: 400 })
  await page.setContent(html)
  const plain = (text: string) => text.replace(/\s+/g, ' ').trim()
  const text = plain(await page.locator('body').innerText())
  const rows = (await page.locator('.sum tr, .row').allInnerTexts()).map(plain)
  const amountOf = (label: string) => {
    const amounts = rows.find(row => row.includes(label))?.match(/-?[\d,]+\.\d\d/g)
    return amounts ? Number(amounts.at(-1)?.replaceAll(',', '')) : undefined
  }
  return { text, amountOf, code: await codeOf() }
}

/** What the papers of each document, known by its number, say that is to be declared: its total and its VAT in riyals. */
const declared = new Map<string | null, [total: number, vat: number]>()

/** Reads all papers of a document: on a sheet and, where that may be, on rolls, in both languages. */
async function papersOf(document: SalesInvoice | InvoiceNote, of?: SalesInvoice) {
  // Whoever prints it has corrected the company's details since.
  const settings = { ...SELLER, company_name: 'Renamed', tax_number: '399999999999993' }
  const { qrHtml, issuedAt, kind } = invoiceDetails(document as SalesInvoice, settings)
  const isNote = 'invoice_id' in document
  const papers = []
  for (const lang of ['ar', 'en'] as const) {
    const view = { lang, settings, qrHtml, issuedAtText: issuedAt }
    for (const [layout, width] of [
      ['classic', 718],
      ['thermal80', 287],
      ['thermal58', 204],
    ] as const) {
      const onSheet = layout === 'classic'
      if (!onSheet && (isNote || kind === 'standard')) continue
      const html = isNote
        ? noteDocument(layout, { ...view, note: document, invoice: of })
        : invoiceDocHtml(layout, { ...view, invoice: document })
      papers.push({ onSheet, ...(await read(html, width)) })
    }
  }
  const [{ amountOf }] = papers
  const total = amountOf(ROWS.riyals) ?? amountOf(ROWS.total) ?? Number.NaN
  const vat = amountOf(ROWS.riyalVat) ?? amountOf(ROWS.vat) ?? Number.NaN
  declared.set(document.number, [total, total < 0 ? -vat : vat])
  return papers
}

interface Printed {
  title: keyof typeof TITLES
  buyer: string[]
  goods: string[]
  amounts: Amounts
}

const KNOWN = [BUYER.name, BUYER.tax_number, BUYER.address]
const SOURCES: [string, () => Promise<[document: SalesInvoice | InvoiceNote, of?: SalesInvoice]>, Printed][] = [
  [
    'an invoice by the form',
    async () => [await issue({})],
    { title: 'standard', buyer: KNOWN, goods: ['Goods s', 'Goods o'], amounts: ALL_AMOUNTS },
  ],
  [
    'one in dollars, to somebody without a VAT number',
    async () => [await issue({ ...DOLLARS, customer_name: 'Walk-in' })],
    {
      ...{ title: 'simplified', buyer: ['Walk-in'], goods: ['Goods e'] },
      amounts: { ...ALL_AMOUNTS, riyalVat: 56.25, riyals: 1481.25 },
    },
  ],
  [
    'one whose buyer’s VAT number was emptied',
    async () => [await issue({ customer_tax_number: '' })],
    { title: 'simplified', buyer: [BUYER.name], goods: ['Goods z'], amounts: ALL_AMOUNTS },
  ],
  [
    'a recurring one, whose buyer has moved since',
    async () => [await bill()],
    { title: 'standard', buyer: KNOWN, goods: ['Goods s'], amounts: ALL_AMOUNTS },
  ],
  [
    'the invoice of an online order',
    async () => {
      const shop = await openShelf(db, owner)
      const order = await shop.receive({ [(await shop.offer(115)).id]: 1 }, { customer_name: 'Sara' })
      await shop.steps(['ecom_accept_order', order], ['ecom_set_fulfilment', order, 'delivered'])
      const { invoice_id } = await shop.money(order)
      return [await rowOf('invoices', 'id', invoice_id)]
    },
    { title: 'simplified', buyer: ['Sara'], goods: ['Cup'], amounts: { taxable: 100, vat: 15, total: 115 } },
  ],
  [
    'what was given back of one',
    async () => {
      const shop = await openShelf(db, owner)
      const order = await shop.receive({ [(await shop.offer(115)).id]: 2 }, { customer_name: 'Sara' })
      await shop.steps(
        ['ecom_accept_order', order],
        ['ecom_set_payment', order, 230, 'card', 'tap', 0, 'paid'],
        ['ecom_set_fulfilment', order, 'delivered'],
        ['ecom_refund_order', randomUUID(), order, 23, 'Scratched', false],
      )
      const invoice = await rowOf<SalesInvoice>('invoices', 'id', (await shop.money(order)).invoice_id)
      return [await rowOf('invoice_notes', 'invoice_id', invoice.id), invoice]
    },
    { title: 'credit', buyer: ['Sara'], goods: ['Scratched'], amounts: { taxable: 20, vat: 3, total: -23 } },
  ],
  [
    'a credit note in dollars',
    async () => {
      const invoice = await issue(DOLLARS)
      return [await correct(invoice, 'credit', ALL_KINDS), invoice]
    },
    {
      ...{ title: 'credit', buyer: KNOWN, goods: ['Goods s', 'Goods o'] },
      amounts: { ...ALL_AMOUNTS, total: -395, riyalVat: 56.25, riyals: -1481.25 },
    },
  ],
  [
    'a debit note',
    async () => {
      const invoice = await issue({})
      return [await correct(invoice, 'debit', [line('x', 40, 'S')]), invoice]
    },
    { title: 'debit', buyer: KNOWN, goods: ['Goods x'], amounts: { taxable: 40, vat: 6, total: 46 } },
  ],
]

test.each(SOURCES)('%s says on paper all that the authority asks for', async (_, make, expected) => {
  const { title, buyer, goods, amounts } = expected
  const [document, of] = await make()
  if (of) await papersOf(of)
  for (const { onSheet, text, amountOf, code } of await papersOf(document, of)) {
    const seller = [SELLER.company_name, SELLER.tax_number, SELLER.address]
    const parties = [...seller, ...buyer.filter(part => onSheet || part !== BUYER.address)]
    for (const part of [...TITLES[title], ...parties, ...goods, document.number]) expect(text).toContain(part)
    expect(text).not.toContain('Renamed')
    for (const key of Object.keys(ROWS) as (keyof Amounts)[]) {
      // On a roll these two stand by other names.
      if (onSheet || (key !== 'vat' && key !== 'total')) expect(amountOf(ROWS[key]), key).toBe(amounts[key])
    }
    const [total, vat] = [document.total, document.vat_total].map(amount => Number(amount).toFixed(2))
    expect(code).toEqual([SELLER.company_name, SELLER.tax_number, issueTime(document).toISOString(), total, vat])
  }
})

test.each([
  ['at once', '', 'simplified', undefined],
  ['at once', BUYER.name, 'standard', undefined],
  ['after two days without a network', '', 'simplified', 2],
  ['after two days without a network', BUYER.name, 'standard', 2],
] as const)('a sale that the till sends %s to “%s” is one document', async (_, customer, title, days) => {
  const since = days && new Date(Date.now() - days * 86_400_000)
  const { invoice, receipt, handedOver } = await sell(customer, since)
  if (since) expect(receipt).toMatchObject({ shown: handedOver.shown, timestamp: since.toISOString() })
  const papers: { text: string; code: string[] }[] = await papersOf(invoice)
  for (const lang of ['ar', 'en'] as const) {
    papers.push(await read(receiptHtml(receipt, { lang, qrSvg: qrSvg(receiptQrValue(receipt), 128) }), 287))
  }
  for (const { text, code } of papers) {
    const buyer = customer ? [BUYER.name, BUYER.tax_number] : []
    for (const part of [...TITLES[title], SELLER.company_name, ...buyer, 'Tea', invoice.number]) {
      expect(text).toContain(part)
    }
    expect(code).toEqual([SELLER.company_name, SELLER.tax_number, receipt.timestamp, '115.00', '15.00'])
  }
})

test('the operator’s invoices name both parties, and so do their credit notes', async () => {
  const operator = await newOperator(db)
  const [{ email }] = await owner.query<{ email: string }>('select auth.email() as email')
  await db.query(
    `update tenant_companies
     set company_name = $2, zatca_vat_number = $3, zatca_cr_number = '2020', zatca_registered_address = $4 where email = $1`,
    [email, BUYER.name, BUYER.tax_number, BUYER.address],
  )
  const seller = { name_ar: 'شركة المشغل', name_en: 'Operator', vat_number: SELLER.tax_number, cr_number: '3030' }
  const id = randomUUID()
  const draft = { id, issue_date: todayISO(), customer_email: email, description: 'Service' }
  await operator.query('select platform_issue_invoice($1, 100, false, $2)', [draft, seller])
  await operator.query("select platform_credit_invoice($1, $2, $3, 115, 'Stopped')", [randomUUID(), id, todayISO()])
  const documents = await operator.query<{ row: ListedInvoice }>(
    "select to_jsonb(i) || jsonb_build_object('credited', 0, 'original_number', null) as row from platform_invoices as i",
  )
  expect(documents).toHaveLength(2)
  for (const { row } of documents) {
    for (const lang of ['ar', 'en'] as const) {
      await page.setContent(platformInvoiceHtml(row, lang, `<i class="qr">${qrSvg(platformInvoiceCode(row), 96)}</i>`))
      const text = await page.locator('body').innerText()
      const titles = row.kind === 'invoice' ? ['فاتورة ضريبية', 'Tax invoice'] : ['إشعار دائن', 'Credit note']
      const parties = [seller.name_ar, seller.vat_number, BUYER.name, BUYER.tax_number, '2020', BUYER.address]
      for (const part of [...titles, ...parties, '100.00', '15.00', '115.00', row.number]) expect(text).toContain(part)
      expect(await codeOf()).toEqual([seller.name_ar, seller.vat_number, `${todayISO()}T00:00:00Z`, '115.00', '15.00'])
    }
  }
})

const vatReturn = async (from: string, to: string) => {
  const [{ figures }] = await owner.query<{ figures: { salesTotal: number; outputVat: number } }>(
    'select vat_return($1, $2) as figures',
    [from, to],
  )
  return [figures.salesTotal, figures.outputVat]
}

test('the return declares what the papers say', async () => {
  const sum = (at: 0 | 1) => [...declared.values()].reduce((sum, amounts) => sum + amounts[at], 0)
  expect(await vatReturn(addDays(-3), todayISO())).toEqual([sum(0), sum(1)])
})

test.each([
  ['on its own day leaves no VAT in either quarter', '2025-12-31', [0, 0], [0, 0]],
  ['later takes it back in the later one', '2026-01-05', [395, 15], [-395, -15]],
])('a cancellation over the turn of a quarter %s', async (_, cancelled, before, after) => {
  owner = await newOwner(db)
  await correct(await issue({ date: '2025-12-31' }), 'credit', ALL_KINDS, cancelled)
  expect(await vatReturn('2025-10-01', '2025-12-31')).toEqual(before)
  expect(await vatReturn('2026-01-01', '2026-03-31')).toEqual(after)
})
