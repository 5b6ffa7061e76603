import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openTab, openView, PASSWORD, press, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

test('an employee signs in by a password from the owner, chooses an own one, and is out with the dismissal', async () => {
  const { email, client } = await app.user('owner')
  const sara = {
    name: 'Sara',
    job_title: 'Clerk',
    salary: 5000,
    login_email: 'sara@company.test',
    login_pin: '4821',
    permissions: { ver: 2, views: ['crm'] },
  }
  const owner = await app.openAs(email)
  await client.from('employees').insert(sara).throwOnError()
  await openView(owner, 'navgrp_hr', 'hr')
  await openTab(owner, 'hr-workspace-tab-list')
  await owner.getByText('Sara', { exact: true }).click()
  await press(owner, 'emp-edit')
  await owner.getByTestId('staff-login-gen').click()
  // The form's main button saves what was filled in for the login too.
  await owner.getByTestId('emp-save').click()
  const password = await owner.getByTestId('staff-login-handover').locator('bdi').innerText()

  // An address that is corrected there holds for signing in as well.
  await owner.keyboard.press('Escape')
  await press(owner, 'emp-edit')
  await owner.getByTestId('emp-login-email').fill('sara.k@company.test')
  await owner.getByTestId('emp-save').click()
  await owner.getByTestId('emp-form').waitFor({ state: 'detached' })

  const staff = await app.open()
  await app.signIn(staff, 'sara.k@company.test', password)
  await staff.getByTestId('reset-pw').fill(PASSWORD)
  await staff.getByTestId('reset-pw2').fill(PASSWORD)
  await staff.getByTestId('reset-submit').click()
  await staff.getByTestId('sidebar-section-navgrp_crm').waitFor()
  expect(await staff.getByTestId('sidebar-section-navgrp_hr').count()).toBe(0)

  // A form outlives the right to its screen until it is left.
  await openView(staff, 'navgrp_crm', 'crm')
  await press(staff, 'crm-new')
  await staff.getByRole('dialog').getByRole('textbox').first().fill('Noor')
  await press(owner, 'emp-edit')
  await owner.getByTestId('perm-crm').uncheck()
  await owner.getByTestId('perm-expenses').check()
  await owner.getByTestId('emp-save').click()
  await owner.getByTestId('emp-form').waitFor({ state: 'detached' })
  const told = staff.waitForResponse(/staff_logins/)
  await staff.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await (await told).finished()
  await staff.waitForTimeout(100)
  expect(await staff.getByRole('dialog').getByRole('textbox').first().inputValue()).toBe('Noor')

  await press(owner, 'emp-edit')
  await owner.getByTestId('emp-active').uncheck()
  await owner.getByTestId('emp-save').click()
  await owner.getByTestId('emp-form').waitFor({ state: 'detached' })
  // The page that stood open follows by itself, at the latest when somebody looks at it again.
  await staff.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await staff.getByTestId('disabled-logout').waitFor()
})

test('a disabled login stays so when its address is corrected, until somebody means to open it', async () => {
  const { email, client } = await app.user('careful')
  const noor = { name: 'Noor', job_title: 'Clerk', salary: 5000, login_pin: '4821' }
  const { data } = await client.from('employees').insert(noor).select('id').single()
  const login = { staff_id: data?.id, email: 'noura@company.test', password: PASSWORD }
  await client.functions.invoke('staff-login-provision', { body: { action: 'upsert', ...login } })
  const owner = await app.open()
  await app.signIn(owner, email)
  await owner.getByTestId('gate-admin-btn').click()
  await owner.getByTestId('gate-admin-password').fill(PASSWORD)
  await owner.getByTestId('gate-admin-submit').click()
  await openView(owner, 'navgrp_hr', 'hr')
  await openTab(owner, 'hr-workspace-tab-list')
  await owner.getByText('Noor', { exact: true }).click()
  const isOpen = async () => (await client.rpc('staff_login_states').throwOnError()).data[0].active

  await press(owner, 'emp-edit')
  await owner.getByTestId('staff-login-disable').click()
  await owner.getByTestId('staff-login-stopped').waitFor()
  await owner.getByTestId('emp-login-email').fill('noor@company.test')
  await owner.getByTestId('emp-save').click()
  await owner.getByTestId('emp-form').waitFor({ state: 'detached' })
  const staff = await app.open()
  await app.signIn(staff, 'noor@company.test')
  await staff.getByTestId('reset-pw').waitFor()
  expect(await isOpen()).toBe(false)

  await press(owner, 'emp-edit')
  await owner.getByTestId('emp-login-email').fill('noor.k@company.test')
  await owner.getByTestId('staff-login-save').click()
  await owner.getByTestId('staff-login-stopped').waitFor({ state: 'detached' })
  expect(await isOpen()).toBe(true)
})

test('at a shared screen a form outlives the right to its screen, but nobody stays who may not sign in', async () => {
  const { email, client } = await app.user('shop')
  const sara = { name: 'Sara', login_pin: '4821', permissions: { ver: 2, views: ['crm'] } }
  const { data } = await client.from('employees').insert(sara).select('id').single().throwOnError()
  const page = await app.open()
  await app.signIn(page, email)
  await page.getByTestId('gate-employee').selectOption('Sara')
  await page.getByTestId('gate-pin').fill('4821')
  await page.getByTestId('gate-submit').click()
  await openView(page, 'navgrp_crm', 'crm')
  await press(page, 'crm-new')
  const name = page.getByRole('dialog').getByRole('textbox').first()
  await name.fill('Noor')

  async function change(changes: object) {
    await client.from('employees').update(changes).eq('id', data.id).throwOnError()
    const told = page.waitForResponse(/rest\/v1\/(employees\?|rpc\/table_changes)/)
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
    await (await told).finished()
  }
  await change({ permissions: { ver: 2, views: ['expenses'] } })
  // The rest of the page follows once nothing would be lost.
  await page.waitForTimeout(1500)
  expect(await name.inputValue()).toBe('Noor')
  page.once('dialog', question => question.accept())
  await page.keyboard.press('Escape')
  await page.getByText('“Customers (CRM)” is no longer among your permissions.').waitFor()
  expect(await page.getByTestId('sidebar-section-navgrp_crm').count()).toBe(0)

  await change({ has_login: false })
  await page.getByTestId('gate-admin-btn').waitFor()
})
