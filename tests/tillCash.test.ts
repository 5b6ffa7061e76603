import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addCartLine, cartTotals, emptyCart, settlePayment } from '../src/pos/offlineOutbox/cart'
import { buildSale } from '../src/pos/offlineOutbox/posInvoice'
import { type App, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

const rows = async <Row>(request: PromiseLike<{ data: Row | null }>) => (await request).data!

/** A shop with a register that has sold one piece for cash, in a shift that is still open. */
async function openShop(name: string, sale_price: number) {
  const { id, email, client } = await app.user(name)
  const branch = await rows(client.from('branches').insert({ name: 'Main street' }).select().single().throwOnError())
  const register = await rows(
    client.from('pos_registers').insert({ name: 'Front', branch_id: branch.id }).select().single().throwOnError(),
  )
  const item = { code: 'TEA', name: 'Tea', sale_price, qty: 9 }
  const tea = await rows(client.from('inventory').insert(item).select().single().throwOnError())
  const opening = { p_id: randomUUID(), p_cashier: 'Sara', p_register_id: register.id }
  const shift = await rows(client.rpc('pos_open_shift', opening).throwOnError())
  const cart = addCartLine(emptyCart(), tea)
  const { total } = cartTotals(cart)
  const paid = settlePayment({ total, cash: total })
  if (!paid.ok) throw new Error(paid.error)
  const place = { shift, cashier: 'Sara', register, customers: [], settings: null, numbering: true }
  const sale = { p: buildSale(cart, paid, place, randomUUID()) }
  const { invoice } = await rows(client.rpc('pos_checkout', sale).throwOnError())
  return { id, email, client, register, shift, invoice }
}

test('what a till sold is in its report, and its cash is due until the bank has it', async () => {
  const { email, client } = await openShop('shop.owner', 10)
  const page = await app.openAs(email)
  const field = (name: string) => page.getByTestId(name)
  await openView(page, 'navgrp_pos', 'pos')
  await field('rep-registers').getByText('BR01-POS01').waitFor()
  expect(await field('dash-kpi-s').textContent()).toContain('11.50 SAR')
  expect(await field('rep-best').getByRole('row').nth(1).textContent()).toContain('Tea')

  await openTab(page, 'posadmin-workspace-branch-dep')
  await page.getByText('1 register holds cash not yet deposited.').waitFor()
  await field('pos-dep-new').click()
  expect(await field('pos-dep-f-amount').inputValue()).toBe('11.5')
  await field('pos-dep-save').click()
  await field('pos-dep-save').waitFor({ state: 'detached' })
  const due = page.getByText('1 register holds cash not yet deposited.')
  await due.waitFor({ state: 'detached' })

  // Rejected, it is due again.
  await field('pos-deposits').getByRole('button', { name: 'Reject' }).click()
  await page.getByText('Deposit rejected; the amount is due again.').waitFor()
  await due.waitFor()
  expect(await rows(client.from('pos_deposits').select('status, amount'))).toEqual([
    { status: 'rejected', amount: 11.5 },
  ])
})

test('an hour in which everything goes wrong at a till ends to the halala', async () => {
  const { id, client, register, shift: before, invoice } = await openShop('hour.owner', 100)
  await client.rpc('pos_close_shift', { p_shift_id: before.id, p_counted_cash: 115 }).throwOnError()
  await client.from('employees').insert({ id: 'sami', name: 'Sami' }).throwOnError()
  const [sami, manager] = [await app.user('hour.sami'), await app.user('hour.manager')]
  await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert([
      { user_id: sami.id, company_id: id, staff_id: 'sami', is_admin: false, permissions: { views: ['pos'] } },
      { user_id: manager.id, company_id: id, staff_id: null, is_admin: true, permissions: {} },
    ])
    .throwOnError()
  const grant = { register_id: register.id, employee_id: 'sami', employee_name: 'Sami' }
  await client.from('pos_register_access').insert(grant).throwOnError()

  // Sami sells on a phone, whose bar has room for his register and his shift.
  const till = await app.openAs(sami.email)
  const at = (name: string) => till.getByTestId(name)
  await openView(till, 'navgrp_pos', 'pos')
  await at('posadmin-workspace-action-0').click()
  await till.setViewportSize({ width: 390, height: 800 })
  await at('open-cash').fill('0')
  await till.keyboard.press('Enter')
  await at('pos-products').waitFor()
  for (const code of [/^BR01-POS01$/, /^SH-\d+$/]) {
    expect(await till.getByText(code).evaluate(shown => shown.getClientRects().length)).toBe(1)
  }

  // A customer wants his money back, and the drawer is empty. The till tells what the office does about it.
  await at('pos-returns').click()
  await at('sreturns-new').click()
  await at('sreturns-f-invoice_id').fill(invoice.number!)
  await till.getByRole('option', { name: invoice.number! }).click()
  await at('sreturns-f-reason').fill('Torn')
  await at('rec-line-lines-0-qty').fill('1')
  await at('sreturns-save').click()
  await at('sreturns-form').waitFor({ state: 'detached' })
  await till.keyboard.press('Escape')
  const { id: p_id } = await rows(client.from('sales_returns').select().single().throwOnError())
  await client.rpc('decide_sales_return', { p_id, p_approved: true, p_by: 'Sara' }).throwOnError()
  await at('pos-return-news').filter({ hasText: 'is approved' }).waitFor()
  await client.rpc('complete_sales_return', { p_id, p_by: 'Sara' }).throwOnError()
  const news = at('pos-return-news').filter({ hasText: 'CN-000001' })
  await news.filter({ hasText: /lacks .*115\.00.*put it in first/ }).waitFor()
  await at('pos-return-seen').click()
  await news.waitFor({ state: 'detached' })

  // Cash was put in and paid out. The next customer gets 5 riyals off.
  await at('pos-item-TEA').click()
  await at('pos-inv-disc').fill('5')
  await at('pos-total').filter({ hasText: '110.00' }).waitFor()
  await at('pos-pay').click()
  await at('pay-confirm').click()
  await at('receipt-new').click()
  await at('pos-close-shift').click()
  await at('pos-close')
    .filter({ hasText: /Cash put in.*115\.00/ })
    .waitFor()
  await at('close-counted').fill('110')
  await at('close-diff').filter({ hasText: 'Balanced' }).waitFor()
  await at('close-confirm').click()
  await at('pos-open-shift').waitFor()
  const shifts = await rows(client.from('pos_shifts').select('difference').throwOnError())
  expect(shifts).toEqual([{ difference: 0 }, { difference: 0 }])

  // A point is left out on the slip, nobody minds the questions, and the money comes back.
  const office = await app.openAs(manager.email)
  const field = (name: string | RegExp) => office.getByTestId(name)
  const due = office.getByText('1 register holds cash not yet deposited.')
  const recordSlip = async (amount: string, save: string) => {
    await due.waitFor()
    await field('pos-cash-position').getByText('BR01-POS01').waitFor()
    await field('pos-dep-new').click()
    await field('pos-dep-f-amount').fill(amount)
    await field('pos-dep-save').click()
    if (save !== 'pos-dep-save') await field(save).click()
    await field('pos-dep-form').waitFor({ state: 'detached' })
    await due.waitFor({ state: 'detached' })
    await field(/^pos-dep-verify-[^-]+(-[^-]+){4}$/).click()
  }
  const inBank = async () => {
    const moved = await rows(client.from('cashbox').select('method, amount').throwOnError())
    return ['cash', 'bank'].map(place =>
      moved.filter(({ method }) => method === place).reduce((sum, { amount }) => sum + amount!, 0),
    )
  }
  await openView(office, 'navgrp_pos', 'pos')
  await openTab(office, 'posadmin-workspace-branch-dep')
  await recordSlip('11000', 'pos-dep-save-sure')
  await field(/^pos-dep-verify-.+-sure$/).click()
  await office.getByText('Deposit verified.').waitFor()
  expect(await inBank()).toEqual([-10890, 11000])
  await field(/^pos-dep-reject-[^-]+(-[^-]+){4}$/).click()
  await field(/^pos-dep-reject-.+-sure$/).click()
  await office.getByText('Deposit rejected; the amount is due again.').waitFor()
  expect(await inBank()).toEqual([110, 0])
  await recordSlip('110', 'pos-dep-save')
  await expect.poll(inBank).toEqual([0, 110])
})
