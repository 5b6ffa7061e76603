import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, startApp } from './app'
import { signConsole } from './console'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

test('the operator invoices what came in, and what is still to be paid; his books follow', async () => {
  const { db, url } = app.backend
  const { id, email } = await app.user('operator')
  const { client } = await app.user('huda')
  await client.from('settings').insert({ company_name: 'Najd Trading' }).throwOnError()
  await db.query("insert into platform_owners (user_id, role) values ($1, 'primary')", [id])
  await db.exec(`insert into platform_revenue (date, tenant_email, plan, amount, source)
    select current_date, 'huda@company.test', 'monthly', 115, 'gateway' from generate_series(1, 12)`)

  const page = await app.open()
  await page.goto(`${url}/owner.html`)
  await signConsole(page, email)
  await page.getByTestId('nav-accounting').click()
  const revenue = page.getByTestId('hero-revenue')
  await revenue.getByText('1,200.00').waitFor()
  await page.getByTestId('queue-issue-all').click()
  await page.getByTestId('acc-queue').waitFor({ state: 'detached' })
  await page.getByTestId('inv-INV-0000012').getByText('Najd Trading').waitFor()

  await page.getByTestId('inv-new').click()
  await page.getByTestId('if-email').pressSequentially('HUDA@company.test')
  await expect.poll(() => page.getByTestId('if-name').inputValue()).toBe('Najd Trading')
  await page.getByTestId('if-amount').fill('1000')
  await page.getByTestId('if-save').click()
  const invoice = page.getByTestId('inv-INV-0000013')
  await invoice.getByText('1,150.00').waitFor()
  await page.getByTestId('hero-outstanding').getByText('1,150.00').waitFor()

  await page.getByTestId('inv-credit-INV-0000013').click()
  await page.getByTestId('cf-reason').fill('Late')
  await page.getByTestId('cf-amount').fill('1150.01')
  await page.getByTestId('cf-save').click()
  await page.getByTestId('cf-error').getByText('1150').waitFor()
  await page.getByTestId('cf-amount').fill('150')
  await page.getByTestId('cf-save').click()
  await page.getByTestId('cn-drawer').waitFor({ state: 'detached' })
  await page.getByTestId('inv-pay-INV-0000013').click()
  await page.getByTestId('pf-save').click()
  await invoice.getByText('Part credited').waitFor()
  // 1,200 of the payments and 1,000 of this one, less 130.43 of the note.
  await revenue.getByText('2,069.57').waitFor()

  const opened = page.waitForEvent('popup')
  await page.getByTestId('inv-print-INV-0000013').click()
  const paper = await opened
  await paper.getByText('Tax invoice').waitFor()
  await paper.locator('svg').waitFor()

  // What an invoice records isn't offered for deletion.
  await page.getByTestId('nav-ledger').click()
  await page.getByRole('img', { name: 'A tax invoice records this payment' }).waitFor()
  expect(await page.getByTestId(/^ledger-del-/).count()).toBe(0)
})
