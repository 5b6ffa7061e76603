import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

test('personnel ask, decide for others and award them, and never themselves', async () => {
  const owner = await app.user('chief')
  const last = await app.openAs(owner.email, { width: 1440 })
  const [sara, huda] = ['sara', 'huda'].map(name => `${name} ${owner.id}`)
  await owner.client
    .from('employees')
    .insert([
      { id: sara, name: 'Sara', salary: 5000 },
      { id: huda, name: 'Huda', permissions: { ver: 2, views: ['hr'], approvals: ['hr'] } },
    ])
    .throwOnError()
  const login = await app.user('huda')
  const permissions = { ver: 2, views: ['hr'], approvals: ['hr'] }
  await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert({ user_id: login.id, company_id: owner.id, staff_id: huda, permissions })
    .throwOnError()
  await owner.client
    .from('hr_requests')
    .insert({ id: 'rent', type: 'advance', employee_id: sara, amount: 800, status: 'pending_dept' })
    .throwOnError()

  const page = await app.openAs(login.email, { width: 1440 })
  await openView(page, 'navgrp_hr', 'hr')
  await openTab(page, 'hr-workspace-tab-requests')
  await page.getByTestId('hr-request-new').click()
  await page.getByTestId('rq-save').click()
  await page.getByTestId('rq-error').waitFor()
  await page.getByTestId('rq-amount').fill('300')
  await page.getByTestId('rq-save').click()
  await page.getByTestId('rq-form').waitFor({ state: 'detached' })
  const own = page.getByRole('row').filter({ hasText: 'Huda' })
  await own.waitFor()
  expect(await own.getByRole('button').count()).toBe(0)
  const [notice] = await Promise.all([page.waitForEvent('popup'), page.getByTestId('hr-request-approve-rent').click()])
  await notice.close()
  await page.getByTestId('hr-request-approve-rent').waitFor({ state: 'detached' })
  await page.getByRole('row').getByText('Awaiting final approval').waitFor()

  await openTab(page, 'hr-workspace-tab-list')
  await page.getByText('Sara', { exact: true }).click()
  await page.getByTestId('emp-award-amount').fill('250')
  await page.getByTestId('emp-award-save').click()
  await page.getByTestId('emp-awards').getByText('250.00').waitFor()
  await page.getByTestId('emp-back').click()
  await page.getByTestId(`emp-row-${huda}`).click()
  await page.getByTestId('emp-ledger').waitFor()
  expect(await page.getByTestId('emp-award-amount').count()).toBe(0)

  // She has left meanwhile, and whoever pays hears of it first.
  await owner.client.from('employees').update({ active: false }).eq('id', sara).throwOnError()
  await openView(last, 'navgrp_hr', 'hr')
  await openTab(last, 'hr-workspace-tab-requests')
  await last.getByTestId('hr-request-approve-rent').click()
  await last
    .getByTestId('payout-left')
    .getByText(/Sara.*has left/)
    .waitFor()
  await last.getByTestId('payout-save').click()
  await last.getByTestId('hr-request-approve-rent').waitFor({ state: 'detached' })
  const paid = async () => (await owner.client.from('cashbox').select('amount').order('amount')).data
  expect(await paid()).toEqual([{ amount: -800 }])
  // It was meant for somebody else.
  await last.getByTestId('request-take-back-rent').click()
  await last.getByTestId('take-back-reason').fill('Not hers')
  await last.getByTestId('take-back-sure').click()
  await last.getByTestId('request-take-back-rent').waitFor({ state: 'detached' })
  expect(await paid()).toEqual([{ amount: -800 }, { amount: 800 }])
  const { data: bonus } = await owner.client.from('hr_requests').select('requested_by_name').eq('type', 'bonus')
  expect(bonus).toEqual([{ requested_by_name: 'Huda' }])
})
