import { readFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, loseAnswer, startApp } from './app'
import { ownSeller, signConsole } from './console'

let app: App
let page: Page
beforeAll(async () => {
  app = await startApp()
  await ownSeller(app)
  const operator = await app.user('operator')
  await app.backend.db.query("insert into platform_owners (user_id, role) values ($1, 'primary')", [operator.id])
  await app.backend.db.exec(`
    insert into platform_revenue (date, tenant_email, plan, amount) values (app.riyadh_day(now()), 'huda@najd.test', 'monthly', 1150);
    insert into platform_recurring_expenses (name, category, amount, vat_amount, day_of_month, start_date)
    values ('Hosting', 'cloud', 115, 15, 1, date_trunc('month', app.riyadh_day(now())::timestamp))`)
  page = await app.open()
  await page.goto(`${app.backend.url}/owner.html`)
  await signConsole(page, operator.email)
  await page.getByTestId('nav-accounting').click()
})
afterAll(() => app?.close())

/** Tabs without room stand in a menu. */
const openTab = (key: string) => page.getByTestId(`acc-tab-${key}`).dispatchEvent('click')
const press = (testId: string | RegExp) => page.getByTestId(testId).first().click()
const fill = (testId: string, text: string) => page.getByTestId(testId).fill(text)
const gone = (testId: string) => page.getByTestId(testId).waitFor({ state: 'detached' })
const says = (testId: string, text: string | RegExp) =>
  page.getByTestId(testId).filter({ hasText: text }).first().waitFor()

test('the operator notes what he spent, shares the profit of the year, and hands the books over', async () => {
  await openTab('expenses')
  await loseAnswer(page, 'platform_record_recurring')
  await press('exp-generate')
  await page.getByText('No connection').first().waitFor()
  await press('exp-generate')
  await page.getByText('1 recurring expense added').waitFor()
  await gone('exp-due')
  await press('exp-new')
  await fill('ef-amount', '230')
  await fill('ef-vat', '250')
  await press('ef-save')
  await says('ef-error', 'Check the amount')
  await press('ef-autovat')
  await press('ef-save')
  await gone('exp-drawer')
  await says('ek-month', '345.00')

  await openTab('partners')
  for (const [name, share] of [
    ['Ali', '60'],
    ['Badr', '30'],
  ]) {
    await press('partner-new')
    await fill('pf-name', name)
    await fill('pf-share', share)
    await press('pf-save')
    await gone('partner-drawer')
  }
  await says('shares-total', '90%')
  await page
    .getByTestId(/^share-/)
    .nth(1)
    .fill('40')
  await page.keyboard.press('Tab')
  await says('shares-total', '100%')
  await press('period-new')
  await fill('pdf-label', 'This year')
  await says('pdf-profit', '700.00')
  await press('pdf-save')
  await gone('period-drawer')
  // It is over tomorrow, and closing it asks.
  const moveBooks = (days: number) =>
    app.backend.db.exec(`
      update platform_profit_periods set period_from = period_from + ${days}, period_to = period_to + ${days};
      update platform_revenue set date = date + ${days};
      update platform_expenses set date = date + ${days}`)
  await moveBooks(-1)
  await press(/^period-close-/)
  await press(/^period-close-.*-sure$/)
  await says('acc-partners', /Ali.*420\.00 SAR/s)
  await moveBooks(1)
  await press('entry-new')
  await fill('ef2-amount', '20')
  await press('ef2-save')
  await gone('entry-drawer')
  await says('acc-partners', '400.00 SAR')

  await openTab('reports')
  // Also as long as there is no second account.
  const firstRow = page.locator('[data-testid=owner-content] tbody tr').first()
  await expect.poll(async () => (await firstRow.boundingBox())?.y).toBeLessThan(350)
  await page.getByTestId('rep-kind').selectOption('partners_pack')
  await says('rep-table-3', /Badr.*280\.00/s)

  await openTab('export')
  await says('ex-balance', 'Balanced · 4 entries')
  await fill('ex-code-bank', '1000')
  const [file] = await Promise.all([page.waitForEvent('download'), press('ex-json')])
  const journal = JSON.parse(await readFile(await file.path(), 'utf8'))
  expect(journal.entries).toHaveLength(4)
  expect(journal.accounts.bank).toBe('1000')

  const [paper] = await Promise.all([page.waitForEvent('popup'), press('ex-print')])
  await paper.getByText('JV-00004').first().waitFor()
  await paper.close()

  await openTab('check')
  await says('chk-verdict', 'No errors, 1 to review')
  await says('chk-payments_without_invoice', '1,150.00')
})

test('an expense whose deletion gets no answer keeps its place, so that the next press deletes no other', async () => {
  const { db } = app.backend
  await db.exec(`
    insert into platform_expenses (id, date, category, amount, created_at)
    select name, app.riyadh_day(now()), 'cloud', 100, now() + ord * interval '1 hour'
    from unnest(array['older', 'wrong']) with ordinality as sent (name, ord)`)
  await openTab('partners')
  await openTab('expenses')
  const listed = () => page.getByTestId(/^exp-(older|wrong)$/).evaluateAll(rows => rows.map(row => row.dataset.testid))
  await expect.poll(listed).toEqual(['exp-wrong', 'exp-older'])
  const deletion = /\/platform_expenses\?id=/
  await page.route(
    deletion,
    async route => {
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
  const remove = async () => {
    await press(/^exp-del-/)
    await press(/^exp-delconfirm-/)
  }
  await remove()
  await page.getByText('No connection').first().waitFor()
  await page.waitForTimeout(1000) // as long as the list would take to be read
  expect(await listed()).toEqual(['exp-wrong', 'exp-older'])
  await remove()
  await expect.poll(listed).toEqual(['exp-older'])
})

test('who hears nothing of the invoices that he issues reads so, and finds the queue where it was', async () => {
  await openTab('invoices')
  await loseAnswer(page, 'platform_invoice_payments')
  await press('queue-issue-all')
  await page.getByText('No connection').first().waitFor()
  await page.waitForTimeout(1000)
  await press('queue-issue-all')
  await gone('acc-queue')
  await page.getByText('1 invoice issued').waitFor()
  const { rows } = await app.backend.db.query('select total::float from platform_invoices')
  expect(rows).toEqual([{ total: 1150 }])

  // What a filter leaves out is there all the same.
  await press('inv-filter-void')
  await says('inv-table', 'Nothing matches')
})
