import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, loseAnswer, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

/** A company with one item, and what its stock and cash book hold. */
async function shop(name: string, qty: number) {
  const { email, client } = await app.user(name)
  await client.from('inventory').insert({ code: 'A1', name: 'قهوة', qty, sale_price: 20 }).throwOnError()
  const books = async () => {
    const { data: items } = await client.from('inventory').select('qty').throwOnError()
    const { data: cash } = await client.from('cashbox').select('amount').order('created_at').throwOnError()
    return { stock: items[0].qty, cash: cash.map(({ amount }) => amount) }
  }
  return { email, books }
}

const openInvoices = (page: Page) => openView(page, 'navgrp_sales', 'invoices')

/** Fills the form of a new invoice for some pieces of the item. */
async function writeInvoice(page: Page, customer: string, qty: string) {
  await page.getByTestId('inv-list-new').click()
  await page.getByTestId('inv-customer').fill(customer)
  await page.getByTestId('inv-line-0-code').fill('A1')
  await page.getByRole('listbox').waitFor()
  await page.keyboard.press('Enter')
  await page.getByTestId('inv-line-0-qty').fill(qty)
}
const save = (page: Page) => page.getByTestId('inv-save').click()
const listed = (page: Page) => page.getByTestId(/^inv-list-row-/)

test.concurrent.each([
  ['ar', 'ملغاة', 'لم يُحفظ السجل'],
  ['en', 'Cancelled', 'The record was not saved'],
] as const)(
  'an invoice waits in its form while the backend is away, then stands in the list and in the books until it is canceled (%s)',
  async (lang, canceled, notSaved) => {
    const { email, books } = await shop(`away.${lang}`, 10)
    const page = await app.openAs(email, { lang })
    await openInvoices(page)
    await writeInvoice(page, 'سارة', '3')

    const posting = '**/rpc/post_invoice'
    const saveInVain = async () => {
      await Promise.all([page.waitForEvent('requestfailed'), save(page)])
      await page.locator('[data-testid=inv-save]:enabled').waitFor()
      expect(await page.getByTestId('inv-customer').inputValue()).toBe('سارة')
      await page.unroute(posting)
    }
    await page.route(posting, route => route.abort())
    await saveInVain()
    await page.getByText(notSaved).waitFor()
    expect(await books()).toEqual({ stock: 10, cash: [] })
    // Now the invoice arrives, but not the answer.
    await page.route(posting, async route => {
      await route.fetch()
      await route.abort()
    })
    await saveInVain()
    await save(page)

    await page.getByTestId('inv-form').waitFor({ state: 'detached' })
    expect(await listed(page).count()).toBe(1)
    expect(await listed(page).innerText()).toMatch(/INV-000001\s+سارة[\s\S]+69\.00/)
    expect(await books()).toEqual({ stock: 7, cash: [69] })

    await page.getByTestId(/^inv-view-/).click()
    await page.getByTestId('cancel-invoice-btn').click()
    await page.getByTestId('cancel-invoice-reason').fill('طلب العميل')
    await page.getByTestId('cancel-invoice-confirm').click()
    await page.getByTestId('cancel-invoice-confirm').waitFor({ state: 'detached' })
    expect(await listed(page).innerText()).toContain(canceled)
    expect(await books()).toEqual({ stock: 10, cash: [69, -69] })
  },
)

test.concurrent.each([
  [
    'an invoice',
    {
      section: 'navgrp_sales',
      view: 'invoices',
      id: 'inv',
      party: 'customer',
      posting: 'post_invoice',
      payment: 'record_customer_payment',
      paid: { p_id: 'by Sara', p_customer: 'Sara', p_amount: 50, p_method: 'cash', p_date: '2026-01-01' },
    },
  ],
  [
    'a bill',
    {
      section: 'navgrp_purchasing',
      view: 'purchases',
      id: 'pur',
      party: 'supplier',
      posting: 'post_purchase',
      payment: 'pay_supplier',
      paid: {
        p_payment: { id: 'to Sara', supplier_name: 'Sara', amount: 50, method: 'cash', date: '2026-01-01' },
        p_advance: true,
      },
    },
  ],
] as const)('%s that used up what was paid ahead is the same when it is sent again', async (_, document) => {
  const { section, view, id, party, posting, payment, paid } = document
  const { email, client } = await app.user(`ahead.${party}`)
  await client.rpc(payment, paid).throwOnError()
  const page = await app.openAs(email)
  await page.clock.install()
  await openView(page, section, view)
  await page.getByTestId(RegExp(`^${id}(-list)?-new$`)).click()
  await page.getByTestId(`${id}-${party}`).fill('Sara')
  await page.getByTestId(`${id}-line-0-description`).fill('Coffee')
  await page.getByTestId(`${id}-line-0-price`).fill('100')
  const held = page.getByTestId('held-credit')
  await held.waitFor()
  await loseAnswer(page, posting)
  await page.getByTestId(`${id}-save`).click()
  await page.getByText('The record was not saved').waitFor()

  // Somebody who comes back to the page sees the account as it is by now.
  await page.clock.fastForward(60_000)
  await page.evaluate(() => dispatchEvent(new Event('focus')))
  await held.waitFor({ state: 'detached' })
  await page.getByTestId(`${id}-save`).click()
  await page.getByTestId(`${id}-form`).waitFor({ state: 'detached' })
  expect(await page.getByTestId(RegExp(`^${id}-list-row-`)).count()).toBe(1)
  const { data } = await client.from('cashbox').select('amount')
  expect(data).toHaveLength(1)
})

