/*
 * Follows a seller's sales orders and instalments through the browser, with answers of the backend
 * getting lost on the way. Each test creates its own user and prepares the data through that
 * user's client. It then works on the screen and reads the tables back to see that nothing was
 * booked twice. Both reach their tab through openSales.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, loseAnswer, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

async function openSales(email: string, tab: string) {
  const page = await app.openAs(email)
  await openView(page, 'navgrp_sales', 'sales')
  await openTab(page, 'sales-workspace-branch-sell')
  await openTab(page, `sales-workspace-tab-${tab}`)
  return page
}

test('an order is written, confirmed and delivered in two parts, one of them sent twice', async () => {
  const { email, client } = await app.user('seller')
  await client.from('inventory').insert({ code: 'A4', name: 'Paper', qty: 9, sale_price: 18 }).throwOnError()
  const page = await openSales(email, 'orders')
  await page.getByTestId('so-new').click()
  await page.getByTestId('so-customer').fill('Noor')
  // The item is looked up by its code, typed in small letters although it is stored as A4.
  await page.getByTestId('so-line-desc').fill('a4')
  await page.getByRole('option', { name: 'Paper' }).click()
  await page.getByTestId('so-line-qty').fill('5')
  await page.getByTestId('so-save').click()
  await page.getByTestId('so-confirm').click()

  await page.getByTestId('so-deliver').click()
  await page.getByTestId('delivery-qty').fill('2')
  // The delivery of 2 loses its answer, yet the form must close without another press. The count
  // of two deliveries at the end shows that sending it again added none.
  await loseAnswer(page, 'deliver_order')
  await page.getByTestId('delivery-save').click()
  await page.getByTestId('delivery-form').waitFor({ state: 'detached' })
  await page.getByText('Partially delivered').waitFor()

  await page.getByTestId('so-deliver').click()
  // What is left of the order is offered: 5 ordered less 2 delivered.
  expect(await page.getByTestId('delivery-qty').inputValue()).toBe('3')
  await page.getByTestId('delivery-save').click()
  await page.getByTestId('so-deliver').waitFor({ state: 'detached' })
  const { data } = await client.from('sales_deliveries').select('number').throwOnError()
  expect(data).toHaveLength(2)
  // Stock stays at 9 although all 5 pieces went out: in this flow a delivery note doesn't change
  // the quantity.
  expect((await client.from('inventory').select('qty')).data).toEqual([{ qty: 9 }])
  await page.close()
})

test('two cashiers see the same instalment, and one of them collects it', async () => {
  const { email, client } = await app.user('cashiers')
  // The calendar day three hours ahead of UTC. At 22:30 UTC on the 1st it is already the 2nd
  // there, and the plan has to fall due on that day.
  const today = new Date(Date.now() + 3 * 3_600_000).toISOString().slice(0, 10)
  const plan = { id: 'noor', customer_name: 'Noor', total: 100, count: 1, frequency: 'monthly', first_due: today }
  await client.rpc('create_installment_plan', { p_plan: plan }).throwOnError()
  // Both pages are loaded before anything is paid, so the second goes on showing 100 after the
  // first has collected 60.
  const [first, second] = [await openSales(email, 'installments'), await openSales(email, 'installments')]
  const button = (page: typeof first) => page.getByTestId(/^inst-collect-/)
  await button(second).waitFor()

  await first.getByTestId(/^inst-amt-/).fill('60')
  await loseAnswer(first, 'collect_installment')
  await button(first).click()
  await first
    .getByTestId(/^inst-row-/)
    .getByText('40.00')
    .waitFor()

  // This press rests on the old amount of 100. It must collect nothing, say why and show the 40.00
  // that remain, which the next press collects.
  await button(second).click()
  await second.getByText('just collected').waitFor()
  await second
    .getByTestId(/^inst-row-/)
    .getByText('40.00')
    .waitFor()
  await button(second).click()
  await second.getByTestId('plans-row-noor').getByText('Completed').waitFor()
  const { data } = await client.from('cashbox').select('amount').order('amount').throwOnError()
  // Exactly two entries that add up to the plan's 100. A repeat of the lost call would show as
  // another 60, the outdated press as 100.
  expect(data).toEqual([{ amount: 40 }, { amount: 60 }])

  // It was the wrong customer's money.
  await second.getByTestId('toast-action').click()
  await second.getByText('Payment taken back').waitFor()
  await second.getByTestId('plans-row-noor').getByText('Active').waitFor()
})
