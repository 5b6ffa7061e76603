import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, loseAnswer, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

test('bills are paid from the screen, never beyond what is owed, and the account tells of it', async () => {
  const { email, client } = await app.user('payer')
  const date = new Date(Date.now() - 10 * 864e5).toISOString().slice(0, 10)
  const bill = (id: string, unit_price: number) => {
    const items = [{ id, description: 'Goods', qty: 1, unit_price, tax_rate: 0 }]
    const p_bill = { id: `payable-${id}`, supplier_name: 'Al Amal', date, items, payment_method: 'credit' }
    return client.rpc('post_purchase', { p_bill }).throwOnError()
  }
  await bill('one', 100)
  await bill('two', 50)

  const page = await app.openAs(email)
  await openView(page, 'navgrp_purchasing', 'scm')
  const overdue = page.getByTestId('procurement-workspace-branch-pay')
  await expect.poll(() => overdue.textContent()).toContain('2')
  await openTab(page, 'procurement-workspace-branch-pay')
  const owed = page.getByTestId('dash-kpi-ap-out')
  await expect.poll(() => owed.innerText()).toContain('150.00')

  await page.getByTestId('ap-bills').getByTestId('pay-bill-btn').first().click()
  const amount = page.getByTestId('pay-amount')
  const save = page.getByTestId('pay-save')
  await expect.poll(() => amount.inputValue()).toBe('100')
  await amount.fill('100.01')
  expect(await save.isDisabled()).toBe(true)
  await page.getByTestId('pay-bill').selectOption('')
  expect(await amount.inputValue()).toBe('150')

  // Somebody else pays the first one meanwhile.
  const payment = { id: 'colleague', supplier_name: 'Al Amal', purchase_id: 'payable-one', amount: 100 }
  await client.rpc('pay_supplier', { p_payment: { ...payment, method: 'cash', date } }).throwOnError()
  await save.click()
  await page.getByText('Amount exceeds what is owed').first().waitFor()
  await expect.poll(() => amount.inputValue()).toBe('50')
  await amount.fill('20')
  // Its first answer is lost on its way, and it is paid once all the same.
  await loseAnswer(page, 'pay_supplier')
  await save.click()
  await page.getByTestId('pay-form').waitFor({ state: 'detached' })
  await expect.poll(() => owed.innerText()).toContain('30.00')
  await expect.poll(() => overdue.innerText()).toContain('1')

  // It was the wrong supplier.
  const log = page.getByTestId('ap-payments')
  await log.getByTestId('pay-take-back').first().click()
  await log.getByTestId('pay-take-back-sure').first().click()
  await log.getByText('Taken back').waitFor()
  await expect.poll(() => owed.innerText()).toContain('50.00')

  await page.getByTestId('supplier-balances').getByRole('rowheader', { name: 'Al Amal' }).click()
  const closing = page.getByTestId('sup-statement').getByRole('row', { name: 'Current balance' })
  await expect.poll(() => closing.innerText()).toContain('50.00')
  const { data } = await client.from('cashbox').select('amount').order('amount')
  expect(data).toEqual([{ amount: -100 }, { amount: -20 }, { amount: 20 }])
})
