import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addDays } from '../src/foundation/text/dates'
import { type App, openTab, openView, PASSWORD, press, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

async function openDiscipline(page: Page) {
  await openView(page, 'navgrp_hr', 'hr')
  await openTab(page, 'hr-workspace-tab-discipline')
  await page.getByTestId('hr-discipline').waitFor()
}

/** Presses something that asks first, and gives the answer. */
async function answer(page: Page, testId: string | RegExp, yes: boolean): Promise<string> {
  const asked = page.waitForEvent('dialog').then(async dialog => {
    await (yes ? dialog.accept() : dialog.dismiss())
    return dialog.message()
  })
  await press(page, testId)
  return asked
}

test('an absence goes from the attendance sheet through the law’s steps to the notice', async () => {
  const { id, email, client } = await app.user('discipline')
  await client.from('employees').insert({ id: 'sara', name: 'Sara', salary: 3000, has_login: false }).throwOnError()
  const days = [-3, -2].map(days => ({ tenant_id: id, employee_id: 'sara', date: addDays(days), status: 'absent' }))
  await app.backend.client(app.backend.serviceKey).from('attendance').insert(days).throwOnError()
  const page = await app.open({ width: 1440 })
  await app.signIn(page, email)
  await page.getByTestId('gate-admin-btn').click()
  await page.getByTestId('gate-admin-password').fill(PASSWORD)
  await page.getByTestId('gate-admin-submit').click()
  await openDiscipline(page)
  await page.getByTestId('disc-tab-log').click()
  await press(page, 'dl-suggest')
  await page.getByTestId('disc-not-in-force').waitFor()
  await page.keyboard.press('Escape')
  await press(page, 'dl-new')
  await page.getByTestId('disc-to-catalog').click()
  await page.getByTestId('disc-activate').click()
  await page.getByTestId('cat-A12').waitFor()

  await page.getByTestId('disc-tab-log').click()
  await press(page, 'dl-suggest')
  const offered = page.getByTestId(`sg-abs:sara:${addDays(-3)}`)
  await offered.waitFor()
  // The period begins in the middle of it.
  await page.getByTestId('sg-from').fill(addDays(-2))
  await offered.waitFor()
  await page.getByTestId('sg-create').click()
  await page.getByTestId('sg-create').waitFor({ state: 'detached' })
  await press(page, 'dl-suggest')
  await page.getByText('No new attendance violations.').waitFor()
  await page.keyboard.press('Escape')

  await page.getByTestId('disc-tab-inbox').click()
  expect(await page.getByTestId(/^disc-approve-all-/).isDisabled()).toBe(true)
  expect(await answer(page, /^disc-approve-(?!all)/, false)).toContain('legal step is missing')
  await press(page, /^disc-open-/)
  expect(await answer(page, 'vd-approve', false)).toContain('legal step is missing')
  await page.getByTestId('vd-inv').fill('She was ill')
  await page.getByTestId('vd-amount').fill('150')
  await page.getByTestId('vd-approve').click()
  await page.getByTestId('vd-approve').waitFor({ state: 'detached' })
  const { data } = await client.from('hr_violations').select('status, amount, suggested_amount, overridden, source_ref')
  expect(data).toEqual([
    {
      ...{ status: 'approved', amount: 150, suggested_amount: 200, overridden: true },
      source_ref: `abs:sara:${addDays(-3)}`,
    },
  ])

  await page.getByTestId('disc-tab-log').click()
  const [notice] = await Promise.all([page.waitForEvent('popup'), press(page, /^dl-print-/)])
  await notice.getByText('Disciplinary penalty notice').first().waitFor()
  const letter = await notice.locator('main').innerText()
  for (const fact of ['Sara', '2 days wage', '150.00 SAR', 'She was ill']) expect(letter).toContain(fact)
})

test('the regulation opens in a window of its own, or says why it doesn’t', async () => {
  const { email, client } = await app.user('regulation')
  const old = { id: 'old', title: 'Old', version: '1', file_path: 'elsewhere/hr-regulations/x.png', active: true }
  await client.from('hr_regulation_docs').insert(old).throwOnError()
  const page = await app.openAs(email, { width: 1440 })
  await openDiscipline(page)
  await page.getByTestId('disc-tab-regulation').click()
  await press(page, 'rg-view-old')
  await page.getByText('Could not open the file').waitFor()

  await press(page, 'rg-new')
  await page.getByTestId('rg-title').fill('Work regulation')
  await page.getByTestId('rg-version').fill('2')
  await page
    .getByTestId('rg-file')
    .setInputFiles({ name: 'regulation.png', mimeType: 'image/png', buffer: Buffer.from('a picture') })
  await page.getByTestId('rg-save').click()
  await page.getByTestId('rg-save').waitFor({ state: 'detached' })
  const [shown] = await Promise.all([page.waitForEvent('popup'), press(page, /^rg-view-(?!old)/)])
  await expect.poll(() => shown.url()).toContain('/hr-regulations/')
  await shown.close()
  await press(page, /^rg-activate-/)
  await page.getByTestId('rg-activate-old').waitFor()
  const { data } = await client.from('hr_regulation_docs').select('version').eq('active', true)
  expect(data).toEqual([{ version: '2' }])
})
