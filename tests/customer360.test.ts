import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

test('what a seller logs stands at the top at once, and the account opens from the balances', async () => {
  const owner = await app.user('crm.owner')
  await owner.client.from('customers').insert({ name: 'Noor Foods', credit_limit: 1000 }).throwOnError()
  const items = [{ id: 'l', qty: 1, unit_price: 300, tax_rate: 0 }]
  const sale = { id: 'noor sale', date: '2026-01-05', customer_name: 'Noor Foods', payment_method: 'credit', items }
  await owner.client.rpc('post_invoice', { p_invoice: sale }).throwOnError()

  const page = await app.openAs(owner.email, { lang: 'en' })
  await openView(page, 'navgrp_crm', 'crm')
  await openTab(page, /tab-c360$/)
  await page.getByTestId('c360-select').fill('noor')
  await page.getByRole('option').click()
  const entries = page.getByTestId(/^feed-/)
  await entries.first().waitFor()
  expect(await entries.count()).toBe(1)

  // The first try doesn't reach the server.
  await page.route('**/customer_activities*', route => route.abort(), { times: 1 })
  await page.getByTestId('act-note').fill('Wants a discount')
  await page.getByTestId('act-save').click()
  await expect.poll(() => page.getByTestId('act-save').isEnabled()).toBe(true)
  expect((await owner.client.from('customer_activities').select('id')).data).toEqual([])
  expect(await page.getByTestId('act-note').inputValue()).toBe('Wants a discount')
  await page.getByTestId('act-save').click()
  await entries.filter({ hasText: 'Wants a discount' }).waitFor()
  expect(await entries.first().getAttribute('data-kind')).toBe('call')
  expect(await page.getByTestId('act-note').inputValue()).toBe('')

  await page.getByTestId('c360-limit').fill('500')
  await page.getByTestId('c360-limit-save').click()
  await expect
    .poll(async () => (await owner.client.from('customers').select('credit_limit')).data)
    .toEqual([{ credit_limit: 500 }])
  expect(await page.getByTestId('c360-available').innerText()).toContain('200.00')

  await openTab(page, /tab-statement$/)
  await page.getByTestId('stmt-view-balances').click()
  await page.getByTestId('cb-row').click()
  await page.getByTestId('stmt-period').click()
  await page.getByTestId('stmt-period-all').click()
  await page.getByTestId('stmt-row').waitFor()
  expect(await page.getByTestId('stmt-close').innerText()).toContain('300.00')
})
