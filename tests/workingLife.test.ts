import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openTab, openView, press, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

/** Chooses somebody in the field of a form. */
async function choose(page: Page, field: string, name: string) {
  await page.getByTestId(field).fill(name)
  await page.getByRole('option', { name }).click()
}

/** A company with a cook, and with somebody who manages its people at her own screen. */
async function office(name: string) {
  const [owner, clerk] = [await app.user(name), await app.user(`${name}.clerk`)]
  const { data: [sara, lama] = [] } = await owner.client
    .from('employees')
    .insert([
      { name: 'Sara', job_title: 'Cook', hire_date: '2020-01-01', salary: 6000, housing_allowance: 1500 },
      { name: 'Lama', hire_date: '2020-01-01' },
    ])
    .select('id')
    .throwOnError()
  const permissions = { ver: 2, views: ['hr'], approvals: ['hr'] }
  await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert({ user_id: clerk.id, company_id: owner.id, staff_id: lama.id, permissions })
    .throwOnError()
  return { owner, sara, clerk }
}

test('an employee gets a contract and a laptop, and leaves once the laptop is back', async () => {
  const { owner, sara, clerk } = await office('employer')
  const page = await app.openAs(clerk.email)
  await openView(page, 'navgrp_hr', 'hr')
  await page.getByTestId('hr-hero').getByText('active employees').waitFor()

  await openTab(page, 'hr-workspace-tab-contracts')
  await press(page, 'hr-contracts-new')
  await choose(page, 'hr-contracts-f-employee_id', 'Sara')
  await expect.poll(() => page.getByTestId('hr-contracts-f-allowances').inputValue()).toMatch(/^1,?500/)
  await page.getByTestId('hr-contracts-f-end_date').fill('2026-01-31')
  await page.getByTestId('hr-contracts-f-start_date').fill('2025-02-01')
  await page.getByTestId('hr-contracts-save').click()
  await page.getByText('Expired', { exact: true }).last().waitFor()
  await press(page, /^hr-contracts-renew-.*(?<!-sure)$/)
  await page.getByText(/Renews .*Sara.* contract \(.*2025-02-01.*\) by 12 months/).waitFor()
  await press(page, /^hr-contracts-renew-.*-sure$/)
  await page.getByText('2027-01-31').waitFor()
  await page.getByText('Renewed', { exact: true }).last().waitFor()

  await openTab(page, 'hr-workspace-tab-custody')
  await press(page, 'hr-custody-new')
  await choose(page, 'hr-custody-f-employee_id', 'Sara')
  await page.getByTestId('hr-custody-f-asset_name').fill('Laptop')
  await page.getByTestId('hr-custody-save').click()
  await page.getByTestId(/^hr-custody-row-/).waitFor()

  // She is out before anybody writes down how she left.
  await openTab(page, 'hr-workspace-tab-list')
  await press(page, `emp-edit-${sara.id}`)
  await page.getByTestId('emp-active').uncheck()
  await page.getByTestId('emp-save').click()
  await page.getByTestId('emp-form').waitFor({ state: 'detached' })

  const settle = async () => {
    await press(page, /^hr-offboarding-settle-.*(?<!-sure)$/)
    await press(page, /^hr-offboarding-settle-.*-sure$/)
  }
  await openTab(page, 'hr-workspace-tab-offboarding')
  await press(page, 'hr-offboarding-new')
  await choose(page, 'hr-offboarding-f-employee_id', 'Sara')
  await page.getByTestId('hr-offboarding-f-last_day').fill('2026-01-01')
  await page.getByTestId('hr-offboarding-save').click()
  // Six years: five halves and a whole month, of which a resignation leaves two thirds.
  await page.getByText('17,500.00').first().waitFor()
  await settle()
  await page.getByText('Complete the clearance checklist first.').waitFor()

  await press(page, /^hr-offboarding-clearance-/)
  await page.getByTestId('off-open-custody').getByText('Laptop').waitFor()
  for (const item of ['custody', 'handover', 'accounts', 'finance', 'exit']) {
    await page.getByTestId(`off-clr-${item}`).click()
    await expect.poll(() => page.getByTestId(`off-clr-${item}`).isChecked()).toBe(true)
  }
  await page.keyboard.press('Escape')
  await settle()
  await page.getByText('Cannot settle: the employee still holds custody.').waitFor()

  await openTab(page, 'hr-workspace-tab-custody')
  await press(page, /^hr-custody-return-/)
  await page.getByTestId(/^hr-custody-del-/).waitFor({ state: 'attached' })
  await openTab(page, 'hr-workspace-tab-offboarding')
  // Her pay was wrong all the while: nothing is settled that nobody saw.
  await owner.client.from('employees').update({ salary: 6600 }).eq('id', sara.id).throwOnError()
  await settle()
  await page.getByText(/The settlement’s figures have changed, and the net is .*18,900.00/).waitFor()
  await settle()
  await page
    .getByTestId(/^off-state-/)
    .getByText('Settled')
    .waitFor()
  const stored = async () =>
    (await owner.client.from('employees').select('active, hire_date').eq('id', sara.id).throwOnError()).data
  expect(await stored()).toEqual([{ active: false, hire_date: '2020-01-01' }])

  await openTab(page, 'hr-workspace-tab-list')
  await press(page, `emp-edit-${sara.id}`)
  await page.getByTestId('emp-active').click()
  await page.getByTestId('emp-way-back').selectOption('again')
  await page.getByTestId('emp-new-hire-date').fill('2026-03-01')
  await page.getByTestId('emp-save').click()
  await expect.poll(stored).toEqual([{ active: true, hire_date: '2026-03-01' }])
})

test('a position that a department asks for is published and closed', async () => {
  const { owner, clerk } = await office('kitchen')
  const asked = { job_title: 'Baker', department: 'Kitchen', status: 'pending_hr' }
  await owner.client.from('hiring_requests').insert(asked).throwOnError()
  const page = await app.openAs(clerk.email)
  await openView(page, 'navgrp_hr', 'hr')
  await page.getByTestId('hr-tasks').getByText('Hiring requests awaiting HR').click()
  await page.getByTestId('rec-card').getByText('Approve & publish').click()
  await page.getByTestId('rec-card').getByText('Published', { exact: true }).waitFor()

  await page.getByTestId('rec-new').click()
  await page.getByTestId('job-job_title').fill('Waiter')
  await page.getByTestId('job-department').fill('Hall')
  await page.getByTestId('job-save').click()
  await page.getByText('Published vacancies (2)').waitFor()
  await page.getByTestId('rec-close').first().click()
  await page.getByTestId('rec-close-sure').first().click()
  await page.getByText('Closed / rejected (1)').waitFor()
  const { data } = await owner.client.from('hiring_requests').select('job_title, status, decided_by').order('job_title')
  expect(data).toEqual([
    { job_title: 'Baker', status: 'approved', decided_by: 'Lama' },
    { job_title: 'Waiter', status: 'closed', decided_by: 'Lama' },
  ])
})
