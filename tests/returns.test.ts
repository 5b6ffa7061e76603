import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

/** An owner's company with some coffee in stock, and the client of its owner. */
async function company(name: string) {
  const { id, email, client } = await app.user(name)
  await client.from('inventory').insert({ code: 'A1', name: 'قهوة', qty: 10 }).throwOnError()
  const inStock = async () => (await client.from('inventory').select('qty').single()).data?.qty
  return { id, email, client, inStock }
}

test('goods go back to their supplier, but never more than there are or than a bill holds', async () => {
  const { email, client, inStock } = await company('returning.owner')
  // This supplier stands in no register.
  const items = [{ id: 'l', item_code: 'A1', description: 'Coffee', qty: 2, unit_price: 100, tax_rate: 15 }]
  const bill = { id: 'sent-back', supplier_name: 'Al Amal', date: '2026-01-05', payment_method: 'credit', items }
  await client.rpc('post_purchase', { p_bill: bill }).throwOnError()
  const noor = ['S-1', 'S-2'].map(code => ({ id: `noor ${code}`, name: 'Noor', code }))
  await client.from('suppliers').insert(noor).throwOnError()
  // Both have an account, where lists tell them apart.
  for (const { id } of noor) {
    const advance = {
      id: `to ${id}`,
      supplier_id: id,
      supplier_name: 'Noor',
      amount: 10,
      method: 'cash',
      date: bill.date,
    }
    await client.rpc('pay_supplier', { p_payment: advance, p_advance: true }).throwOnError()
  }
  const page = await app.openAs(email)
  await openView(page, 'navgrp_purchasing', 'scm')
  await openTab(page, /branch-wh$/)
  await openTab(page, /tab-preturns$/)
  const save = async () => {
    await page.getByTestId('preturns-save').click()
    await page.getByTestId('preturns-form').waitFor({ state: 'detached' })
  }
  const complete = async () => {
    await page.getByTestId(/^preturns-complete-.*(?<!-sure)$/).click()
    await page.getByTestId(/^preturns-complete-.*-sure$/).click()
  }
  const message = page.getByTestId('preturns-msg')

  await page.getByTestId('preturns-new').click()
  await page.getByTestId('preturns-f-supplier_name').fill('amal')
  await page.getByRole('option', { name: 'Al Amal' }).click()
  await page.getByTestId('preturns-f-reason').fill('Stale')
  await page.getByTestId('rec-addline-lines').click()
  await page.getByTestId('rec-line-lines-0-item_code').fill('a1')
  await page.getByRole('option', { name: 'A1' }).click()
  await page.getByTestId('rec-line-lines-0-qty').fill('13')
  await page.getByTestId('rec-line-lines-0-unit_cost').fill('2.5')
  await save()
  await complete()
  await message.filter({ hasText: 'Quantity exceeds stock — قهوة' }).waitFor()

  await page.getByTestId(/^preturns-edit-/).click()
  await page.getByTestId('rec-line-lines-0-qty').fill('4')
  await save()
  await complete()
  await message.filter({ hasText: 'Return completed' }).waitFor()
  expect(await inStock()).toBe(8)
  expect(await page.getByTestId(/^preturns-(edit|complete|del)-/).count()).toBe(0)
  expect(await page.getByTestId('dash-kpi-value').innerText()).toContain('10.00')

  await page.getByTestId('preturns-new').click()
  await page.getByTestId('preturns-f-purchase_ref').fill('pur-000001')
  await page.getByRole('option', { name: 'Al Amal' }).click()
  await page.getByTestId('preturns-f-reason').fill('Stale')
  await page.getByTestId('rec-line-lines-0-qty').fill('3')
  await page.getByTestId('preturns-save').click()
  await page.getByText('More than returnable').waitFor()
  await page.getByTestId('rec-line-lines-0-qty').fill('2')
  await save()
  await complete()
  await expect.poll(inStock).toBe(6)
  const { data: statement } = await client.rpc('supplier_statement', { p_supplier: 'Al Amal' })
  expect(statement.totals).toMatchObject({ bills: 230, returns: 241.5 })

  // Of two suppliers with one name, the chosen one gets them.
  await page.getByTestId('preturns-new').click()
  await page.getByTestId('preturns-f-supplier_name').fill('noor')
  await page.getByRole('option', { name: 'S-2' }).click()
  await page.getByTestId('preturns-f-reason').fill('Stale')
  await page.getByTestId('rec-addline-lines').click()
  await page.getByTestId('rec-line-lines-0-item_code').fill('a1')
  await page.getByRole('option', { name: 'A1' }).click()
  await page.getByTestId('rec-line-lines-0-qty').fill('1')
  await save()
  const { data: drafts } = await client
    .from('purchase_returns')
    .select('supplier_id, supplier_name')
    .eq('status', 'draft')
  expect(drafts).toEqual([{ supplier_id: 'noor S-2', supplier_name: 'Noor' }])
})

