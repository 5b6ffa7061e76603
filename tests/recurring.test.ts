/*
 * Browser tests of invoices that recur: issuing what is due, pausing, the alert after a failure,
 * and a database that lacks one of the migrations. Three tests share one app with a new user in
 * each; the last starts its own app on its own database. Before each test the dates are worked out
 * again, so that a template begun two months ago has three invoices due today.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { migrate, migrationFiles, openDatabase } from '../backend/database'
import { addMonths, todayISO } from '../src/foundation/text/dates'
import { type App, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

let today: string
let months: (string | null)[]
// Midnight can come between two tests, or into one, which then begins anew.
beforeEach(() => {
  today = todayISO()
  // Counted from the first day: after the 28th, months may lack the day on which it began.
  const start = addMonths(today, -2) ?? ''
  // On 15 March this gives 15 January, 15 February and 15 March, the three dates on which a
  // monthly template is due by then.
  months = [0, 1, 2].map(later => addMonths(start, later))
})

async function openRecurring(page: Page) {
  await openView(page, 'navgrp_sales', 'sales')
  await openTab(page, /branch-sell$/)
  await openTab(page, /tab-recurring$/)
}
/**
 * Several messages can hold the same text, so the first will do; without it Playwright would
 * object to more than one match.
 */
const told = (page: Page, text: string) => page.getByRole('status').filter({ hasText: text }).first().waitFor()

test('a rent is entered once, billed once by two who press at the same moment, and paused with its reason', async () => {
  const { email, client } = await app.user('rents.owner')
  await client.from('customers').insert({ id: 'noor', name: 'Noor', code: 'C-7' }).throwOnError()
  await client.from('cost_centers').insert({ id: 'olaya', name: 'Olaya' }).throwOnError()
  // Two pages of one user stand for two people at the same list.
  const [page, other] = await Promise.all([app.openAs(email), app.openAs(email)])
  await openRecurring(page)
  await page.getByTestId('recurring-new').click()
  await page.getByTestId('recurring-f-title').fill('Office')
  // Small letters find the customer whose code is C-7.
  await page.getByTestId('recurring-f-customer_id').fill('c-7')
  await page.getByRole('option', { name: 'Noor' }).click()
  await page.getByTestId('recurring-f-start_date').fill(months[0] ?? '')
  // Of twelve runs three are due already, so the template goes on and can be paused below.
  await page.getByTestId('recurring-f-max_runs').fill('12')
  await page.getByTestId('recurring-f-cost_center_id').selectOption('Olaya')
  await page.getByTestId('rec-line-items-0-description').fill('Rent')
  await page.getByTestId('rec-line-items-0-unit_price').fill('1000')
  await page.getByTestId('recurring-save').click()
  await page.getByTestId('recurring-due').waitFor()

  await openRecurring(other)
  const issue = [page, other].map(one => one.getByTestId('recurring-generate-all'))
  // Both pages must offer the button before either is pressed; otherwise one could finish first
  // and there would be no race.
  await Promise.all(issue.map(button => button.waitFor()))
  await Promise.all(issue.map(button => button.click()))
  await Promise.all([page, other].map(one => one.getByTestId('recurring-generate-all-sure').click()))
  await Promise.all(issue.map(button => button.waitFor({ state: 'detached' })))
  const { data } = await client
    .from('invoices')
    .select('date, total, customer_id, cost_center_id')
    .order('date')
    .throwOnError()
  // Three invoices and not six, one for each month, at 1000 + 15% = 1150. The customer and the
  // cost center are carried over from the template.
  expect(data).toEqual(months.map(date => ({ date, total: 1150, customer_id: 'noor', cost_center_id: 'olaya' })))

  await page.getByTestId(/^recurring-more-/).click()
  await page.getByTestId(/^recurring-pause-/).click()
  await page.getByTestId('rec-reason').fill('Works')
  await page.getByTestId('rec-confirm').click()
  await page.getByRole('row').filter({ hasText: 'Paused' }).waitFor()
  await openTab(page, 'rec-tab-activity')
  await page.getByRole('row').filter({ hasText: 'Works · no resume date' }).waitFor()
  // The activity agrees with the invoices: three were issued, though two pages asked for them.
  expect(await page.getByTestId('rec-activity').getByText('Issued manually').count()).toBe(3)
})

