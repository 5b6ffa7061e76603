import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Lang } from '../src/foundation/text/language'
import { type App, openView, PASSWORD, startApp } from './app'
import { readQr } from './readQr'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

const SELLER = {
  company_name: 'مخبز الحي',
  tax_number: '310122393500003',
  address: '7421 طريق الملك فهد، الرياض 12214',
}

async function fill(page: Page, fields: Record<string, string>) {
  for (const [field, value] of Object.entries(fields)) await page.getByTestId(field).fill(value)
}

/** Types a barcode as quickly as a scanner does, however busy this machine is. */
async function scan(page: Page, barcode: string) {
  const keyboard = await page.context().newCDPSession(page)
  const start = Date.now() / 1000
  for (const [at, key] of [...barcode, 'Enter'].entries()) {
    const text = key === 'Enter' ? '\r' : key
    await keyboard.send('Input.dispatchKeyEvent', { type: 'keyDown', key, text, timestamp: start + at * 0.005 })
    await keyboard.send('Input.dispatchKeyEvent', { type: 'keyUp', key })
  }
  await keyboard.detach()
}

async function saveInvoice(page: Page) {
  await page.getByTestId('inv-save').click()
  await page.getByTestId('inv-form').waitFor({ state: 'detached' })
}

const invoiceRow = (page: Page, number: string) => page.getByTestId(/^inv-list-row-/).filter({ hasText: number })

/** What its row says, also in the columns that have no room here. */
const amountsOf = async (page: Page, number: string) =>
  (await invoiceRow(page, number).locator('th, td').allTextContents()).join(' ')

/** Opens an invoice, prints it, and reads the five fields of its code. */
async function printedCode(page: Page, number: string) {
  await invoiceRow(page, number)
    .getByTestId(/^inv-view-/)
    .click()
  const [paper] = await Promise.all([page.waitForEvent('popup'), page.getByTestId('inv-print').click()])
  const code = Buffer.from((await readQr(paper, await paper.screenshot()))!, 'base64')
  await paper.close()
  await page.getByTestId('modal-close').click()
  const fields: string[] = []
  for (let at = 0; at < code.length; at += 2 + code[at + 1])
    fields.push(code.toString('utf8', at + 2, at + 2 + code[at + 1]))
  return fields
}

test.concurrent.each<Lang>(['ar', 'en'])(
  'ten minutes after signing up a shop has sold, printed and taken back, and its books agree (%s)',
  async lang => {
    const page = await app.open({ lang, scale: 3 })
    const email = `shop.${lang}@bakery.test`
    await page.getByTestId('tab-signup').click()
    await fill(page, {
      'reg-fullname': 'سارة العتيبي',
      'reg-company': SELLER.company_name,
      'reg-field': 'مخابز',
      'reg-email': email,
      'reg-phone': '512345678',
      'reg-password': PASSWORD,
    })
    await page.getByTestId('reg-terms').check()
    await page.getByTestId('reg-submit').click()

    await openView(page, 'navgrp_settings', 'settings')
    for (const [field, value] of Object.entries(SELLER)) await page.getByTestId(`settings-${field}`).fill(value)
    await page.getByTestId('settings-save').click()
    await page.locator('[data-toast=success]').waitFor()

    await openView(page, 'navgrp_scm', 'inventory')
    for (const item of [
      { 'item-name': 'خبز', 'item-qty': '10', 'item-sale-price': '4.35', 'inv-barcode': '6281000000017' },
      { 'item-name': 'قهوة', 'item-qty': '5', 'item-sale-price': '20', 'inv-barcode': '6281000000024' },
    ]) {
      await page.getByTestId('inv-new').click()
      await fill(page, item)
      await page.getByTestId('item-save').click()
      await page.getByTestId('item-form').waitFor({ state: 'detached' })
    }

    await openView(page, 'navgrp_sales', 'invoices')
    await page.getByTestId('inv-list-new').click()
    await page.getByTestId('inv-customer').waitFor()
    await page.keyboard.type('ماجد')
    await scan(page, '6281000000017')
    await scan(page, '6281000000024')
    await page.getByTestId('inv-line-0-qty').fill('3')
    await saveInvoice(page)

    await page.getByTestId('inv-list-new').click()
    await fill(page, {
      'inv-customer': 'شركة مرافئ الخليج',
      'inv-buyer-vat': '311111111111113',
      'inv-address': 'جدة 23321',
    })
    await scan(page, '6281000000024')
    await fill(page, { 'inv-line-0-qty': '2', 'inv-discount': '4' })
    await page.getByTestId('inv-payment').selectOption('credit')
    await page.getByTestId('inv-due-date').fill('2030-01-31')
    await saveInvoice(page)

    for (const [number, total, vat] of [
      ['INV-000002', '41.40', '5.40'],
      ['INV-000001', '38.01', '4.96'],
    ]) {
      const [seller, taxNumber, , ...amounts] = await printedCode(page, number)
      expect([seller, taxNumber, ...amounts]).toEqual([SELLER.company_name, SELLER.tax_number, total, vat])
    }

    await invoiceRow(page, 'INV-000001')
      .getByTestId(/^inv-view-/)
      .click()
    await page.getByTestId('inv-note').click()
    await page.getByTestId('note-credit').click()
    await fill(page, { 'note-qty-0': '1', 'note-reason': 'رغيف تالف' })
    await page.getByTestId('note-issue').click()
    await page.getByTestId('note-form').waitFor({ state: 'detached' })
    await page.getByTestId('modal-close').click()

    expect(await amountsOf(page, 'INV-000001')).toContain('33.05 4.96 38.01 33.01')
    const { client } = await app.signedIn(email)
    const { data: stock } = await client.from('inventory').select('name, qty').order('code')
    expect(stock).toEqual([
      { name: 'خبز', qty: 8 },
      { name: 'قهوة', qty: 2 },
    ])
    const { data: cash } = await client.from('cashbox').select('amount').order('created_at')
    expect(cash).toEqual([{ amount: 38.01 }, { amount: -5 }])
  },
)

test.concurrent.each<Lang>(['ar', 'en'])(
  'an invoice in dollars is printed in dollars, and counts in riyals everywhere else (%s)',
  async lang => {
    const { email, client } = await app.user(`exporter.${lang}`)
    await client.from('settings').insert(SELLER).throwOnError()
    await client.from('inventory').insert({ code: 'A1', name: 'تمر', qty: 10, sale_price: 10.01 }).throwOnError()
    const page = await app.openAs(email, { lang, scale: 3 })
    await openView(page, 'navgrp_sales', 'invoices')
    await page.getByTestId('inv-list-new').click()
    await fill(page, { 'inv-customer': 'Omar', 'fx-currency': 'USD', 'fx-rate': '٣٫٧٥', 'inv-line-0-code': 'A1' })
    await page.getByRole('listbox').waitFor()
    await page.keyboard.press('Enter')
    await page.getByTestId('inv-line-0-qty').fill('3')
    await saveInvoice(page)

    // The price of the register is in riyals: 2.67 dollars each, 8.01 and their VAT of 1.20, at 3.75.
    expect(await amountsOf(page, 'INV-000001')).toContain('30.04 4.50 34.54')
    expect((await printedCode(page, 'INV-000001')).slice(3)).toEqual(['9.21', '1.20'])
    const { data: cash } = await client.from('cashbox').select('amount')
    expect(cash).toEqual([{ amount: 34.54 }])
  },
)
