/*
 * Browser test of a sales quote, from the price a customer has agreed to its acceptance over the
 * credit limit. The seller writes and sends the quote in one page, and the owner accepts it in
 * another. The stored rows are read through the owner's client, to see that it was written once
 * and with the right totals.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

async function openQuotes(email: string) {
  const page = await app.openAs(email)
  await openView(page, 'navgrp_sales', 'sales')
  await openTab(page, 'sales-workspace-branch-sell')
  await openTab(page, 'sales-workspace-tab-quotes')
  return page
}

test('a quote at the customer’s own prices is written once, and over its limit accepted by the owner alone', async () => {
  const owner = await app.user('quotes.owner')
  const seller = await app.user('quotes.seller')
  // The seller gets the sales view and no approvals, which is what keeps the override from him
  // later on.
  await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert({ user_id: seller.id, company_id: owner.id, permissions: { ver: 2, views: ['sales'] } })
    .throwOnError()
  await owner.client.from('inventory').insert({ code: 'A4', name: 'Paper', sale_price: 18 }).throwOnError()
  // The list has 15.50 for A4 where the item itself says 18, so the price filled in shows which of
  // the two was used.
  await owner.client
    .from('price_lists')
    .insert({ id: 'wholesale', name: 'Wholesale', items: [{ code: 'A4', name: 'Paper', price: 15.5 }] })
    .throwOnError()
  await owner.client
    .from('customers')
    .insert({ name: 'Noor', price_list_id: 'wholesale', credit_limit: 1000 })
    .throwOnError()
  const quotes = async () => (await owner.client.from('sales_quotes').select()).data ?? []

  const page = await openQuotes(seller.email)
  await page.getByTestId('qt-new').click()
  await page.getByTestId('qt-customer').fill('noor')
  await page.getByRole('listbox').getByRole('option').click()
  await page.getByTestId('qt-desc-0').fill('a4')
  await page.getByRole('listbox').getByRole('option').click()
  expect(await page.getByTestId('qt-price-0').inputValue()).toBe('15.5')
  await page.getByTestId('qt-qty-0').fill('100')
  // 100 × 15.50 = 1550, with 15% tax 1782.50, which is 782.50 over the limit of 1000. It is a hint
  // here, and the quote can still be saved.
  await page
    .getByTestId('qt-credit-hint')
    .filter({ hasText: /Over by: .*782\.50/ })
    .waitFor()

  // The first answer is lost: what was typed stays, and is stored once.
  await page.route('**/rpc/save_quote', async route => {
    // The request does reach the server and is carried out; just the answer is kept from the page.
    // The second save must therefore find the quote already stored.
    await route.fetch()
    await route.abort()
  })
  await page.getByTestId('qt-save').click()
  await page.getByTestId('toast-close').first().waitFor()
  await page.unroute('**/rpc/save_quote')
  expect(await page.getByTestId('qt-qty-0').inputValue()).toBe('100')
  await page.getByTestId('qt-save').click()
  await page.getByTestId('qt-form').waitFor({ state: 'detached' })
  // A second row would land in others and fail the next check.
  const [quote, ...others] = await quotes()
  expect(others).toEqual([])
  expect(quote).toMatchObject({ customer_name: 'Noor', subtotal: 1550, vat: 232.5, total: 1782.5 })

  await page.getByTestId(`qt-send-${quote.id}`).click()
  await page.getByText('is marked as sent').waitFor()
  await page.getByTestId(`qt-accept-${quote.id}`).click()
  await page.getByTestId('credit-over').filter({ hasText: '782.50' }).waitFor()
  await page.getByTestId('credit-need-gm').waitFor()
  // The seller is told whose consent is needed, but has no button to give it.
  expect(await page.getByTestId('credit-override-btn').count()).toBe(0)
  await page.close()

  const office = await openQuotes(owner.email)
  await office.getByTestId(`qt-accept-${quote.id}`).click()
  // Three letters between spaces aren't enough of a reason, so the button stays disabled.
  await office.getByTestId('credit-override-reason').fill(' why ')
  expect(await office.getByTestId('credit-override-btn').isDisabled()).toBe(true)
  await office.getByTestId('credit-override-reason').fill('Paid for ten years')
  await office.getByTestId('credit-override-btn').click()
  await office.locator('[data-status=accepted]').waitFor()
  // The list has one element, so this also checks that accepting made no second quote.
  expect(await quotes()).toMatchObject([{ status: 'accepted', credit_override_reason: 'Paid for ten years' }])
  expect(await office.getByTestId(/^qt-(accept|reject|send)-/).count()).toBe(0)
})
