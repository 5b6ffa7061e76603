import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openTab, openView, PASSWORD, press, startApp } from './app'
import { leaveForAMinute } from './leaveWindow'
import { readBarcode } from './readBarcode'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

/** A picture as a phone takes one, black on the left and white on the right. */
const picture = (page: Page) =>
  page.evaluate(() => {
    const canvas = document.createElement('canvas')
    canvas.width = 800
    canvas.height = 600
    const context = canvas.getContext('2d')
    context?.fillRect(0, 0, 400, 600)
    return canvas.toDataURL().split(',')[1]
  })

/** Of a portrait, in the middle of its left half. */
const brightness = (page: Page, portrait: string) =>
  page.evaluate(async source => {
    const image = new Image()
    image.src = source
    await image.decode()
    const context = new OffscreenCanvas(image.width, image.height).getContext('2d')!
    context.drawImage(image, 0, 0)
    return context.getImageData(image.width / 4, image.height / 2, 1, 1).data[0]
  }, portrait)

const focused = (page: Page) => page.evaluate(() => (document.activeElement as HTMLElement | null)?.dataset.testid)

test('a new employee is entered by keyboard, with papers, photo and pay, and gets a card', async () => {
  const { email, client } = await app.user('personnel')
  // The card on the screen has as many dots as on a printer for cards: 300 an inch.
  const page = await app.openAs(email, { width: 1440, scale: 2.362 })
  await openView(page, 'navgrp_hr', 'hr')
  await openTab(page, 'hr-workspace-tab-list')
  await page.getByTestId('emp-new').press('Enter')
  await expect.poll(() => focused(page)).toBe('emp-name')

  /** Types into the field that has the focus, and goes on from there. */
  const enter = async (fields: Record<string, string>) => {
    for (const [field, text] of Object.entries(fields)) {
      for (let tabs = 0; (await focused(page)) !== `emp-${field}` && tabs < 12; tabs++) await page.keyboard.press('Tab')
      expect(await focused(page)).toBe(`emp-${field}`)
      if (text) await page.keyboard.type(text)
    }
  }
  await enter({ name: 'سارة العتيبي', 'job-title': 'محاسبة', department: 'المالية', phone: '0501234567' })
  await enter({
    salary: '9000',
    'housing-allowance': '٢٢٥٠',
    iban: 'SA8610000012345678901234',
    'hire-date': '1/3/2024',
  })
  await enter({ 'iqama-number': '2123456789', 'iqama-expiry': '31/12/2026', 'login-pin': '4821' })
  const buffer = Buffer.from(await picture(page), 'base64')
  await page.getByTestId('emp-photo-input').setInputFiles({ name: 'sara.png', mimeType: 'image/png', buffer })
  await page.getByTestId('crop-fx').press('End')
  await page.getByTestId('crop-confirm').press('Enter')
  await page.getByTestId('emp-photo-preview').waitFor()

  // The check digits are wrong, and nothing that was typed is lost.
  await page.getByTestId('emp-login-pin').press('Enter')
  await page.getByTestId('emp-error').waitFor()
  await page.getByTestId('emp-iban').fill('sa85 1000 0012 3456 7890 1234')
  // Nor is anybody entered twice whose first answer was lost, or taken for his own namesake by a page that has read him.
  await page.route('**/rest/v1/employees*', async route => {
    if (route.request().method() !== 'POST') return route.continue()
    await route.fetch()
    await route.abort()
  })
  await page.getByTestId('emp-iban').press('Enter')
  await page.getByText('No connection').waitFor()
  await leaveForAMinute(page)
  await page.getByTestId('emp-iban').press('Enter')
  await page.getByTestId('emp-form').waitFor({ state: 'detached' })
  const { data: stored } = await client.from('employees').select().single()
  expect(stored).toMatchObject({
    ...{ name: 'سارة العتيبي', employee_code: 'EMP-001', salary: 9000, housing_allowance: 2250 },
    ...{ iban: 'SA8510000012345678901234', hire_date: '2024-03-01', iqama_expiry: '2026-12-31', login_pin: '••••' },
  })
  expect(stored!.photo).toMatch(/^data:image\/jpeg/)

  expect(await brightness(page, stored!.photo!)).toBeGreaterThan(250)
  await page.getByTestId(`emp-row-${stored!.id}`).locator('img').waitFor()
  await press(page, `emp-badge-${stored!.id}`)
  expect(await page.getByTestId('badge-print').isDisabled()).toBe(true)
  await page.getByTestId('badge-issue').press('Enter')
  await page.getByTestId('badge-barcode').waitFor()
  const paper = (await page.pdf({ preferCSSPageSize: true })).toString('latin1')
  expect(paper.match(/\/Count \d+/g)).toEqual(['/Count 1'])
  expect(paper).toMatch(/MediaBox \[0 0 153\.\d+ 242\.\d+\]/)

  const [image] = await Promise.all([page.waitForEvent('download'), page.getByTestId('badge-download').click()])
  expect(image.suggestedFilename()).toBe('EMP-001_سارة_العتيبي.png')
  expect(await readBarcode(page, await page.getByTestId('badge-barcode').screenshot())).toEqual([
    'CODE_128',
    expect.stringMatching(/^NVB1:[2-9]{24}$/),
  ])

  // Whoever opens the card again has to end the printed one.
  await page.getByTestId('modal-close').click()
  await press(page, `emp-badge-${stored!.id}`)
  await page.getByTestId('badge-secret-status').filter({ hasText: /\d/ }).waitFor()
  await page.getByTestId('badge-issue').click()
  await page.getByTestId('badge-reissue-confirm').waitFor()
  expect(await page.getByTestId('badge-print').isDisabled()).toBe(true)
}, 60_000)