test('what a customer brings back is paid back once, also when the answer gets lost', async () => {
  const { email, client, inStock } = await company('credited.owner')
  const items = [{ id: 'l', item_code: 'A1', description: 'Coffee', qty: 5, unit_price: 100, tax_rate: 15 }]
  const sale = { id: 'credited', date: '2026-01-05', customer_name: 'Huda', payment_method: 'cash', items }
  await client
    .rpc('post_invoice', { p_invoice: { ...sale, discount_type: 'percent', discount_value: 10 } })
    .throwOnError()

  const page = await app.openAs(email)
  await openView(page, 'navgrp_sales', 'sales')
  await openTab(page, /branch-sell$/)
  await openTab(page, /tab-sreturns$/)
  await page.getByTestId('sreturns-new').click()
  await page.getByTestId('sreturns-f-invoice_id').fill('huda')
  await page.getByRole('option', { name: 'Huda' }).click()
  await page.getByTestId('sreturns-f-reason').fill('Too dark')
  await page.getByTestId('rec-line-lines-0-qty').fill('6')
  await page.getByTestId('sreturns-save').click()
  await page.getByTestId('sreturns-error').filter({ hasText: 'More than returnable' }).waitFor()
  await page.getByTestId('rec-line-lines-0-qty').fill('2')
  await page.getByTestId('sreturns-save').click()
  // Whoever approves sees for what.
  await page
    .getByTestId(/^sreturns-row-/)
    .getByText('SR-000001')
    .click()
  const asked = page.getByTestId('record-details')
  await asked.filter({ hasText: '207.00' }).filter({ hasText: 'Too dark' }).getByText('Coffee ×2').waitFor()
  await page.keyboard.press('Escape')
  await page.getByTestId(/^sreturns-approve-/).click()

  await page.route('**/rpc/complete_sales_return', async route => {
    await route.fetch()
    await route.abort()
  })
  await page.getByTestId(/^sreturns-issue-/).click()
  // Nothing moves as long as nobody knows: who presses there again gives nothing back twice.
  await page.getByText('No connection').waitFor()
  await page.unroute('**/rpc/complete_sales_return')
  await page.getByTestId(/^sreturns-issue-/).click()
  await page.getByTestId('sreturns-msg').getByText('CN-000001').waitFor()
  expect(await page.getByTestId(/^sreturns-(issue|approve|del)-/).count()).toBe(0)
  const { data: notes } = await client.from('invoice_notes').select('total, reason')
  expect(notes).toEqual([{ total: 207, reason: 'Too dark' }])
  expect(await inStock()).toBe(7)
})

test('whoever approves and sells nothing himself decides by the bells on a return at a till, and on a vacancy', async () => {
  const owner = await company('till.owner')
  const items = [{ id: 'l', item_code: 'A1', description: 'Coffee', qty: 5, unit_price: 100, tax_rate: 15 }]
  const sale = { id: 'from-till', date: '2026-01-05', customer_name: 'Huda', payment_method: 'credit', items }
  await owner.client.rpc('post_invoice', { p_invoice: sale }).throwOnError()
  const shift = await owner.client.rpc('pos_open_shift', { p_id: 'till-day', p_cashier: 'Sara' }).throwOnError()
  const back = { id: 'back', invoice_id: sale.id, reason: 'Too dark', lines: [{ line_id: 'l', qty: 2 }] }
  await owner.client.rpc('request_sales_return', { p_return: { ...back, shift_id: shift.data.id } }).throwOnError()
  await owner.client
    .from('hiring_requests')
    .insert({ id: 'wanted', job_title: 'Baker', department: 'Kitchen', status: 'pending_hr' })
    .throwOnError()
  const approver = await app.user('approver')
  const permissions = { ver: 2, views: ['expenses'], approvals: ['finance', 'hr'] }
  await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert({ user_id: approver.id, company_id: owner.id, permissions })
    .throwOnError()

  const page = await app.openAs(approver.email)
  await page.getByTestId('approvals-btn').click()
  await page.getByTestId('bell-return-back').click()
  const dialog = page.getByRole('dialog')
  await dialog
    .filter({ hasText: 'Too dark' })
    .filter({ hasText: 'Good — back to stock' })
    .getByText('Coffee ×2')
    .waitFor()
  await page.getByTestId('return-approve').click()
  await page.getByTestId('return-issue').click()
  await page.getByTestId('return-msg').getByText('CN-000001').waitFor()
  expect(await dialog.getByRole('button', { name: /Approve|Reject|Issue|New/ }).count()).toBe(0)
  expect(await owner.inStock()).toBe(7)
  await page.keyboard.press('Escape')
  await page.getByTestId('approvals-btn').waitFor({ state: 'detached' })

  await openView(page, 'navgrp_finance', 'journal')
  await page.getByTestId('alerts-btn').click()
  await page.getByRole('button', { name: 'Baker' }).click()
  await page.getByTestId('hire-manage').click()
  await page.getByRole('dialog').getByText('Baker').waitFor()
})
