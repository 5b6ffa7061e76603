/*
 * Browser tests of buying, from the draft of an order to its receipt, its bill and the cancelling
 * of either. They share one app, and each test has its own company, so stock and cash begin empty
 * or with what the test puts in. Later states are often prepared through database calls, and the
 * page then does the step in question. Answers are lost on purpose along the way, to show that a
 * repeated or interrupted step books nothing twice.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { todayISO } from '../src/foundation/text/dates'
import { type App, loseAnswer, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

test('a draft is approved within the limit, its goods come in once, and the bill takes the money alone', async () => {
  const owner = await app.user('buying.owner')
  const buyer = await app.user('buyer')
  // The login and the limit are written with the service key; the buyer then works with no more
  // than these grant.
  const service = app.backend.client(app.backend.serviceKey)
  await service
    .from('staff_logins')
    .insert({
      user_id: buyer.id,
      company_id: owner.id,
      permissions: { ver: 2, views: ['scm', 'purchases'], approvals: ['warehouse'] },
    })
    .throwOnError()
  // Its screen is locked until the service unlocks it.
  await service
    .from('approval_limits')
    .insert({ tenant_id: owner.id, dept: 'warehouse', max_amount: 135 })
    .throwOnError()
  // Ten at 5 are in stock, which is where the average cost below starts from.
  await owner.client.from('inventory').insert({ code: 'A1', name: 'قهوة', qty: 10, cost_price: 5 }).throwOnError()
  // Stock by code and cash by amount, both sorted, so that one comparison covers everything booked
  // so far. Amounts paid out are negative, hence -115 comes before -20.
  const books = async () => {
    const { data: items } = await owner.client.from('inventory').select('code, qty, cost_price').order('code')
    const { data: cash } = await owner.client.from('cashbox').select('amount').order('amount')
    return [items?.map(({ code, qty, cost_price }) => [code, qty, cost_price]), cash?.map(({ amount }) => amount)]
  }

  const page = await app.openAs(buyer.email)
  await openView(page, 'navgrp_purchasing', 'scm')
  await openTab(page, 'procurement-workspace-branch-src')
  await openTab(page, /tab-orders$/)
  // Works for the order and the bill alike, as their test ids differ in the prefix alone. A form
  // that stays open fails here.
  const save = async (form: string) => {
    await page.getByTestId(`${form}-save`).click()
    await page.getByTestId(`${form}-form`).waitFor({ state: 'detached' })
  }
  // Finds the button by its prefix, as the id of the order isn't known. The text filters below
  // make each click wait until the order has reached the step before.
  const next = () => page.getByTestId(/^po-advance-/)

  await page.getByTestId('po-new').click()
  await page.getByTestId('po-supplier').fill('Al Amal')
  // A whole code is enough once the page knows its items.
  await page.getByTestId('po-line-0-code').fill('a')
  await page.getByRole('listbox').waitFor()
  // The code is typed in small letters and still finds A1, whose cost price of 5 is filled in.
  await page.getByTestId('po-line-0-code').fill('a1')
  expect(await page.getByTestId('po-line-0-price').inputValue()).toBe('5')
  await page.getByTestId('po-line-0-qty').fill('11')
  // Overwrites the suggested 5, so the goods arrive dearer than those in stock.
  await page.getByTestId('po-line-0-price').fill('6')
  await page.getByTestId('po-add-line').click()
  // No such item exists yet; receiving the order creates it.
  await page.getByTestId('po-line-1-code').fill('NEW')
  await page.getByTestId('po-line-1-description').fill('Cups')
  await page.getByTestId('po-line-1-qty').fill('5')
  await page.getByTestId('po-line-1-price').fill('8')
  await page.getByTestId('po-freight').fill('20')
  await save('po')

  expect(await page.getByTestId(/^po-open-/).innerText()).toMatch(/^PO-000001\s—\sAl Amal$/)

  // A draft is changed as long as it is one.
  await page.getByTestId(/^po-edit-/).click()
  // With 11 the order came to 66 + 40 = 106, with 15% tax 121.90, and with freight 141.90. With 10
  // it is 100 + 15 + 20 = 135, exactly the limit.
  await page.getByTestId('po-line-0-qty').fill('10')
  await save('po')
  await next().filter({ hasText: 'Awaiting Vendor Approval' }).click()
  await next().filter({ hasText: 'Items Dispatched' }).click()
  // Once dispatched, the order has left the draft state and offers no editing.
  expect(await page.getByTestId(/^po-edit-/).count()).toBe(0)

  // The goods come in, but the answer is lost: they come in once, and nobody hears of it.
  await loseAnswer(page, 'advance_purchase_order')
  await next().filter({ hasText: 'Fully Received' }).click()
  await next().waitFor({ state: 'detached' })
  // The bill form opens although the answer was lost, so the page has found out by itself that the
  // goods are in.
  await page.getByTestId('pur-form').waitFor()
  // The freight of 20 is spread over goods worth 100, which adds a fifth to each price: 6 becomes
  // 7.20 and 8 becomes 9.60. A1 then averages (10 × 5 + 10 × 7.20) / 20 = 6.10.
  const received = [
    ['A1', 20, 6.1],
    ['NEW', 5, 9.6],
  ]
  // Receiving moves stock but no money, so the cashbox is still empty.
  expect(await books()).toEqual([received, []])

  // A bill that isn't stored keeps all that was typed.
  await page.getByTestId('pur-payment-ref').fill('R-7')
  const posting = '**/rpc/post_purchase'
  // Stopped before it reaches the server, so nothing is posted, unlike an answer that is lost
  // after the work was done.
  await page.route(posting, route => route.abort())
  // The wait is set up together with the click, or a quick failure could go by unnoticed.
  await Promise.all([page.waitForEvent('requestfailed'), page.getByTestId('pur-save').click()])
  await page.unroute(posting)
  await page.locator('[data-testid=pur-save]:enabled').waitFor()
  expect(await page.getByTestId('pur-payment-ref').inputValue()).toBe('R-7')
  await save('pur')
  await page.getByTestId(/^po-bill-/).waitFor({ state: 'detached' })
  // The bill leaves stock and cost as they were. The cash shows 115 for the goods with tax and the
  // freight of 20 as an entry of its own.
  expect(await books()).toEqual([received, [-115, -20]])

  await openView(page, 'navgrp_purchasing', 'purchases')
  await expect
    .poll(() => page.getByTestId(/^pur-list-row-/).innerText())
    .toMatch(/PUR-000001\s+Al Amal[\s\S]+#R-7\s+100\.00\s+15\.00\s+115\.00/)
})

