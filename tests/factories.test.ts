/*
 * Runs a carpentry, a workshop and a restaurant in a browser against a started app. Starting goods
 * are written straight through the user's database client, the work itself is done by pressing
 * what the page shows, and the stock is read back through the client to see what was really
 * booked. One app serves the tests from beforeAll to afterAll, and each test signs up a user of
 * its own, so none leans on what another left behind. Within a test the steps build on each other:
 * the figures at the end hold only for exactly these quantities in this order.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addDays, todayISO } from '../src/foundation/text/dates'
import { type App, loseAnswer, openTab, openView, press, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
// If startApp fails, app is still undefined here; the optional call keeps that first error from
// being followed by a second one.
afterAll(() => app?.close())

/** Chooses a record by typing a part of its name. */
async function find(page: Page, testId: string, text: string) {
  // Takes the first option offered, so the text has to put the wanted record at the top of the
  // list.
  await page.getByTestId(testId).fill(text)
  await page.getByRole('listbox').getByRole('option').first().click()
}

test('a carpentry knows what a table costs before it sells one, and what it really cost', async () => {
  const { client, email } = await app.user('carpenter')
  await client
    .from('inventory')
    .insert([
      { code: 'OAK', name: 'Oak board', uom: 'm', qty: 20, cost_price: 12.5 },
      { code: 'TABLE', name: 'Dining table' },
    ])
    .throwOnError()
  const page = await app.openAs(email)
  await openView(page, 'navgrp_manufacturing', 'manufacturing')
  await page.getByTestId('mfg-hint').waitFor()

  await openTab(page, 'manufacturing-workspace-tab-boms')
  await press(page, 'bom-new')
  await find(page, 'bom-product', 'dining')
  await find(page, 'rec-line-components-0-component_code', 'oak')
  await page.getByTestId('rec-line-components-0-qty').fill('4')
  await page.getByTestId('rec-line-components-0-waste_pct').fill('10')
  // Four metres with 10 % waste are 4.4 m, and at 12.50 a metre that makes 55.00. Polling is
  // needed because the cost follows the fields with a delay.
  await expect.poll(() => page.getByTestId('bom-cost').textContent()).toContain('55.00')
  await press(page, 'bom-activate')
  await press(page, 'bom-activate-sure')
  await expect.poll(() => page.getByTestId(/^bom-row-/).textContent()).toMatch(/Dining table.*Active.*55\.00/)

  await openTab(page, 'manufacturing-workspace-tab-orders')
  await press(page, 'mo-new')
  await page.getByTestId('mo-qty').fill('5')
  // Five tables need 5 × 4.4 = 22 m of oak and 20 m are there, hence 2 short. Four need 17.6 m, so
  // the order is lowered before it is created.
  await expect.poll(() => page.getByTestId('mo-preview').textContent()).toContain('Short 2')
  await page.getByTestId('mo-qty').fill('4')
  await press(page, 'mo-create')
  // The lookbehind leaves out the confirming button, whose id begins in the same way and ends in
  // -sure.
  await press(page, /^mo-start-.*(?<!-sure)$/)
  await press(page, /^mo-start-.*-sure$/)
  await press(page, /^mo-finish-/)
  await page.getByTestId('mo-scrap').fill('1')
  // The good quantity follows from the scrap: 4 planned less 1 spoilt. The test never types it.
  await expect.poll(() => page.getByTestId('mo-good').inputValue()).toBe('3')
  await press(page, 'mo-finish-save')
  // The scrapped table is paid for by the good ones: 17.6 m at 12.50 are 220, and 220 / 3 = 73.33.
  // Divided by the four planned it would be 55 again.
  await expect.poll(() => page.getByTestId(/^mo-row-/).textContent()).toMatch(/Completed.*73\.33/)

  const { data } = await client.from('inventory').select('code, qty, manufacturing_cost').order('code').throwOnError()
  // Oak falls by the full 17.6 m, from 20 to 2.4, while only the 3 good tables come into stock.
  // Sorting by code fixes the order that toEqual compares.
  expect(data).toEqual([
    { code: 'OAK', qty: 2.4, manufacturing_cost: 0 },
    { code: 'TABLE', qty: 3, manufacturing_cost: 73.3333 },
  ])
})

