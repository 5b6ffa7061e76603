/*
 * Compares how the invoice form opens in an empty and in a full company, then measures single keys
 * in the full one: in the item search, in an invoice of many lines and in a purchase bill of as
 * many. One page serves all the later steps, so their order matters: the sales form has to be
 * cancelled before the purchase form can be reached.
 */
import type { Page } from 'playwright-core'
import { type App, openView } from '../../tests/app'
import { login } from './company/companyOfYears'
import { ITEMS } from './company/lastQuarter'
import { newCompany, openCompanyApp } from './company/openCompany'
import { pausesAfter, typed } from './pauses'
import { type Report, timesOf, usualAndLongest } from './report'

const LINES = 200
/**
 * What the field holds after each key: three keys lengthen the number, the last takes a digit off
 * again.
 */
const DIGITS = ['1', '12', '123', '12']

/** The form of a new invoice, as a company with many invoices and items feels it. */
export default async function invoiceForm(report: Report): Promise<void> {
  const { app, client } = await openCompanyApp()
  const empty = await openInvoices(app, (await newCompany(app.backend)).email)
  const full = await openInvoices(app, login.email)
  for (const [name, page] of [
    ['Open the invoice form of an empty company', empty],
    ['  with 200,000 invoices, 50,000 items', full],
  ] as const) {
    report(name, await pausesAfter(page, [['inv-list-new']], ['inv-cancel']), 'as fast')
  }

  // This form stays open for the item search and for the lines written below.
  await full.getByTestId('inv-list-new').click()
  const texts = ['ق', 'قه', 'قهوة', 'قهوة 4', 'قهوة 49', 'p', 'pr', '9', '99', '49999', 'nothing']
  report(
    `  a key that seeks one of ${ITEMS} items`,
    await pausesAfter(full, typed('inv-line-0-code', texts)),
    'under 100 ms',
  )

  // The same kind of search without the browser, to tell the server's share from the time that the
  // form takes.
  for (const p_text of ['', 'ق', 'قهوه 49', 'sku-49999', 'nothing']) {
    const times = await timesOf(async () => client.rpc('find_items', { p_text }).throwOnError(), 9)
    report(`    what the server finds for "${p_text}"`, usualAndLongest(times), 'under 50 ms')
  }

  await writeLines(full, 'inv')
  for (const [name, field] of [
    [`  a digit in an invoice of ${LINES} lines`, `inv-line-${LINES / 2}-qty`],
    ['  a letter in its customer', 'inv-customer'],
  ]) {
    report(name, await pausesAfter(full, typed(field, DIGITS)), 'under 50 ms')
  }

  // Playwright dismisses a dialog that nobody listens for, so a question about unsaved changes
  // would keep the form open. The listener has to be there before the click.
  full.once('dialog', dialog => dialog.accept())
  await full.getByTestId('inv-cancel').click()
  await openView(full, 'navgrp_purchasing', 'purchases')
  await full.getByTestId('pur-new').click()
  await writeLines(full, 'pur')
  const digits = typed(`pur-line-${LINES / 2}-qty`, DIGITS)
  report(`  a digit in a purchase bill of ${LINES} lines`, await pausesAfter(full, digits), 'under 50 ms')
  await app.close()
}

/** Within the page, because its driver would take a minute for it. */
async function writeLines(page: Page, form: string): Promise<void> {
  const texts = Array.from({ length: LINES }, (_, line) => [
    // Some lines are none of the company's items.
    [`${form}-line-${line}-code`, line % 4 ? `SKU-${line + 1}` : `Free ${line}`],
    [`${form}-line-${line}-description`, 'Delivery'],
  ])
  await page.evaluate(
    async ([add, texts]) => {
      for (const [testId, text] of texts) {
        let field = document.querySelector(`[data-testid="${testId}"]`)
        // Pressed once for a missing field, outside the waiting loop, or each frame of waiting
        // would add another line. The description finds the line that its code has already added.
        if (!field) document.querySelector<HTMLButtonElement>(`[data-testid="${add}"]`)?.click()
        while (!field) {
          await new Promise(requestAnimationFrame)
          field = document.querySelector(`[data-testid="${testId}"]`)
        }
        // React follows what a user types, not what a script assigns.
        Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')?.set?.call(field, text)
        // React compares the field with the value it last recorded. The prototype's setter goes
        // past that record, so this event counts as a change; it has to bubble because React
        // listens at the root.
        field.dispatchEvent(new Event('input', { bubbles: true }))
      }
    },
    [`${form}-add-line`, texts.flat()] as const,
  )
}

/** The list of invoices, once everything that it reads has arrived. */
async function openInvoices({ open, signIn }: App, email: string): Promise<Page> {
  const page = await open()
  await signIn(page, email, login.password)
  await openView(page, 'navgrp_sales', 'invoices')
  await page.getByTestId('inv-list-new').waitFor()
  await page.waitForLoadState('networkidle')
  return page
}
