/*
 * Opens the finance screens of the prepared company in the browser and times the expense register
 * for a year, then for all years, and at last the budgets. The order matters: the change of period
 * starts from a register that already shows its totals.
 */
import { openView } from '../../tests/app'
import { login } from './company/companyOfYears'
import { openCompanyApp } from './company/openCompany'
import { milliseconds, type Report } from './report'

/** The expense register and the budgets of a company that spent 22,000 times in ten years. */
export default async function expenses(report: Report): Promise<void> {
  const { app } = await openCompanyApp()
  const page = await app.open()
  await app.signIn(page, login.email, login.password)
  await openView(page, 'navgrp_finance', 'journal')

  const measure = async (name: string, target: string, testId: string, shown: string | RegExp) => {
    const started = performance.now()
    await page.getByTestId(testId).dispatchEvent('click')
    await page.getByTestId(shown).first().waitFor()
    report(name, milliseconds(performance.now() - started), target)
    // Handed back so that a later part of the same screen can be timed from the same click, as the
    // totals are below.
    return started
  }
  const figure = page.getByTestId('exp-totals')
  const opened = await measure('Open the register of a year', 'under 1 s', 'ledger-tab-expenses', /^exp-row-/)
  await figure.waitFor()
  report('  with what all of it comes to', milliseconds(performance.now() - opened), 'under 1.5 s')
  report('  its rows', (await figure.innerText()).match(/\d+/)?.[0] ?? '')
  const started = performance.now()
  await page.getByTestId('exp-period-all').dispatchEvent('click')
  // The totals of the year are already visible, so waiting for the element alone would end at
  // once. A count such as (22000), five digits beginning with 2, shows that the longer period has
  // arrived.
  await figure.filter({ hasText: /\(2\d{4}\)/ }).waitFor()
  report('  all of ten years', milliseconds(performance.now() - started), 'under 2 s')
  await measure('Budgets beside what was spent', 'under 1 s', 'ledger-tab-budgets', 'budgets-unbudgeted')
  await app.close()
}
