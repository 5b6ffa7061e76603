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

test('an employee gets a contract and a laptop, and leaves once the laptop is back', async () => {
  const [owner, clerk] = [await app.user('employer'), await app.user('clerk')]
  const { data: [sara, lama] = [] } = await owner.client
    .from('employees')
    .insert([
      { name: 'Sara', job_title: 'Cook', hire_date: '2020-01-01', salary: 6000, housing_allowance: 1500 },
      { name: 'Lama', hire_date: '2020-01-01' },
    ])
    .select('id')
    .throwOnError()
  await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert({ user_id: clerk.id, company_id: owner.id, staff_id: lama.id, permissions: { ver: 2, views: ['hr'] } })
    .throwOnError()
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
  await press(page, /^hr-contracts-renew-/)
  await page.getByText('2027-01-31').waitFor()
  await page.getByText('Renewed', { exact: true }).last().waitFor()

  await openTab(page, 'hr-workspace-tab-custody')
  await press(page, 'hr-custody-new')
  await choose(page, 'hr-custody-f-employee_id', 'Sara')
  await page.getByTestId('hr-custody-f-asset_name').fill('Laptop')
  await page.getByTestId('hr-custody-save').click()
  await page.getByTestId(/^hr-custody-row-/).waitFor()

  await openTab(page, 'hr-workspace-tab-offboarding')
  await press(page, 'hr-offboarding-new')
  await choose(page, 'hr-offboarding-f-employee_id', 'Sara')
  await page.getByTestId('hr-offboarding-f-last_day').fill('2026-01-01')
  await page.getByTestId('hr-offboarding-save').click()
  // Six years: five halves and a whole month, of which a resignation leaves two thirds.
  await page.getByText('17,500.00').first().waitFor()
  await press(page, /^hr-offboarding-settle-/)
  await page.getByText('Complete the clearance checklist first.').waitFor()

  await press(page, /^hr-offboarding-clearance-/)
  await page.getByTestId('off-open-custody').getByText('Laptop').waitFor()
  for (const item of ['custody', 'handover', 'accounts', 'finance', 'exit']) {
    await page.getByTestId(`off-clr-${item}`).click()
    await expect.poll(() => page.getByTestId(`off-clr-${item}`).isChecked()).toBe(true)
  }
  await page.keyboard.press('Escape')
  await press(page, /^hr-offboarding-settle-/)
  await page.getByText('Cannot settle: the employee still holds custody.').waitFor()

  await openTab(page, 'hr-workspace-tab-custody')
  await press(page, /^hr-custody-return-/)
  await page.getByTestId(/^hr-custody-del-/).waitFor({ state: 'attached' })
  await openTab(page, 'hr-workspace-tab-offboarding')
  await press(page, /^hr-offboarding-settle-/)
  await page
    .getByTestId(/^off-state-/)
    .getByText('Settled')
    .waitFor()
  const { data } = await owner.client.from('employees').select('active').eq('id', sara.id).throwOnError()
  expect(data).toEqual([{ active: false }])
})