test('a wrong bill is cancelled from its record, and struck through in the list', async () => {
  const { email, client } = await app.user('cancelling.owner')
  // The company has no items, so posting this bill creates A1 with a quantity of 2.
  const items = [{ id: 'l', item_code: 'A1', description: 'Coffee', qty: 2, unit_price: 1000, tax_rate: 15 }]
  const bill = { id: 'too-dear', supplier_name: 'Al Amal', date: todayISO(), payment_method: 'cash', items }
  await client.rpc('post_purchase', { p_bill: bill }).throwOnError()
  const page = await app.openAs(email)
  await openView(page, 'navgrp_purchasing', 'purchases')
  await page.getByTestId('pur-list-row-too-dear').click()
  await page.getByTestId('pur-cancel').click()
  await page.getByTestId('pur-cancel-sure').click()
  await page.getByTestId('record-status').filter({ hasText: 'Cancelled' }).waitFor()
  expect(await page.getByTestId('pur-cancel').count()).toBe(0)
  // Cancelling takes the 2 out again; the item itself remains, at 0.
  expect((await client.from('inventory').select('qty')).data).toEqual([{ qty: 0 }])
  expect(await page.getByTestId('pur-list-row-too-dear').getAttribute('class')).toContain('line-through')
})

// Two orders of 20 are on their way while 60 are in stock, and a count finds 100. The surplus of
// 40 may be these very goods, so each receipt has to ask. Said to be counted, they leave the stock
// at 100; said to have come since, they add 20.
test('whoever receives what a count had found says once whether it was counted', async () => {
  const { email, client } = await app.user('received.late')
  await client.from('inventory').insert({ id: 'late', code: 'A1', name: 'قهوة', qty: 60 }).throwOnError()
  const items = [{ id: 'l', item_code: 'A1', description: 'قهوة', qty: 20, unit_price: 10, tax_rate: 15 }]
  for (const id of ['counted', 'came-since']) {
    const order = { id, supplier_name: 'Al Amal', date: todayISO(), items }
    await client.rpc('save_purchase_order', { p_order: order }).throwOnError()
    // p_from names the state the order leaves, so the two calls must run in this order. Afterwards
    // it is ready to be received.
    for (const p_from of ['draft', 'awaiting_approval'])
      await client.rpc('advance_purchase_order', { p_id: id, p_from }).throwOnError()
  }
  const sheet = { id: 'count', date: todayISO(), warehouse: null, created_by: 'Sara' }
  await client.rpc('make_stocktake', { p_stocktake: sheet }).throwOnError()
  const counts = [{ item_id: 'late', counted_qty: 100, known: null }]
  await client.rpc('count_stock', { p_id: 'count', p_counts: counts, p_by: 'Sara' }).throwOnError()
  // Approving the count sets the stock from 60 to 100, which leaves 40 unexplained.
  await client.rpc('approve_stocktake', { p_id: 'count', p_by: 'Sara' }).throwOnError()
  const stock = async () => (await client.from('inventory').select('qty').single()).data?.qty

  const page = await app.openAs(email)
  await openView(page, 'navgrp_purchasing', 'scm')
  await openTab(page, 'procurement-workspace-branch-src')
  await openTab(page, /tab-orders$/)
  await loseAnswer(page, 'counted_goods')
  // Neither the second click nor the lost answer may receive the goods unasked.
  await page.getByTestId('po-advance-counted').dblclick()
  const asked = page.getByRole('dialog', { name: /^Receive/ })
  await asked.getByText('found 40 too many').waitFor()
  // Enter must not choose an answer: the order still has its receive button after Escape.
  await page.keyboard.press('Enter')
  await page.keyboard.press('Escape')
  await asked.waitFor({ state: 'detached' })
  expect(await stock()).toBe(100)

  await page.getByTestId('po-advance-counted').click()
  await loseAnswer(page, 'advance_purchase_order')
  await page.getByTestId('po-counted-true').click()
  await page.getByTestId('pur-form').waitFor()
  // The question isn't put again, although the answer to the receipt was lost.
  expect(await asked.count()).toBe(0)
  expect(await stock()).toBe(100)
  // Playwright dismisses a browser dialog nobody listens for, so the listener has to be there
  // before the form is closed.
  page.once('dialog', unsaved => unsaved.accept())
  await page.getByTestId('modal-close').click()

  await page.getByTestId('po-advance-came-since').click()
  // The first 20 were said to be in the count, so 20 of the surplus of 40 are left.
  await asked.getByText('found 20 too many').waitFor()
  await page.getByTestId('po-counted-false').click()
  await page.getByTestId('pur-form').waitFor()
  expect(await stock()).toBe(120)
})

