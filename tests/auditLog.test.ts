/*
 * Checks that the audit log names the person behind a change, not just the account. Sara works in
 * the owner's signed-in browser after choosing her name at the gate, then the owner takes the same
 * screen over by password and searches for what she did. The second half uses the same list to
 * check its export, its clearing and its paging.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openView, PASSWORD, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

test('an owner finds out which employee changed a price at the shared screen', async () => {
  const { email, client } = await app.user('shop')
  await client.from('inventory').insert({ code: 'SKU-001', name: 'Rice', qty: 5, sale_price: 10 }).throwOnError()
  await client
    .from('employees')
    .insert({ name: 'Sara', login_pin: '1234', has_login: true, permissions: { ver: 2, views: ['scm', 'inventory'] } })
    .throwOnError()

  const page = await app.open()
  await app.signIn(page, email)
  await page.getByTestId('gate-employee').selectOption({ label: 'Sara' })
  await page.getByTestId('gate-pin').fill('1234')
  await page.getByTestId('gate-submit').click()
  await openView(page, 'navgrp_scm', 'inventory')
  await page.getByTestId('inv-edit-btn').click()
  await page.getByTestId('item-sale-price').fill('12')
  await page.getByTestId('item-save').click()
  // The form closes once the price is saved. Reloading earlier could cut the request off.
  await page.getByTestId('item-form').waitFor({ state: 'detached' })

  // Loading the page anew brings the gate back, where the owner replaces Sara.
  await page.reload()
  await page.getByTestId('gate-admin-btn').click()
  await page.getByTestId('gate-admin-password').fill(PASSWORD)
  await page.getByTestId('gate-admin-submit').click()
  // Fails the first summary request, so that the retry button appears, and lets the second
  // through. It must be set before the view asks.
  await page.route('**/rpc/audit_summary', route => route.abort(), { times: 1 })
  await openView(page, 'navgrp_settings', 'settings')
  await page.getByTestId('audit-retry').click()
  await page.getByTestId('audit-field').selectOption('sale_price')
  await page.getByTestId('audit-search').click()
  const found = page.getByTestId('audit-log').locator('tbody tr')
  await found.filter({ hasText: 'Sale price: 10 → 12' }).waitFor()
  expect(await found.count()).toBe(1)
  // The class [^] also matches line breaks, which a dot would not.
  expect(await found.innerText()).toMatch(new RegExp(`${email} \\(Sara\\)[^]*Edited[^]*Inventory[^]*Rice`))

  const file = page.waitForEvent('download')
  await page.getByTestId('audit-xlsx').click()
  expect((await file).suggestedFilename()).toMatch(/^audit-log.*\.xlsx$/)

  await page.getByTestId('audit-clear').click()
  await found.waitFor({ state: 'detached' })

  const names = Array.from({ length: 30 }, (_, n) => ({ name: `Customer ${n}` }))
  await client.from('customers').insert(names).throwOnError()
  await page.getByTestId('audit-action').selectOption('INSERT')
  await page.getByTestId('audit-search').click()
  // Counted from 0, this is the 25th row, the last of the first page.
  await found.nth(24).waitFor()
  expect(await found.count()).toBe(25)
  // Besides the customers, what the company began with.
  const all = Number((await page.getByTestId('audit-count').innerText()).match(/\d+/))
  // The first number in the text is the total. With 32 entries, for example, 25 are shown and the
  // button offers the other 7.
  expect(all).toBeGreaterThan(30)
  await page
    .getByTestId('audit-more')
    .filter({ hasText: `(${all - 25})` })
    .click()
  await page.getByTestId('audit-more').waitFor({ state: 'detached' })
  expect(await found.count()).toBe(all)
})
