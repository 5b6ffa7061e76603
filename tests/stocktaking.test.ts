import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

test('a count goes on without the network and in a page that was closed, and sets the stock right', async () => {
  const owner = await app.user('counting.owner')
  const places = { Shop: 100 }
  await owner.client
    .from('inventory')
    .insert([
      { id: 'sold', name: 'Coffee', qty: 20, cost_price: 2, stock_by_warehouse: places },
      { id: 'short', name: 'Tea', qty: 100, cost_price: 3, stock_by_warehouse: places },
      { id: 'left', name: 'Water', qty: 100, cost_price: 1, stock_by_warehouse: places },
    ])
    .throwOnError()

  const page = await app.openAs(owner.email)
  const openCounts = async () => {
    await openView(page, 'navgrp_purchasing', 'scm')
    await openTab(page, 'procurement-workspace-branch-wh')
    await openTab(page, 'procurement-workspace-tab-stocktake')
  }
  await openCounts()
  await page.getByTestId('stocktake-new').click()
  await page.getByTestId('stocktake-f-warehouse').selectOption('Shop')
  await page.getByTestId('stocktake-save').click()

  // From here on by keyboard alone.
  await page.locator('[data-testid=stocktake-count-sold]:focus').waitFor()
  await page.context().setOffline(true)
  await page.keyboard.type('20')
  await page.keyboard.press('Enter')
  await page.keyboard.type('98')
  await page.getByTestId('stocktake-waiting').waitFor()
  expect(await page.getByTestId('stocktake-sum-net').innerText()).toContain('-6.00')

  // The page is closed before anything could be sent.
  const counting = '**/rpc/count_stock'
  await page.route(counting, route => route.abort())
  await page.context().setOffline(false)
  await page.reload()
  await page.getByTestId('sidebar').waitFor()
  await page.unroute(counting)
  await openCounts()
  await page.getByTestId(/^stocktake-row-/).click()
  await page.getByTestId('stocktake-state').filter({ hasText: 'Saved' }).waitFor()
  expect(await page.getByTestId('stocktake-sum-lines_counted').innerText()).toContain('2 / 3')

  await page.getByTestId('stocktake-back').click()
  await page.getByTestId(/^stocktake-approve-/).click()
  expect(await page.getByTestId('stocktake-result').innerText()).toContain('1 item adjusted')
  const { data: items } = await owner.client.from('inventory').select('id, qty, stock_by_warehouse').order('name')
  expect(items).toEqual([
    { id: 'sold', qty: 20, stock_by_warehouse: { Shop: 20 } },
    { id: 'short', qty: 98, stock_by_warehouse: { Shop: 98 } },
    { id: 'left', qty: 100, stock_by_warehouse: places },
  ])
  await page.getByTestId(/^stocktake-approve-/).waitFor({ state: 'detached' })
})