test.concurrent('when two sell the last piece at once, both sales count', async () => {
  const { email, books } = await shop('last', 1)
  const pages = await Promise.all([app.openAs(email, { lang: 'ar' }), app.openAs(email, { lang: 'en' })])
  for (const [at, page] of pages.entries()) {
    await openInvoices(page)
    await writeInvoice(page, `Customer ${at}`, '1')
  }
  await Promise.all(pages.map(save))
  for (const page of pages) await page.getByTestId('inv-form').waitFor({ state: 'detached' })
  expect(await books()).toEqual({ stock: -1, cash: [23, 23] })
  const numbers = await Promise.all(pages.map(page => listed(page).first().innerText()))
  expect(numbers.map(text => text.match(/INV-\d+/)?.[0]).sort()).toEqual(['INV-000001', 'INV-000002'])
})

test.concurrent('when two take the same goods back at once, one of them is told what is left', async () => {
  const { email, books } = await shop('credits', 5)
  const first = await app.openAs(email)
  await openInvoices(first)
  await writeInvoice(first, 'Sara', '3')
  await save(first)
  await first.getByTestId('inv-form').waitFor({ state: 'detached' })
  const second = await app.openAs(email)
  await openInvoices(second)
  for (const page of [first, second]) {
    await page.getByTestId(/^inv-view-/).click()
    await page.getByTestId('inv-note').click()
    await page.getByTestId('note-credit').click()
    await page.getByTestId('note-qty-0').fill('2')
    await page.getByTestId('note-reason').fill('Stale beans')
  }
  await first.getByTestId('note-issue').click()
  await first.getByTestId('note-form').waitFor({ state: 'detached' })
  await second.getByTestId('note-issue').click()
  await second.locator('[data-testid=note-total]', { hasText: '23.00 SAR' }).waitFor()
  expect(await books()).toEqual({ stock: 4, cash: [69, -46] })

  await second.getByTestId('note-issue').click()
  await second.getByTestId('note-form').waitFor({ state: 'detached' })
  expect(await books()).toEqual({ stock: 5, cash: [69, -46, -23] })
})

test.concurrent('a clerk who may not give money back requests a return instead, and is told its number', async () => {
  const { email, books } = await shop('refunds', 5)
  const owner = await app.openAs(email)
  await openInvoices(owner)
  await writeInvoice(owner, 'Sara', '3')
  await save(owner)
  await owner.getByTestId('inv-form').waitFor({ state: 'detached' })

  const clerk = await app.user('refunds.clerk')
  const { id } = await app.signedIn(email)
  const permissions = { ver: 2, views: ['invoices'] }
  await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert({ user_id: clerk.id, company_id: id, permissions })
    .throwOnError()
  const page = await app.openAs(clerk.email)
  await openInvoices(page)
  await page.getByTestId(/^inv-view-/).click()
  expect(await page.getByTestId('cancel-invoice-btn').count()).toBe(0)
  await page.getByTestId('inv-note').click()
  await page.getByTestId('note-credit').click()
  await page.getByTestId('note-qty-0').fill('2')
  await page.getByTestId('note-reason').fill('Stale beans')
  await page.getByTestId('note-issue').click()
  await page.getByText('SR-000001').waitFor()
  expect(await books()).toEqual({ stock: 2, cash: [69] })
  const { data } = await clerk.client.from('sales_returns').select('status, total, reason').throwOnError()
  expect(data).toEqual([{ status: 'requested', total: 46, reason: 'Stale beans' }])
})
