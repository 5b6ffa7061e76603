import { inflateSync } from 'node:zlib'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { voucherPaper } from '../src/accounting/vouchers/printVoucher'
import { invoiceTotals } from '../src/foundation/tax/invoiceMaths'
import { isThermalLayout, PRINT_DOC_KINDS, PRINT_LAYOUTS, type PrintLayout } from '../src/foundation/tax/printLayouts'
import { qrSvg } from '../src/foundation/tax/qrSvg'
import { zatcaQrValue } from '../src/foundation/tax/zatcaQr'
import type { Lang } from '../src/foundation/text/language'
import { invoiceDocHtml } from '../src/sales/paper/invoiceDocument'
import { noteDocument } from '../src/sales/paper/noteDocument'
import { launchChromium } from './chromium'
import { readQr } from './readQr'

const MM = 96 / 25.4

/** Paper in millimetres: its width, its length where it has one, and the margins at its sides. */
const PAPER: Record<PrintLayout, { width: number; length?: number; margin: number }> = {
  classic: { width: 210, length: 297, margin: 10 },
  modern: { width: 210, length: 297, margin: 10 },
  slim: { width: 210, length: 297, margin: 10 },
  a5: { width: 148, length: 210, margin: 7 },
  // Whatever the page says, printers leave more than its margins white.
  thermal80: { width: 80, margin: 4 },
  thermal58: { width: 58, margin: 5 },
}

const LONG_NAME =
  'مؤسسة عبدالرحمن بن عبدالعزيز آل عبداللطيف للتجارة العامة والمقاولات والصيانة والخدمات اللوجستية المحدودة'
const LOGO = `data:image/svg+xml;base64,${btoa('<svg xmlns="http://www.w3.org/2000/svg" width="900" height="300"/>')}`
const SETTINGS = { company_name: LONG_NAME, tax_number: '310122393500003', address: LONG_NAME, phone: '+966112345678' }

function invoice(lines: number, price: number) {
  const items = Array.from({ length: lines }, (_, index) => ({
    id: `${index}`,
    item_code: index % 2 ? '6281000012345' : 'A'.repeat(30),
    description: index % 3 ? 'Toner HP-26A' : `${LONG_NAME} ${'x'.repeat(60)}`,
    qty: 1,
    unit_price: price,
    discount_value: index % 2,
  }))
  const { vat, total } = invoiceTotals(items)
  const customer = { customer_name: LONG_NAME, customer_address: LONG_NAME, customer_tax_number: '311111111111113' }
  const payment = { payment_method: 'credit', due_date: '2026-03-16' }
  return { id: 'i', number: 'INV-000123', date: '2026-02-14', items, vat_total: vat, total, ...customer, ...payment }
}

const qrOf = (sale: ReturnType<typeof invoice>) =>
  zatcaQrValue({
    sellerName: SETTINGS.company_name,
    vatNumber: SETTINGS.tax_number,
    timestamp: '2026-02-14T09:30:00.000Z',
    total: sale.total,
    vatTotal: sale.vat_total,
  })

function voucherOf(sale: ReturnType<typeof invoice>, lang: Lang, layout: PrintLayout) {
  const about = { kind: 'receipt', method: 'cash', status: 'issued', ref: null, purpose: LONG_NAME } as const
  const party = { party_name: LONG_NAME, party_tax_number: sale.customer_tax_number }
  return voucherPaper(
    { ...about, ...party, number: 'RV-1', date: sale.date, amount: sale.total },
    SETTINGS,
    lang,
    layout,
  )
}

function documentHtml(kind: string, layout: PrintLayout, lang: Lang, sale: ReturnType<typeof invoice>): string {
  if (kind === 'voucher') return voucherOf(sale, lang, layout)
  const view = {
    lang,
    settings: { ...SETTINGS, logo: sale.items.length > 1 ? LOGO : null },
    qrHtml: qrSvg(qrOf(sale), 90),
    issuedAtText: '2026-02-14 12:30:00 (GMT+3)',
    invoice: sale,
  }
  const note = { ...sale, type: 'credit', invoice_id: 'i', reason: LONG_NAME }
  return kind === 'note' ? noteDocument(layout, { ...view, note }) : invoiceDocHtml(layout, { ...view, notes: [note] })
}

let browser: Browser
let page: Page

beforeAll(async () => {
  browser = await launchChromium()
  page = await browser.newPage({ deviceScaleFactor: 3 })
  await page.emulateMedia({ media: 'print' })
})
afterAll(() => browser.close())

/** Lays a document out as wide as its paper leaves room. */
async function layOut(html: string, layout: PrintLayout) {
  const { width, margin } = PAPER[layout]
  await page.setViewportSize({ width: Math.floor((width - 2 * margin) * MM), height: 400 })
  await page.setContent(html)
}

const KINDS = (['invoice', 'note'] as const).flatMap(kind =>
  PRINT_DOC_KINDS[kind].layouts.map((layout): [typeof kind, PrintLayout] => [kind, layout]),
)

