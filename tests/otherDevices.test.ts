/*
 * Checks that screens keep up with changes made elsewhere. In both tests a second client of the
 * same user writes to the backend while a page is open. The first test steers the page's clock and
 * sends focus events by hand to see when a list is read again. The second compares the figures on
 * the home screen before and after invoices are cancelled.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { ltr } from '../src/foundation/text/ltr'
import { type App, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

test('what another device saves shows when a screen opens or the page comes back, beside what is being typed', async () => {
  const { email, client: other } = await app.user('morning')
  const page = await app.openAs(email)
  // Puts the page's timers under the test's control, so that a minute can pass at once.
  await page.clock.install()
  const item = (name: string) => page.getByTestId(/^stock-items-row-/).filter({ hasText: name })
  await openView(page, 'navgrp_scm', 'inventory')
  await page.getByText('No items yet').waitFor()

  await other.from('inventory').insert({ code: 'SKU-001', name: 'Tea' }).throwOnError()
  await page.getByTestId('inv-new').click()
  await page.getByTestId('item-name').fill('Coffee')
  // The list was read only a moment ago, so this return to the page must not fetch it again. Nor
  // may the minute that passes next do so by itself: Tea appears after the second focus event.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')))
  await page.clock.fastForward('01:00')
  expect(await item('Tea').count()).toBe(0)
  await page.evaluate(() => window.dispatchEvent(new Event('focus')))
  await item('Tea').waitFor()
  // The new row arrived while the form was open, and the typed name must survive that.
  expect(await page.getByTestId('item-name').inputValue()).toBe('Coffee')
  await page.getByTestId('item-qty').fill('5')
  await page.getByTestId('item-save').click()
  await item('Coffee').waitFor()

  await page.getByTestId('back-to-desktop').click()
  await page.getByTestId('executive-strip').waitFor()
  await other.from('inventory').delete().eq('name', 'Tea').throwOnError()
  await openView(page, 'navgrp_scm', 'inventory')
  // Waits for the row to go instead of counting at once, since the earlier list may still show
  // while the new one loads.
  await item('Tea').waitFor({ state: 'detached' })
  expect(await item('Coffee').count()).toBe(1)
})

test('home counts neither the sales nor the debts of cancelled invoices', async () => {
  const { email, client } = await app.user('cancels')
  // Posts an invoice of 1,000 plus 15% tax, 1,150 in all, and gives back a function that cancels
  // it with a credit note over the same amounts.
  const sell = async (payment_method: string) => {
    const items = [{ id: 'a', description: 'Tea', qty: 1, unit_price: 1000, tax_rate: 15 }]
    const date = new Date(Date.now() + 3 * 3_600_000).toISOString().slice(0, 10)
    const sale = { date, customer_name: 'Noor', items, total: 1150, vat_total: 150, subtotal: 1000, payment_method }
    const { data } = await client
      .rpc('post_invoice', { p_invoice: { id: crypto.randomUUID(), status: 'active', ...sale } })
      .throwOnError()
    return () => {
      const note = {
        ...sale,
        id: crypto.randomUUID(),
        invoice_id: data.document.id,
        type: 'credit',
        reason: 'Cancelled',
      }
      return client.rpc('post_invoice_note', { p_note: note }).throwOnError()
    }
  }
  const cancels = [await sell('cash'), await sell('credit')]
  const page = await app.openAs(email)
  const figures = async () =>
    Promise.all(['monthSales', 'receivables'].map(key => page.getByTestId(`kpi-${key}`).locator('bdi').innerText()))
  // Both sales count for the month, 2 × 1,150 = 2,300, but only the one on credit is still owed.
  await expect.poll(figures).toEqual([ltr('2,300.00 SAR'), ltr('1,150.00 SAR')])

  for (const cancel of cancels) await cancel()
  await page.reload()
  await expect.poll(figures).toEqual([ltr('0.00 SAR'), ltr('0.00 SAR')])
})
