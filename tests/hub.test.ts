import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

test('a foreman asks for material, his department and then the owner say yes, and the stock follows', async () => {
  const owner = await app.user('owner')
  const service = app.backend.client(app.backend.serviceKey)
  async function hire(name: string, approvals: string[]) {
    const login = await app.user(name)
    const permissions = { ver: 2, views: ['invoices'], approvals }
    await owner.client
      .from('employees')
      .insert({ id: `${name}-1`, name, permissions })
      .throwOnError()
    await service
      .from('staff_logins')
      .insert({ user_id: login.id, company_id: owner.id, staff_id: `${name}-1`, permissions })
      .throwOnError()
    return login
  }
  const foreman = await hire('foreman', [])
  const keeper = await hire('keeper', ['warehouse'])
  const manager = await app.user('manager')
  await service
    .from('staff_logins')
    .insert({ user_id: manager.id, company_id: owner.id, is_admin: true })
    .throwOnError()
  await owner.client.from('inventory').insert({ id: 'rope', name: 'Rope', code: 'R', qty: 10 }).throwOnError()
  await owner.client.from('announcements').insert({ id: 'news', title: 'Closed on Friday' }).throwOnError()
  const items = [{ item_code: 'R', item_name: 'Rope', qty: 4 }]
  for (const id of ['first', 'second']) {
    await foreman.client
      .from('hr_requests')
      .insert({
        id,
        type: 'material_request',
        department: 'warehouse',
        employee_id: 'foreman-1',
        status: 'draft',
        items,
      })
      .throwOnError()
  }

  const asking = await app.openAs(foreman.email)
  await asking.getByTestId('ticker-item-news').waitFor()
  await asking.getByTestId('submit-draft-first').click()
  await asking.getByTestId('submit-draft-first').waitFor({ state: 'detached' })
  await asking.getByTestId('submit-draft-second').click()
  await asking.getByTestId('submit-draft-second').waitFor({ state: 'detached' })
  expect(await asking.getByTestId(/^(dept|final)-approve-/).count()).toBe(0)
  expect(await asking.getByTestId('approvals-btn').count()).toBe(0)

  const last = await app.openAs(manager.email, { width: 1440 })
  await last.getByTestId('card-meetings').getByTestId('empty-state').waitFor()
  expect(await last.getByTestId('approvals-btn').count()).toBe(0)

  const deciding = await app.openAs(keeper.email, { width: 1440 })
  await deciding.getByTestId('dept-reject-second').click()
  await deciding.getByTestId('reject-input-second').fill('Too much')
  await deciding.getByTestId('reject-confirm-second').click()
  await deciding.getByTestId('reject-reason-second').getByText('Too much').waitFor()
  await openView(deciding, 'navgrp_sales', 'invoices')
  await deciding.getByTestId('ticker-item-news').waitFor()
  await deciding.getByTestId('approvals-btn').click()
  const words = deciding.getByTestId('bell-reject-input-first')
  await words.fill('Two coils')
  // What was typed against it doesn't go along with a yes.
  await deciding.getByTestId('bell-dept-reject-first').click()
  await words.fill('Too much')
  await deciding.getByText('Back', { exact: true }).click()
  const [notice] = await Promise.all([
    deciding.waitForEvent('popup'),
    deciding.getByTestId('bell-dept-approve-first').click(),
  ])
  // To whomever he chooses, not to the service's support line.
  expect(notice.url()).not.toMatch(/\d{9}/)
  await notice.close()
  await deciding.getByTestId('approvals-btn').waitFor({ state: 'detached' })

  // The page learns of it while it stays open, with its next question.
  await last.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await last.getByTestId('approvals-btn').click()
  await last.getByText('Two coils').waitFor()
  await last.getByTestId('final-approve-first').click()
  await last.getByTestId('final-approve-first').waitFor({ state: 'detached' })
  const stock = async () => (await owner.client.from('inventory').select('qty')).data
  expect(await stock()).toEqual([{ qty: 6 }])

  await last.getByTestId('request-take-back-first').click()
  await last.getByTestId('take-back-reason').fill('Another site')
  await last.getByTestId('take-back-sure').click()
  await last.getByTestId('reject-reason-first').getByText('Another site').waitFor()
  expect(await last.getByTestId('request-take-back-first').count()).toBe(0)
  expect(await stock()).toEqual([{ qty: 10 }])
})
