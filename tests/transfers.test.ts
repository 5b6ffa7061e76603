import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

test('goods that one branch sends arrive once the other one has received them', async () => {
  const { id: company_id, client } = await app.user('transfers.owner')
  const branches = [
    { id: 'riyadh', name: 'Riyadh' },
    { id: 'jeddah', name: 'Jeddah' },
  ]
  await client.from('branches').insert(branches).throwOnError()
  await client
    .from('warehouses')
    .insert(branches.map(({ id, name }) => ({ code: name.toUpperCase(), name: `${name} store`, branch_id: id })))
    .throwOnError()
  await client.from('inventory').insert({ code: 'A1', name: 'قهوة', qty: 10, warehouse: 'Riyadh store' }).throwOnError()
  const stock = async () => (await client.from('inventory').select('qty, stock_by_warehouse').single()).data

  async function keeperOf(branch: string) {
    const { id: user_id, email } = await app.user(`transfers.${branch}`)
    const permissions = { ver: 2, views: ['scm'], branches: [branch] }
    const service = app.backend.client(app.backend.serviceKey)
    await service.from('staff_logins').insert({ user_id, company_id, permissions }).throwOnError()
    const page = await app.openAs(email)
    await openView(page, 'navgrp_purchasing', 'scm')
    await openTab(page, 'procurement-workspace-branch-wh')
    await openTab(page, 'procurement-workspace-tab-transfers')
    return page
  }
  const sender = await keeperOf('riyadh')
  await sender.getByTestId('transfer-new').click()
  await sender.getByTestId('transfer-item').fill('قهو')
  await sender.getByRole('listbox').waitFor()
  await sender.getByTestId('transfer-item').press('Enter')
  await sender.getByTestId('transfer-from').selectOption('Riyadh store')
  await sender.getByTestId('transfer-to').selectOption('Jeddah store')
  await sender.getByTestId('transfer-inter-note').waitFor()
  await sender.getByTestId('transfer-qty').fill('8')

  // The goods are sent, but the answer is lost: whoever saves again sends no others.
  const sending = '**/rpc/transfer_stock'
  await sender.route(sending, async route => {
    await route.fetch()
    await route.abort()
  })
  await sender.getByTestId('transfer-save').click()
  await sender.getByTestId('transfer-msg').waitFor()
  await sender.unroute(sending)
  await sender.getByTestId('transfer-save').click()
  await sender.getByTestId('transfer-form').waitFor({ state: 'detached' })
  expect(await sender.getByTestId('transfer-transit').innerText()).toContain('1 transfer in transit')
  expect(await stock()).toEqual({ qty: 10, stock_by_warehouse: { 'Riyadh store': 2, 'Jeddah store': 0 } })

  // Whoever sent them can't say that they arrived.
  expect(await sender.getByTestId(/^transfer-receive-/).count()).toBe(0)
  const receiver = await keeperOf('jeddah')
  await receiver.getByTestId(/^transfer-receive-/).click()
  await receiver.getByTestId('transfer-transit').waitFor({ state: 'detached' })
  expect(await stock()).toEqual({ qty: 10, stock_by_warehouse: { 'Riyadh store': 2, 'Jeddah store': 8 } })

  // The other page is behind, and learns of it.
  await sender.getByTestId(/^transfer-cancel-(?!.*-sure$)/).click()
  await sender.getByTestId(/^transfer-cancel-.*-sure$/).click()
  expect(await sender.getByTestId('transfer-msg').innerText()).toBe('This action is not possible for this transfer.')
  await sender.getByTestId(/^transfer-cancel-(?!.*-sure$)/).waitFor({ state: 'detached' })
})