test('who keeps the register changes a colleague, and neither their rights nor their PIN', async () => {
  const owner = await app.user('owner.of.rights')
  const { data: people } = await owner.client
    .from('employees')
    .insert([
      { name: 'Huda', permissions: { ver: 2, views: ['hr'], approvals: [] } },
      {
        name: 'Omar',
        job_title: 'Driver',
        login_pin: '4821',
        salary: 5000,
        permissions: { ver: 2, views: ['sales'], approvals: [] },
      },
    ])
    .select('id, name')
    .throwOnError()
  const idOf = (name: string) => people!.find(person => person.name === name)!.id
  const huda = await app.user('huda')
  await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert({ user_id: huda.id, company_id: owner.id, staff_id: idOf('Huda'), permissions: { ver: 2, views: ['hr'] } })
    .throwOnError()

  const page = await app.openAs(huda.email)
  await openView(page, 'navgrp_hr', 'hr')
  expect(await page.getByTestId('hr-workspace-tab-access').count()).toBe(0)
  await openTab(page, 'hr-workspace-tab-list')
  await press(page, `emp-edit-${idOf('Omar')}`)
  expect(await page.getByTestId('emp-login-pin').isDisabled()).toBe(true)
  expect(await page.getByTestId('perm-hr').isDisabled()).toBe(true)
  await page.getByTestId('emp-salary').fill('5500')
  // Meanwhile the owner gives a right, and a colleague enters the phone.
  const rights = { ver: 2, views: ['sales', 'crm'], approvals: [] }
  await owner.client
    .from('employees')
    .update({ phone: '0500000000', permissions: rights })
    .eq('id', idOf('Omar'))
    .throwOnError()
  await page.getByTestId('emp-save').click()
  await page.getByTestId('emp-form').waitFor({ state: 'detached' })
  const { data: omar } = await owner.client.from('employees').select().eq('id', idOf('Omar')).single()
  expect(omar).toMatchObject({ salary: 5500, phone: '0500000000', permissions: rights })
})

test('the owner gives rights and takes them, and the login follows', async () => {
  const owner = await app.user('owner.of.all')
  const { data: omar } = await owner.client.from('employees').insert({ name: 'Omar' }).select().single()
  const staff = await app.user('omar')
  await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert({ user_id: staff.id, company_id: owner.id, staff_id: omar!.id, permissions: { ver: 2, views: [] } })
    .throwOnError()
  const pay = async () => (await staff.client.from('employees').select('name, salary, iban, login_pin')).data

  const page = await app.open()
  await app.signIn(page, owner.email)
  await page.getByTestId('gate-admin-btn').click()
  await page.getByTestId('gate-admin-password').fill(PASSWORD)
  await page.keyboard.press('Enter')
  await openView(page, 'navgrp_hr', 'hr')
  await press(page, 'hr-workspace-tab-access')
  await press(page, `edit-perms-${omar!.id}`)
  expect(await page.getByTestId('perm-count').innerText()).toBe('0 of 31 tabs')
  await page.getByTestId('perm-hr').check()
  await page.getByTestId('perm-save').click()
  await page.getByTestId('perm-form').waitFor({ state: 'detached' })
  expect(await pay()).toEqual([{ name: 'Omar', salary: 0, iban: null, login_pin: '' }])

  await page.getByTestId(`users-active-${omar!.id}`).click()
  await page.locator(`[data-testid="users-active-${omar!.id}"][aria-checked=false]`).waitFor()
  expect(await pay()).toEqual([])
})