test('an order that won’t come is called off from its record', async () => {
  const { email, client } = await app.user('calling.off')
  const items = [{ id: 'l', item_code: 'A1', description: 'Coffee', qty: 2, unit_price: 10, tax_rate: 15 }]
  const order = { id: 'late-order', supplier_name: 'Al Amal', date: todayISO(), items }
  await client.rpc('save_purchase_order', { p_order: order }).throwOnError()
  // Two steps take the order out of the draft state, up to the point where its goods could be
  // received.
  for (const p_from of ['draft', 'awaiting_approval'])
    await client.rpc('advance_purchase_order', { p_id: order.id, p_from }).throwOnError()
  const page = await app.openAs(email)
  await openView(page, 'navgrp_purchasing', 'scm')
  await openTab(page, 'procurement-workspace-branch-src')
  await openTab(page, /tab-orders$/)
  await page.getByTestId('po-open-late-order').click()
  await page.getByTestId('po-call-off').click()
  await page.getByTestId('po-call-off-sure').click()
  await page.getByTestId('po-view').waitFor({ state: 'detached' })
  await page.getByTestId('po-late-order').filter({ hasText: 'Cancelled' }).waitFor()
  // A cancelled order stays in the list, but can be neither moved on nor billed.
  expect(await page.getByTestId(/^po-(advance|bill)-/).count()).toBe(0)
})
