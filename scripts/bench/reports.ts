/*
 * Opens six reports of a company one after another in the browser and reports the median wait for
 * each, beside the time that its procedure took. Between two openings it goes to the payroll tab,
 * so that each opening starts from another report. The list of sales, which stays open at the end,
 * is then sorted, saved as a workbook and, cut down to a month, printed.
 */
import { login } from './company/companyOfYears'
import { openCompanyApp } from './company/openCompany'
import { pausesAfter, shownAfter } from './pauses'
import { median, milliseconds, type Report } from './report'

/** Reports of procedures, and these. The last stays open. */
const REPORTS = {
  purchases: 'documents_report',
  inventory: 'stock_report',
  sales_customers: 'customer_sales_report',
  sales_products: 'product_sales_report',
  expenses: 'expenses_report',
  sales: 'documents_report',
}

/** The first opening warms up. */
const RUNS = 4

/** The reports centre over ten years: what the user waits, and of that for the first answer of the procedure. */
export default async function reports(report: Report): Promise<void> {
  const { app } = await openCompanyApp()
  const page = await app.open()
  await app.signIn(page, login.email, login.password)
  await page.getByTestId('sidebar-section-navgrp_reports').click()
  await page.getByTestId('sidebar-leaf-reports').click()
  await page.getByTestId('rep-period-all').dispatchEvent('click')
  await page.getByTestId('rep-sales-partly').waitFor()

  for (const [tab, procedure] of Object.entries(REPORTS)) {
    // sales_customers gives rep-sales-customers-table. Only the first underscore is replaced, and
    // no key has two.
    const table = `rep-${tab.replace('_', '-')}-table`
    // The list of sales holds the newest 150,000 of 200,000, and says so in place of totals.
    const whole = tab === 'sales' ? 'rep-sales-partly' : `${table}-totals`
    const runs: number[][] = []
    for (let run = 0; run < RUNS; run++) {
      await page.getByTestId('rep-tab-payroll').dispatchEvent('click')
      await page
        .getByTestId(/^rep-payroll-table-(row|sort)-/)
        .first()
        .waitFor()
      // Purchases and sales ask the same procedure, and find takes the first entry that fits.
      // Without clearing, it would give the duration of an earlier opening.
      await page.evaluate(() => performance.clearResourceTimings())
      const waited = await shownAfter(page, `rep-tab-${tab}`, `[data-testid^=${table}-row-]`, `[data-testid=${whole}]`)
      const answered = await page.evaluate(procedure => {
        const question = performance.getEntriesByType('resource').find(({ name }) => name.endsWith(procedure))
        return question?.duration ?? Number.NaN
      }, procedure)
      // Of four runs three count, and their median is the middle one.
      if (run > 0) runs.push([...waited, answered])
    }
    // Takes each median by itself, so the three figures can come from different runs.
    const [shown, complete, answered] = [0, 1, 2].map(at => median(runs.map(times => times[at]).sort((a, b) => a - b)))
    report(`Report ${tab}`, `${milliseconds(shown)}, of them the procedure ${milliseconds(answered)}`, 'under 1 s')
    // The newest are shown at once.
    if (tab === 'sales') report('  with 150,000 invoices', milliseconds(complete))
  }

  const sorted = await pausesAfter(page, [['rep-sales-table-sort-total'], ['rep-sales-table-sort-customer']])
  report('  sort 150,000 invoices', sorted, 'under 300 ms')
  // Listens before the click, as a download that began earlier would be missed.
  const download = page.waitForEvent('download', { timeout: 120_000 })
  let started = performance.now()
  await page.getByTestId('rep-xlsx').click()
  await download
  report('  as a workbook', milliseconds(performance.now() - started))
  await page.getByTestId('rep-period-month').dispatchEvent('click')
  // The month must have replaced all the years, else the printing would be timed with them.
  await page.locator('[aria-busy=true]').first().waitFor({ state: 'detached' })
  const popup = page.waitForEvent('popup', { timeout: 120_000 })
  started = performance.now()
  await page.getByTestId('rep-print').click()
  await (await popup).locator('tfoot, .kpis').first().waitFor({ timeout: 120_000 })
  report('  those of this month on paper', milliseconds(performance.now() - started))
  await app.close()
}