test('whoever starts a late order says whether its materials were used before a count that found them missing', async () => {
  const { client, email } = await app.user('late.workshop')
  const goods = [
    { id: 'board', code: 'OAK', name: 'Oak board', qty: 60 },
    { id: 'shelf', code: 'SHELF', name: 'Shelf', qty: 0 },
  ]
  await client.from('inventory').insert(goods).throwOnError()
  const bom = { id: 'shelf', product_code: 'SHELF', output_qty: 1, lines: [{ component_code: 'OAK', qty: 1 }] }
  await client.rpc('save_bom', { p_bom: bom, p_activate: true }).throwOnError()
  for (const [id, qty_planned] of [
    ['waited', 20],
    ['begun', 20],
  ]) {
    // The planned start lies two days back and the count below is dated today, so each order may
    // have used its boards before anyone counted.
    const p_order = { id, bom_id: 'shelf', qty_planned, planned_start: addDays(-2) }
    await client.rpc('save_production_order', { p_order }).throwOnError()
  }
  const sheet = { id: 'boards', date: todayISO(), warehouse: null, created_by: 'Sara' }
  await client.rpc('make_stocktake', { p_stocktake: sheet }).throwOnError()
  // The stock says 60 boards and 40 are counted, which is the gap of 20 that the dialog names
  // later. Each order needs 20 too, so either could explain it.
  const p_counts = [{ item_id: 'board', counted_qty: 40, known: null }]
  await client.rpc('count_stock', { p_id: 'boards', p_counts, p_by: 'Sara' }).throwOnError()
  await client.rpc('approve_stocktake', { p_id: 'boards', p_by: 'Sara' }).throwOnError()
  const boards = async () => (await client.from('inventory').select('qty').eq('id', 'board').single()).data?.qty

  const page = await app.openAs(email)
  await openView(page, 'navgrp_manufacturing', 'manufacturing')
  await openTab(page, 'manufacturing-workspace-tab-orders')
  // Starts one order and answers whether the count already saw its materials gone. loseAnswer is
  // set before the press in both steps, as it could not catch a request that is already under way.
  // The double click must not book the materials twice, which the stock read after each start
  // would show.
  const start = async (id: string, counted: boolean) => {
    await press(page, `mo-start-${id}`)
    await loseAnswer(page, 'counted_materials')
    await press(page, `mo-start-${id}-sure`)
    await page.getByText('found 20 too few').waitFor()
    expect(await page.getByRole('dialog').count()).toBe(1)
    await loseAnswer(page, 'start_production')
    await page.getByTestId(`mo-counted-${counted}`).dblclick()
    await page.getByRole('dialog').waitFor({ state: 'detached' })
  }
  // Not yet used at the count, so the boards are taken now: 40 − 20 = 20.
  await start('waited', false)
  expect(await boards()).toBe(20)
  // Already missing at the count, so taking them again would be wrong and the stock stays at 20.
  await start('begun', true)
  expect(await boards()).toBe(20)
})

test('two waiters serve one table, and the guest pays what was ordered by then', async () => {
  const { client, email } = await app.user('restaurant')
  await client.from('inventory').insert({ code: 'BEANS', name: 'Coffee beans', qty: 1, cost_price: 80 }).throwOnError()
  await client.from('rest_tables').insert({ code: 'T1', name: 'Window' }).throwOnError()
  const recipe = [{ code: 'BEANS', qty: 0.018 }]
  const menu = [
    { name: 'Coffee', price: 10, recipe },
    { name: 'Cake', price: 20, recipe: [] },
  ]
  await client.from('rest_menu_items').insert(menu).throwOnError()
  // Long menus are scrolled; no dish gives up its room.
  const others = Array.from({ length: 60 }, (_, place) => ({ name: `Dish ${place}`, price: 5, recipe: [] }))
  await client.from('rest_menu_items').insert(others).throwOnError()

  // Both pages belong to the same account, so they work on the same tables and orders.
  const waiters = await Promise.all([app.openAs(email), app.openAs(email)])
  for (const page of waiters) {
    await openView(page, 'navgrp_restaurant', 'restaurant')
    await openTab(page, 'restaurant-workspace-tab-orders')
  }
  const [sara, omar] = waiters
  await sara.setViewportSize({ width: 768, height: 1024 })
  await press(sara, 'ro-new')
  await sara.getByTestId('ro-find').fill('coffee')
  // Two coffees are two presses of one place.
  await sara.getByTestId('ro-item-Coffee').dblclick()
  await press(sara, 'ro-save')
  await press(sara, /^ro-pay-/)
  // Two coffees at 10 are 20, and 15 % tax makes 23.00.
  await expect.poll(() => sara.getByTestId('ro-pay-total').textContent()).toContain('23.00')
  const bill = sara.getByRole('dialog')
  await expect.poll(() => bill.textContent()).toMatch(/Table .*T1.*Coffee/)

  // The guests want cake while the bill is on its way.
  await openTab(omar, 'restaurant-workspace-tab-tables')
  // Omar's orders tab was opened before Sara saved, so he leaves it and comes back before he looks
  // for her order.
  await openTab(omar, 'restaurant-workspace-tab-orders')
  await press(omar, /^ro-edit-/)
  await omar.getByTestId('ro-find').fill('cak')
  await omar.keyboard.press('Enter')
  await expect.poll(() => omar.getByTestId('ro-lines').textContent()).toContain('Cake')
  await press(omar, 'ro-save')
  // Sara may confirm only once the cake is saved; otherwise her payment could get there first and
  // nothing would have changed.
  await omar.getByTestId('ro-form').waitFor({ state: 'detached' })

  // This confirmation still rests on 23.00, so it takes no money but shows the new total, (20 +
  // 20) × 1.15 = 46.00. The second one pays that.
  await press(sara, 'ro-pay-confirm')
  await sara.getByTestId('ro-pay-changed').waitFor()
  await expect.poll(() => sara.getByTestId('ro-pay-total').textContent()).toContain('46.00')
  await press(sara, 'ro-pay-confirm')
  await expect.poll(() => sara.getByTestId(/^ro-row-/).textContent()).toMatch(/46\.00.*Paid/)

  // No guest eats within the second for which a board that was just opened holds.
  const board = async () => {
    await openTab(sara, 'restaurant-workspace-tab-tables')
    await openTab(sara, 'restaurant-workspace-tab-overview')
    return sara.getByTestId('dash-kpi-k_cash').textContent()
  }
  await expect.poll(board).toContain('46.00')
  // Two coffees use 0.036 of the beans at 80, which costs 2.88. Against sales of 40 before tax
  // that is 7.2 %, and 1 − 0.036 leaves the 0.964 below.
  await expect.poll(() => sara.getByTestId('dash-kpi-k_cost').textContent()).toContain('7.2%')
  const { data } = await client.from('inventory').select('qty').throwOnError()
  expect(data).toEqual([{ qty: 0.964 }])
})
