import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addDays, todayISO } from '../src/foundation/text/dates'
import { type App, loseAnswer, openTab, openView, press, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

const openFinance = async (page: Page, tab: string) => {
  const isThere = await page.getByTestId(`ledger-tab-${tab}`).count()
  if (!isThere) await openView(page, 'navgrp_finance', 'journal')
  await openTab(page, `ledger-tab-${tab}`)
}
/** Sends the open form, and waits until it closed. */
async function send(page: Page, form: string) {
  await page.getByTestId(`${form}-save`).click()
  await page.getByTestId(`${form}-form`).waitFor({ state: 'detached' })
}

test('petty cash is handed out, spent and settled, and all books agree to the halala', async () => {
  const owner = await app.user('petty.owner')
  const employ = async (name: string, permissions: object) => {
    const { id, email } = await app.user(name)
    await app.backend
      .client(app.backend.serviceKey)
      .from('staff_logins')
      .insert({ user_id: id, company_id: owner.id, staff_id: name, permissions: { ver: 2, ...permissions } })
      .throwOnError()
    return email
  }
  await owner.client.from('employees').insert({ id: 'omar', name: 'Omar' }).throwOnError()
  const cashier = await app.openAs(await employ('cashier', { views: ['petty_cash'] }))
  const accountant = await app.openAs(
    await employ('accountant', { views: ['petty_cash', 'expenses'], approvals: ['finance'] }),
  )

  await openFinance(accountant, 'budgets')
  await accountant.getByTestId('budgets-new').click()
  await accountant.getByTestId('budgets-f-category').selectOption('Hospitality')
  await accountant.getByTestId('budgets-f-amount').fill('1000')
  await send(accountant, 'budgets')

  // The cash is handed out, but the answer is lost: the cashier sends it again.
  await openView(cashier, 'navgrp_finance', 'journal')
  await cashier.getByTestId('pc-issue-btn').click()
  await cashier.getByTestId('pc-custodian').fill('Omar')
  await cashier.getByTestId('pc-issued').fill('500')
  const issuing = '**/rpc/issue_petty_cash'
  await cashier.route(issuing, async route => {
    await route.fetch()
    await route.abort()
  })
  await Promise.all([cashier.waitForEvent('requestfailed'), cashier.getByTestId('pc-issue-save').click()])
  await cashier.unroute(issuing)
  await send(cashier, 'pc-issue')

  for (const [description, amount] of [
    ['Coffee', '120.55'],
    ['Dates', '79.9'],
    ['Toys', '250'],
  ]) {
    await press(cashier, /^claim-btn-/)
    await cashier.getByTestId('pc-desc').fill(description)
    await cashier.getByTestId('pc-claim-amount').fill(amount)
    if (description !== 'Toys') await cashier.getByTestId('pc-category').selectOption('Hospitality')
    await send(cashier, 'pc-claim')
  }
  expect(await cashier.getByTestId(/^approve-/).count()).toBe(0)

  // Whoever holds the cash decides on none of it, whatever else he approves.
  const omar = await app.openAs(await employ('omar', { views: ['petty_cash'], approvals: ['finance'] }))
  await openView(omar, 'navgrp_finance', 'journal')
  await expect.poll(() => omar.getByTestId(/^claim-(?!btn)/).count()).toBe(3)
  expect(await omar.getByTestId(/^(approve|reject|return-btn)-/).count()).toBe(0)

  await openFinance(accountant, 'petty_cash')
  const claim = (description: string) => accountant.getByTestId(/^claim-(?!btn)/).filter({ hasText: description })
  for (const [description, decision] of [
    ['Coffee', 'approve'],
    ['Toys', 'reject'],
    ['Dates', 'approve'],
  ]) {
    await claim(description)
      .getByTestId(new RegExp(`^${decision}-`))
      .click()
    await claim(description)
      .getByText(decision === 'approve' ? 'Approved' : 'Rejected')
      .waitFor()
  }
  expect(await accountant.getByTestId('pc-outstanding').innerText()).toContain('299.55')
  await press(accountant, /^return-btn-/)
  expect(await accountant.getByTestId('pc-return-amount').inputValue()).toBe('299.55')
  await accountant.getByTestId('pc-return-amount').fill('299.56')
  await accountant.getByTestId('pc-return-save').click()
  await accountant.getByTestId('pc-return-error').waitFor()
  await accountant.getByTestId('pc-return-amount').fill('299.55')
  await send(accountant, 'pc-return')
  expect(await accountant.getByTestId('pc-outstanding').innerText()).toContain('0.00')

  await openFinance(accountant, 'expenses')
  await accountant.getByTestId('exp-totals').waitFor()
  expect(await accountant.getByTestId('exp-totals').innerText()).toContain('200.45')
  await openFinance(accountant, 'budgets')
  // What was spent comes a moment after the budgets.
  await expect.poll(() => accountant.getByTestId(/^budgets-row-/).innerText()).toMatch(/1,000\.00\s+200\.45\s+20%/)

  const { data: cash } = await owner.client.from('cashbox').select('amount, date').order('created_at').throwOnError()
  expect(cash).toEqual([
    { amount: -500, date: todayISO() },
    { amount: 299.55, date: todayISO() },
  ])
})

test('an expense of a closed month that was a mistake stays, and today makes up for it, also after a lost answer', async () => {
  const { email, client } = await app.user('mistaken')
  const wrong = { id: 'wrong', description: 'Rent', amount: 900, method: 'bank', date: addDays(-40) }
  await client.rpc('post_expense', { p_expense: wrong }).throwOnError()
  await client
    .from('period_locks')
    .insert({ locked_through: addDays(-30) })
    .throwOnError()
  const page = await app.openAs(email)
  await openFinance(page, 'expenses')
  await press(page, 'exp-period-all')
  await page.getByTestId('exp-row-wrong').getByTestId('exp-delete-btn').click()
  await page.getByText('stays in the register').waitFor()
  await loseAnswer(page, 'cancel_expense')
  await page.getByTestId('exp-delete-confirm').click()
  await page.getByTestId('exp-delete-form').waitFor({ state: 'detached' })
  for (const row of ['wrong', 'wrong/void'])
    await page.getByTestId(`exp-row-${row}`).getByText('Cancelled').first().waitFor()
  const { data: cash } = await client.from('cashbox').select('amount, date').order('created_at').throwOnError()
  expect(cash).toEqual([
    { amount: -900, date: wrong.date },
    { amount: 900, date: todayISO() },
  ])
})

test('once a payment of wages is deleted, the register shows that another one settles them', async () => {
  const { id, email, client } = await app.user('twice')
  const month = todayISO().slice(0, 7)
  for (const payment of ['first', 'second']) {
    const wages = { id: payment, description: payment, amount: 3000, method: 'bank', date: todayISO(), pays: month }
    await client.rpc('post_expense', { p_expense: { ...wages, category: 'Salaries & wages' } }).throwOnError()
  }
  await app.backend.db.query(
    `insert into payroll (id, tenant_id, month, gosi_deducted, gosi_employee, gosi_employer, total, net_paid, details)
     values ('run', $1, $2, false, 0, 0, 3000, 3000, '[{"employee_id": "omar", "net": 3000}]')`,
    [id, month],
  )
  const page = await app.openAs(email)
  await openFinance(page, 'expenses')
  const settles = (payment: string) => page.getByTestId(`exp-row-${payment}`).getByText('Debt paid')
  await settles('first').waitFor()
  expect(await settles('second').count()).toBe(0)
  await page.getByTestId('exp-row-first').getByTestId('exp-delete-btn').click()
  await page.getByTestId('exp-delete-confirm').click()
  await settles('second').waitFor()
})
