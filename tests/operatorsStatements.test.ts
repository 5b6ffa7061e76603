/*
 * Takes an operator's console through bank reconciliation in a real browser: statement files go
 * in, their lines are matched with revenue and expenses, and entries the ledger lacks are booked
 * from the lines. The setup seeds the ledger directly in the database and leaves one signed-in
 * page on the bank tab. Both tests share that page and database, so the second starts from what
 * the first left behind. Results are checked on the screen and then in the tables.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, loseAnswer, openTab, press, startApp } from './app'
import { signConsole } from './console'

let app: App
let page: Page
beforeAll(async () => {
  app = await startApp()
  const { id, email } = await app.user('operator')
  await app.backend.db.query("insert into platform_owners (user_id, role) values ($1, 'primary')", [id])
  // The March lines are to find these entries. The first sale shares the reference FT100 with its
  // line, while the second has none and agrees with its line in date and amount alone, as does the
  // expense.
  await app.backend.db.exec(`
    insert into platform_revenue (date, amount, tenant_email, reference)
    values ('2026-03-01', 230, 'acme@najd.test', 'FT100'), ('2026-03-02', 230, 'noor@asir.test', null);
    insert into platform_expenses (date, amount, category, vendor) values ('2026-03-03', 115, 'cloud', 'Host')`)
  page = await app.open({ lang: 'en' })
  await page.goto(`${app.backend.url}/owner.html`)
  await signConsole(page, email)
  await page.getByTestId('nav-accounting').click()
  await openTab(page, 'acc-tab-bank')
})
// If startApp failed, app is still undefined, and the question mark keeps this hook from adding an
// error of its own.
afterAll(() => app?.close())

/**
 * Reads the element again until the matcher holds or the time is up, so a caller has to await it.
 * The page is looked up at the call, after beforeAll has set it.
 */
const shown = (testId: string) => expect.poll(() => page.getByTestId(testId).innerText())

async function importFile(account: string, ...lines: string[]) {
  // Builds a file as a bank would: a title above the column names, days before months, decimal
  // commas and a total below. The total has no date, which accounts for the one invalid row in the
  // first preview.
  const text = ['Statement of account', 'Date;Details;Reference;Debit;Credit;Fee', ...lines, 'Total;;;155;920;'].join(
    '\n',
  )
  await page.getByTestId('bank-import').click()
  await page.getByTestId('bi-account').fill(account)
  await page.getByTestId('bi-file').setInputFiles({ name: 'a.csv', mimeType: 'text/csv', buffer: Buffer.from(text) })
}

test('a statement is matched with the ledger, and what the ledger lacks is booked from it', async () => {
  const march = [
    '01/03/2026;Transfer ACME;FT100;;230,00;',
    '02/03/2026;Transfer;FT101;;230,00;5,75',
    '03/03/2026;Hosting;;115,00;;',
    '04/03/2026;=1+1;FT102;40,00;;',
  ]
  await importFile('Main bank', ...march)
  await shown('bi-preview').toContain('4 lines read, 4 new · 1 invalid row (date or amount)')
  await page.getByTestId('bi-run').click()
  await shown('bk-matched').toContain('0 / 4')
  // The fourth line, 40.00 going out, has no counterpart among the three seeded entries, so three
  // suggestions are expected for four lines.
  await shown('bank-match-all').toBe('Match suggestions (3)')

  await press(page, 'bank-match-all')
  await shown('bk-matched').toContain('3 / 4')
  await press(page, /^bl-fee-/)
  await expect.poll(() => page.getByTestId(/^bl-fee-/).count()).toBe(0)
  // The fee stands on the statement.
  await shown('bk-ledger').toMatch(/\s0$/)

  await press(page, 'bank-filter-unmatched')
  await shown('bank-table').toContain('=1+1')
  await press(page, /^bl-create-/)
  await page.getByTestId('mk-category').selectOption('tools')
  // 50 is more than the 40.00 of the line and must be refused. The 5.22 tried next is the 15%
  // contained in 40: 40 × 15 / 115 = 5.217.
  await page.getByTestId('mk-vat').fill('50')
  await page.getByTestId('mk-save').click()
  await shown('mk-error').toContain("VAT can't be more")
  await page.getByTestId('mk-vat').fill('5.22')
  await loseAnswer(page, 'platform_bank_create_entry')
  await page.getByTestId('mk-save').click()
  await page.getByText('No connection').first().waitFor()
  // The same form is sent again after its answer was lost. The exact list of rows below would show
  // a second 'tools' entry if the repeat had booked once more.
  await page.getByTestId('mk-save').click()
  await shown('bk-matched').toContain('4 / 4')
  const { rows } = await app.backend.db.query(
    'select category, amount::float, vat_amount::float from platform_expenses order by amount',
  )
  expect(rows).toEqual([
    { category: 'gateway', amount: 5.75, vat_amount: null },
    { category: 'tools', amount: 40, vat_amount: 5.22 },
    { category: 'cloud', amount: 115, vat_amount: null },
  ])

  // The next file begins before the last one ended, and somebody types the account in other letters.
  await importFile('main bank', ...march, '05/03/2026;Transfer;FT103;;460,00;')
  // Four of the five lines were in the first file, so one is new. It gets a statement of its own,
  // under the spelling "Main bank" that the account had first.
  await shown('bi-preview').toContain('5 lines read, 1 new')
  await page.getByTestId('bi-run').click()
  await shown('bk-matched').toContain('0 / 1')
  expect(await page.getByTestId(/^stmt-/).allInnerTexts()).toEqual([
    expect.stringMatching(/Main bank[\s\S]*1 line/),
    expect.stringMatching(/Main bank[\s\S]*4 lines/),
  ])
  await press(page, 'bank-delete')
  await press(page, 'bank-delete-sure')
  await expect.poll(() => page.getByTestId(/^stmt-/).count()).toBe(1)
  expect(await page.getByTestId('bank-table').count()).toBe(0)
})

test('a line that names an unpaid invoice leads to its payment, and isn’t booked as another sale', async () => {
  const { db } = app.backend
  await db.exec(`insert into platform_invoices (id, number, kind, status, issue_date, customer_email, description, vat_percent, net, vat, total)
    values ('open', '', 'invoice', 'issued', '2026-04-01', 'acme@najd.test', 'Service', 15, 800, 120, 920)`)
  await importFile('Second bank', '04/04/2026;ACME INV-1;FT900;;920,00;')
  await page.getByTestId('bi-run').click()
  await shown('bk-matched').toContain('0 / 1')
  await press(page, /^bl-create-/)
  await page.getByTestId('mk-pay').click()
  // The form for the payment starts with the date of the bank line, not with the current day.
  expect(await page.getByTestId('pf-date').inputValue()).toBe('2026-04-04')
  await page.getByTestId('pf-save').click()
  // Saving the payment creates the revenue entry, and the line still has to be joined to it by
  // accepting the suggestion.
  await press(page, /^bl-accept-/)
  await shown('bk-matched').toContain('1 / 1')
  const { rows } = await db.query(
    'select status, reference from platform_invoices join platform_revenue on platform_revenue.id = revenue_id',
  )
  // The join runs over revenue_id, so a row comes back only if the payment is tied to the invoice.
  // Its reference is the one from the bank line.
  expect(rows).toEqual([{ status: 'paid', reference: 'FT900' }])
})
