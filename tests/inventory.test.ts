import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

test('an item is added by keyboard, and a count corrected while a till sells keeps both changes', async () => {
  const { email, client: till } = await app.user('stock')
  const stored = async () => (await till.from('inventory').select('id, code, name, qty, cost_price, sale_price')).data

  const page = await app.openAs(email)
  await openView(page, 'navgrp_scm', 'inventory')

  await page.getByTestId('inv-new').click()
  await page.keyboard.type('قهوة')
  await page.keyboard.press('Tab')
  await page.keyboard.type('10')
  await page.getByTestId('item-cost').focus()
  await page.keyboard.type('20.5')
  await page.keyboard.press('Enter')
  const row = page.locator('[data-testid^=stock-items-row-]')
  await row.waitFor()
  const [item] = (await stored())!
  expect(item).toMatchObject({ code: 'SKU-001', name: 'قهوة', qty: 10, cost_price: 20.5, sale_price: 0 })

  await page.getByTestId('inv-edit-btn').click()
  await page.getByTestId('item-qty').fill('12')
  await till.rpc('inventory_apply', { p_changes: [{ id: item.id, qty: -1 }] })
  await till.from('inventory').update({ cost_price: 21 }).eq('id', item.id)
  await page.getByTestId('item-sale-price').fill('30')
  await page.getByTestId('item-save').click()
  await page.getByTestId('item-form').waitFor({ state: 'detached' })
  expect(await stored()).toEqual([{ ...item, qty: 11, cost_price: 21, sale_price: 30 }])
  expect(await row.innerText()).toMatch(/\b11\b/)
})

test('two devices that have been open since the morning neither share a code nor undo a sale', async () => {
  const { email, client } = await app.user('two.devices')
  const openRegister = async () => {
    const page = await app.openAs(email)
    await openView(page, 'navgrp_scm', 'inventory')
    await page.getByText('No items yet').waitFor()
    return page
  }
  const [first, second] = [await openRegister(), await openRegister()]
  const add = async (page: typeof first, name: string) => {
    await page.getByTestId('inv-new').click()
    await page.getByTestId('item-name').fill(name)
    await page.getByTestId('item-qty').fill('10')
    await page.getByTestId('item-save').click()
  }
  await add(first, 'Tea')
  await first.getByTestId('item-form').waitFor({ state: 'detached' })
  await add(second, 'Coffee')
  await second.locator('[data-toast=error]').filter({ hasText: 'This code is already in use' }).waitFor()
  await expect.poll(() => second.getByTestId('item-code').inputValue()).toBe('SKU-002')
  await second.getByTestId('item-save').click()
  await second.getByTestId('item-form').waitFor({ state: 'detached' })

  const { data: tea } = await client.from('inventory').select('id').eq('code', 'SKU-001').single().throwOnError()
  await client.rpc('inventory_apply', { p_changes: [{ id: tea?.id, qty: -3 }] }).throwOnError()
  await first.getByTestId('inv-edit-btn').click()
  expect(await first.getByTestId('item-qty').inputValue()).toBe('7')
  await first.getByTestId('item-qty').fill('8')
  await first.getByTestId('item-save').click()
  await first.getByTestId('item-form').waitFor({ state: 'detached' })
  const { data: stock } = await client.from('inventory').select('code, name, qty').order('code')
  expect(stock).toEqual([
    { code: 'SKU-001', name: 'Tea', qty: 8 },
    { code: 'SKU-002', name: 'Coffee', qty: 10 },
  ])

  const { data: gone } = await client.from('inventory').select('id').eq('code', 'SKU-002').single().throwOnError()
  await client.rpc('inventory_apply', { p_changes: [{ id: gone?.id, qty: -10 }] }).throwOnError()
  await client.from('inventory').delete().eq('code', 'SKU-002').throwOnError()
  const coffee = second.locator('[data-testid^=stock-items-row-]').filter({ hasText: 'Coffee' })
  await coffee.click()
  await coffee.waitFor({ state: 'detached' })
})

test('lists, transfers and counts tell the same balance of a warehouse', async () => {
  const { email, client } = await app.user('three.places')
  const places = { Store: 170, Olaya: 15, Jeddah: -14 }
  const { data: branches } = await client
    .from('branches')
    .insert([{ name: 'Olaya' }, { name: 'Jeddah' }])
    .select()
    .order('code')
    .throwOnError()
  await client
    .from('warehouses')
    .insert([
      { code: 'S', name: 'Store', branch_id: branches[0].id },
      { code: 'O', name: 'Olaya', branch_id: branches[0].id },
      { code: 'J', name: 'Jeddah', branch_id: branches[1].id },
    ])
    .throwOnError()
  const { data: item } = await client
    .from('inventory')
    .insert({ code: 'A1', name: 'Coffee', qty: 171, warehouse: 'Store', stock_by_warehouse: places })
    .select()
    .single()
    .throwOnError()
  const p_transfer = {
    id: `sent ${item.id}`,
    item_id: item.id,
    from_warehouse: 'Store',
    to_warehouse: 'Jeddah',
    qty: 30,
  }
  await client.rpc('transfer_stock', { p_transfer }).throwOnError()

  const page = await app.openAs(email)
  await openView(page, 'navgrp_scm', 'inventory')
  const row = page.getByTestId(`stock-items-row-${item.id}`)
  for (const place of ['Store: 140', 'Olaya: 15', 'Jeddah: \u2066-14\u2069']) await row.getByText(place).waitFor()

  await openView(page, 'navgrp_purchasing', 'scm')
  await openTab(page, 'procurement-workspace-branch-wh')
  await openTab(page, 'procurement-workspace-tab-stock')
  const told = (place: string) => page.getByTestId(`stock-${item.id}-${place}`).innerText()
  // What is on its way is read a moment later.
  await expect.poll(() => Promise.all(['Store', 'Olaya', 'Jeddah'].map(told))).toEqual(['140', '15', '-14'])
  expect(await page.getByTestId('stock-lacking').innerText()).toContain('Jeddah')

  await openTab(page, 'procurement-workspace-tab-transfers')
  await page.getByTestId('transfer-new').click()
  await page.getByTestId('transfer-item').fill('A1')
  const sources = page.getByTestId('transfer-from').locator('option:enabled')
  await expect
    .poll(async () => (await sources.allInnerTexts()).sort())
    .toEqual(['\u2068Olaya\u2069 (15)', '\u2068Store\u2069 (140)'])
  page.once('dialog', dialog => dialog.accept())
  await page.getByTestId('modal-close').click()

  await openTab(page, 'procurement-workspace-tab-stocktake')
  for (const [place, qty] of [
    ['Store', '140'],
    ['Jeddah', '-14'],
  ]) {
    await page.getByTestId('stocktake-new').click()
    await page.getByTestId('stocktake-f-warehouse').selectOption(place)
    await page.getByTestId('stocktake-save').click()
    await page.getByTestId('stocktake-lines').getByText(`\u2066${qty}\u2069`).waitFor()
    await page.getByTestId('stocktake-back').click()
  }
})
