import { login } from './company/companyOfYears'
import { openCompanyApp } from './company/openCompany'
import { pausesAfter } from './pauses'
import { median, milliseconds, type Report, timesOf } from './report'

/** Reports of procedures, each with what shows that its screen is there. */
const REPORTS = [
  ['sales', 'documents_report', { p_kind: 'sales' }, /^rep-sales-table-row-/],
  ['purchases', 'documents_report', { p_kind: 'purchases' }, 'rep-purchases-table-totals'],
  ['inventory', 'stock_report', {}, 'rep-inventory-table-totals'],
  ['sales_customers', 'customer_sales_report', {}, 'rep-sales-customers-table-totals'],
  ['sales_products', 'product_sales_report', {}, 'rep-sales-products-table-totals'],
  ['expenses', 'expenses_report', {}, 'rep-expenses-table-totals'],
] as const

/** The reports centre over ten years: what the database takes, and what the user waits. */
export default async function reports(report: Report): Promise<void> {
  const { app, client } = await openCompanyApp()
  const page = await app.open()
  await app.signIn(page, login.email, login.password)
  await page.getByTestId('sidebar-section-navgrp_reports').click()
  await page.getByTestId('sidebar-leaf-reports').click()
  await page.getByTestId('rep-period-all').dispatchEvent('click')
  // The list shows the newest 150,000.
  await page.getByText('200,').first().waitFor()

  for (const [tab, procedure, kind, shown] of REPORTS) {
    const asked = await timesOf(async () => client.rpc(procedure, kind).throwOnError(), 5)
    const opened = await timesOf(async () => {
      await page.getByTestId('rep-tab-payroll').dispatchEvent('click')
      await page
        .getByTestId('rep-payroll-table-row-2026-01')
        .or(page.getByTestId('rep-payroll-table-sort-month'))
        .waitFor()
      await page.getByTestId(`rep-tab-${tab}`).dispatchEvent('click')
      await page.getByTestId(shown).first().waitFor()
    }, 5)
    report(
      `Report ${tab}`,
      `${milliseconds(median(opened))}, of them the procedure ${milliseconds(median(asked))}`,
      'under 1 s',
    )
  }

  await page.getByTestId('rep-tab-sales').dispatchEvent('click')
  await page
    .getByTestId(/^rep-sales-table-row-/)
    .first()
    .waitFor()
  const sorted = await pausesAfter(page, [['rep-sales-table-sort-total'], ['rep-sales-table-sort-customer']])
  report('  sort 150,000 invoices', sorted, 'under 300 ms')
  const download = page.waitForEvent('download', { timeout: 120_000 })
  let started = performance.now()
  await page.getByTestId('rep-xlsx').click()
  await download
  report('  as a workbook', milliseconds(performance.now() - started))
  await page.getByTestId('rep-period-month').dispatchEvent('click')
  await page.locator('[aria-busy=true]').first().waitFor({ state: 'detached' })
  const popup = page.waitForEvent('popup', { timeout: 120_000 })
  started = performance.now()
  await page.getByTestId('rep-print').click()
  await (await popup).locator('tfoot, .kpis').first().waitFor({ timeout: 120_000 })
  report('  those of this month on paper', milliseconds(performance.now() - started))
  await app.close()
}