test('where nothing is billed again, no start of the app asks what came of it', async () => {
  const { email } = await app.user('nothing.recurs')
  // Opened without signing in, so that the listener is in place before the first request for data.
  const page = await app.open()
  const asked = new Set<string>()
  page.on('request', request => {
    // Takes the name of a table or function beginning with recurring_ out of the address, with or
    // without rpc/ before it.
    const [, name] = /\/v1\/(?:rpc\/)?(recurring_\w+)/.exec(request.url()) ?? []
    if (name) asked.add(name)
  })
  // Set up before the sign-in, as the answer could otherwise arrive before anyone waits for it.
  const answered = page.waitForResponse(/recurring_invoices/)
  await app.signIn(page, email)
  await answered
  await page.getByTestId('alerts-btn').click()
  // Reading the templates is allowed, even more than once, since a set holds each name one time. A
  // further name would mean that the results were asked for too.
  expect([...asked]).toEqual(['recurring_invoices'])
})

test('the bell tells of a failure and leads to it', async () => {
  const { email, client } = await app.user('failing.owner')
  const items = [{ id: 'l0', item_code: '', description: 'Rent', qty: 1, unit_price: 1000 }]
  const template = {
    id: 'failing',
    title: 'Shop',
    customer_name: 'Noor',
    frequency: 'monthly',
    start_date: today,
    items,
  }
  await client
    .from('recurring_invoices')
    .insert({ ...template, max_runs: 3 })
    .throwOnError()
  // The books are closed through today, the very day the invoice would bear, so issuing it has to
  // fail.
  await client.from('period_locks').insert({ locked_through: today }).throwOnError()
  // The call itself succeeds, or throwOnError would stop the test; the failure is recorded for the
  // bell to show.
  await client.rpc('recurring_issue_now', { p_template_id: 'failing' }).throwOnError()

  const page = await app.openAs(email)
  await page.getByTestId('alerts-count').filter({ hasText: '1' }).waitFor()
  await page.getByTestId('alerts-btn').click()
  // The dots leave room for one character on either side of the name within the quotation marks.
  await page.getByRole('button', { name: /^Issuing «.Shop.» for .* failed/ }).click()
  await page.getByTestId('rec-alert-failed').waitFor()
})

test('without the daily job the same press bills what is due, for cash as well', async () => {
  const db = await openDatabase()
  // Every migration but the one for managing recurring invoices is applied, which leaves a
  // database without what that one adds.
  await migrate(
    db,
    (await migrationFiles()).filter(({ name }) => !name.endsWith('_recurring_management.sql')),
  )
  const basic = await startApp({ db })
  const { email, client } = await basic.user('basic.owner')
  const items = [{ id: 'l0', item_code: '', description: 'Cleaning', qty: 1, unit_price: 100 }]
  await client
    .from('recurring_invoices')
    .insert({
      title: 'Cleaning',
      customer_name: 'Noor',
      frequency: 'monthly',
      start_date: months[0],
      items,
      payment_method: 'cash',
    })
    .throwOnError()
  const page = await basic.openAs(email)
  await openRecurring(page)
  await page.getByTestId('rec-upgrade').waitFor()
  // The template began two months ago and has billed nothing, so three are due.
  await page.getByTestId('recurring-due').filter({ hasText: '3 recurring' }).waitFor()
  await page.getByTestId('recurring-generate-all').click()
  await page.getByTestId('recurring-generate-all-sure').click()
  await told(page, '3 invoices issued.')
  await page.getByTestId('recurring-due').waitFor({ state: 'detached' })
  const { data } = await client.from('cashbox').select('amount').throwOnError()
  // Each invoice is paid in cash at once: 100 + 15% = 115, three times.
  expect(data).toEqual([115, 115, 115].map(amount => ({ amount })))
  // Pausing takes effect at once here, with no reason to fill in as in the first test.
  await page.getByTestId(/^recurring-pause-/).click()
  await page.getByTestId(/^recurring-resume-/).waitFor()
  // The app goes before the database it works on, which this test opened and has to close itself.
  await basic.close()
  await db.close()
})
