import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

const openPurchasing = (page: Page, tab: string) => openTab(page, `procurement-workspace-tab-${tab}`)

async function addQuote(page: Page, supplier: string, price: string) {
  await page.getByTestId('rfq-add-quote').click()
  await page.getByTestId('quote-supplier').fill(supplier)
  await page.getByTestId('quote-price').fill(price)
  await page.getByTestId('quote-save').click()
}

test('a clerk asks for goods, a manager awards the best quote, and another one once that order is given up', async () => {
  const owner = await app.user('sourcing.owner')
  await owner.client.from('inventory').insert({ code: 'A4', name: 'Paper', qty: 0 }).throwOnError()
  const employ = async (name: string, approvals: string[]) => {
    const { id, email } = await app.user(name)
    await app.backend
      .client(app.backend.serviceKey)
      .from('staff_logins')
      .insert({ user_id: id, company_id: owner.id, permissions: { ver: 2, views: ['scm'], approvals } })
      .throwOnError()
    const page = await app.openAs(email)
    await openView(page, 'navgrp_purchasing', 'scm')
    await openTab(page, 'procurement-workspace-branch-src')
    return page
  }

  // The answer is lost, and the clerk saves again.
  const clerk = await employ('sourcing.clerk', [])
  await clerk.getByTestId('pr-new').click()
  await clerk.getByTestId('pr-line-desc').fill('pap')
  await clerk.getByRole('listbox').getByRole('option').click()
  await clerk.getByTestId('pr-line-qty').fill('20')
  const saving = '**/rpc/save_requisition'
  await clerk.route(saving, async route => {
    await route.fetch()
    await route.abort()
  })
  await Promise.all([clerk.waitForEvent('requestfailed'), clerk.getByTestId('pr-save').click()])
  await clerk.unroute(saving)
  await clerk.getByTestId('pr-save').click()
  await clerk.getByTestId('pr-form').waitFor({ state: 'detached' })
  expect(await clerk.getByTestId('pr-row').count()).toBe(1)
  expect(await clerk.getByTestId('pr-approve').count()).toBe(0)

  const manager = await employ('sourcing.manager', ['warehouse'])
  await manager.getByTestId('pr-approve').click()
  await manager.getByTestId('pr-rfq').click()
  await addQuote(manager, 'Dear', '9')
  await addQuote(manager, 'Cheap', '8')
  await openPurchasing(clerk, 'match')
  await openPurchasing(clerk, 'sourcing')
  await clerk.getByTestId('rfq-add-quote').waitFor()

  const award = async (place: number) => {
    await manager.getByTestId('rfq-compare').click()
    await manager.getByTestId('quote-award').nth(place).click()
    await manager.getByTestId('quote-compare').waitFor({ state: 'detached' })
    const { data } = await owner.client.from('purchase_orders').select('id, supplier_name, total, items').throwOnError()
    return data?.[0]
  }
  const order = await award(0)
  expect(order).toMatchObject({ supplier_name: 'Cheap', total: 184, items: [{ item_code: 'A4', qty: 20 }] })

  // The clerk's page is behind.
  await addQuote(clerk, 'Late', '1')
  await clerk.getByText(/RFQ-\d+-000001.* has been awarded/).waitFor()

  await openPurchasing(manager, 'orders')
  await manager.getByTestId(`po-cancel-${order?.id}`).click()
  await manager.getByTestId('po-cancel-save').click()
  await manager.getByTestId('po-cancel-form').waitFor({ state: 'detached' })
  await openPurchasing(manager, 'sourcing')
  await manager.getByTestId('rfq-add-quote').waitFor()
  expect(await award(1)).toMatchObject({ supplier_name: 'Dear' })
})