const ON_ROLLS = PRINT_DOC_KINDS.voucher.layouts.filter(isThermalLayout).map(layout => ['voucher', layout] as const)

test.each([...KINDS, ...ON_ROLLS])('nothing on a printed %s in %s is wider than its paper', async (kind, layout) => {
  for (const lang of ['ar', 'en'] as const) {
    for (const sale of [invoice(1, 35), invoice(60, 35_000), invoice(3, 1_234_567.89)]) {
      await layOut(documentHtml(kind, layout, lang, sale), layout)
      const beyond = await page.evaluate(() =>
        [...document.body.querySelectorAll('*')]
          .filter(element => {
            const { left, right } = element.getBoundingClientRect()
            return left < -1 || right > innerWidth + 1
          })
          .map(element => element.outerHTML.slice(0, 200)),
      )
      expect(beyond, `${lang}, ${sale.items.length} lines`).toEqual([])
    }
  }
})

test.each(KINDS)('the code on a printed %s in %s gives back its value', async (kind, layout) => {
  const sale = invoice(1, 35)
  await layOut(documentHtml(kind, layout, 'ar', sale), layout)
  const picture = await page.locator(isThermalLayout(layout) ? 'body' : '.head').screenshot()
  expect(await readQr(page, picture)).toBe(qrOf(sale))
})

test.each(['invoice', 'note'])('the ink-saving layout fills nothing on an %s', async kind => {
  await layOut(documentHtml(kind, 'slim', 'ar', invoice(3, 35)), 'slim')
  const filled = await page.evaluate(() =>
    [...document.body.querySelectorAll('*')]
      .filter(element => getComputedStyle(element).backgroundColor !== 'rgba(0, 0, 0, 0)')
      .map(element => element.outerHTML.slice(0, 200)),
  )
  expect(filled).toEqual([])
})

/** The pages of a PDF by Chromium: their size in millimetres, and what is drawn on them. */
function pagesOf(pdf: Buffer) {
  const source = pdf.toString('latin1')
  return [...source.matchAll(/\/Type \/Page\n.*?>>\nendobj/gs)].map(([entry]) => {
    const [width, length] = /\/MediaBox \[0 0 ([\d.]+) ([\d.]+)\]/.exec(entry)!.slice(1).map(Number)
    const content = source.indexOf(`\n${/\/Contents (\d+) 0 R/.exec(entry)![1]} 0 obj`)
    const start = source.indexOf('stream\n', content) + 'stream\n'.length
    const drawn = inflateSync(pdf.subarray(start, source.indexOf('\nendstream', start))).toString('latin1')
    return { width: Math.round((width / 72) * 25.4), length: Math.round((length / 72) * 25.4), drawn }
  })
}

test.each(KINDS.filter(([, layout]) => !isThermalLayout(layout)))(
  'the totals of an %s in %s stand whole on its last page, with the last lines, however full that before it is',
  async (kind, layout) => {
    const [line] = invoice(2, 35).items.slice(1)
    for (const lines of layout === 'a5' ? [29, 31, 33, 35] : [19, 26, 62, 64, 66, 68]) {
      const sale = { ...invoice(1, 35), items: Array.from({ length: lines }, () => ({ ...line, item_code: 'A' })) }
      await page.setContent(documentHtml(kind, layout, 'ar', sale))
      await page.evaluate(() => {
        for (const cell of document.querySelectorAll('.sum td:first-child')) cell.textContent = 'TOTALS'
      })
      const pdf = await getDocument({ data: new Uint8Array(await page.pdf({ preferCSSPageSize: true })) }).promise
      const holding = []
      for (let number = 1; number <= pdf.numPages; number++) {
        const { items } = await (await pdf.getPage(number)).getTextContent()
        const text = items.map(item => ('str' in item ? item.str : '')).join()
        if (text.includes('TOTALS')) holding.push([number, text.includes('Toner')])
      }
      expect(holding, `${lines} lines`).toEqual([[pdf.numPages, true]])
    }
  },
)

test.each(Object.keys(PRINT_LAYOUTS) as PrintLayout[])(
  'sixty lines in %s fill pages of the right paper',
  async layout => {
    await page.setContent(documentHtml('invoice', layout, 'ar', invoice(60, 35)))
    const pages = pagesOf(await page.pdf({ preferCSSPageSize: true, printBackground: true }))
    const { width, length } = PAPER[layout]
    expect(new Set(pages.map(printed => printed.width))).toEqual(new Set([width]))
    if (length) {
      expect(new Set(pages.map(printed => printed.length))).toEqual(new Set([length]))
      expect(pages.length).toBeGreaterThan(2)
    } else {
      expect(pages).toHaveLength(1)
    }
    if (layout === 'classic') {
      // The second page holds nothing but lines, so this blue can only be their repeated header.
      expect(pages[1].drawn).toMatch(/\.058\d* \.321\d* \.729\d* rg/)
    }
  },
)
