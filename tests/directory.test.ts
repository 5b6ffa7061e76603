import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

test('customers are found however they are written, and changed without undoing what a colleague did', async () => {
  const { email, client } = await app.user('directory')
  const known = [
    { name: 'مؤسسة الأمل', code: 'cust-012', phone: '+966 50 123 4567', credit_limit: 1000 },
    { name: 'NOOR Trading', code: 'CUST-12A', tax_number: '300123456700003' },
  ]
  await client.from('customers').insert(known).throwOnError()
  const stored = async () => {
    const { data } = await client.from('customers').select('name, code, phone, email, credit_limit').order('name')
    return data
  }

  const page = await app.openAs(email)
  await openView(page, 'navgrp_crm', 'crm')
  await page.getByTestId('crm-mode-customers').click()
  const rows = page.getByTestId(/^crm-records-row-/)
  await rows.nth(1).waitFor()
  for (const [typed, name] of [
    ['مؤسسه الامل', 'مؤسسة الأمل'],
    ['noor', 'NOOR Trading'],
    ['050123', 'مؤسسة الأمل'],
    ['٣٠٠١٢٣', 'NOOR Trading'],
    ['CUST-012', 'مؤسسة الأمل'],
  ]) {
    await page.getByTestId('crm-search').fill(typed)
    await expect.poll(() => rows.locator('[data-part=name]').allInnerTexts(), { message: typed }).toEqual([name])
  }

  // What a colleague changes meanwhile stays.
  expect(await page.getByTestId('crm-whatsapp').getAttribute('href')).toBe('https://wa.me/966501234567')
  await rows.click()
  await page.getByTestId('record-mode').click()
  await client.from('customers').update({ credit_limit: 50 }).eq('code', 'cust-012').throwOnError()
  await page.getByTestId('record-f-email').fill('amal@amal.example')
  await page.getByTestId('record-save').click()
  await page.getByTestId('record-form').waitFor({ state: 'detached' })
  const [noor, amal] = (await stored())!
  expect(amal).toMatchObject({ email: 'amal@amal.example', credit_limit: 50 })

  // What was typed stays until it is saved.
  await page.getByTestId('crm-search').fill('')
  await page.getByTestId('crm-new').click()
  expect(await page.getByTestId('crm-code').inputValue()).toBe('CUST-013')
  await page.getByTestId('crm-name').fill(' Sara ')
  await page.getByTestId('crm-code').fill(' Cust-012 ')
  await page.getByTestId('crm-save').click()
  await page.getByTestId('crm-code-err').waitFor()
  await page.getByTestId('crm-code').fill('')
  await page.route('**/rest/v1/customers*', route => route.abort())
  await page.getByTestId('crm-save').click()
  await page.locator('[data-toast=error]').first().waitFor()
  await page.unroute('**/rest/v1/customers*')
  expect(await page.getByTestId('crm-name').inputValue()).toBe(' Sara ')
  await page.getByTestId('crm-save').click()
  await page.getByTestId('crm-form').waitFor({ state: 'detached' })
  expect(await stored()).toEqual([noor, { name: 'Sara', code: '', phone: '', email: '', credit_limit: null }, amal])

  const sara = rows.filter({ hasText: 'Sara' })
  await sara.getByTestId(/^crm-del-/).click()
  await sara.getByTestId(/^crm-delconfirm-/).click()
  await sara.waitFor({ state: 'detached' })
  expect(await stored()).toEqual([noor, amal])
})
