import { type App, startApp } from '../../tests/app'
import { companyWithInvoices, fill, login } from './manyInvoices'
import { pausesAfter } from './pauses'
import { median, milliseconds, type Report, timesOf } from './report'

const INVOICES = 100_000

/** Reports of procedures, each with what shows that its screen is there. */
const REPORTS = [
  ['sales', 'documents_report', { p_kind: 'sales' }, 'rep-sales-table-row-INV-1'],
  ['purchases', 'documents_report', { p_kind: 'purchases' }, 'rep-purchases-table-totals'],
  ['inventory', 'stock_report', {}, 'rep-inventory-table-totals'],
  ['sales_customers', 'customer_sales_report', {}, 'rep-sales-customers-table-totals'],
  ['sales_products', 'product_sales_report', {}, 'rep-sales-products-table-totals'],
  ['expenses', 'expenses_report', {}, 'rep-expenses-table-totals'],
] as const

/** The reports centre over a year with many documents: what the database takes, and what the user waits. */
export default async function reports(report: Report): Promise<void> {
  const app = await startApp()
  const client = await companyOfYears(app)
  const page = await app.open()
  await app.signIn(page, login.email, login.password)
  await page.getByTestId('sidebar-section-navgrp_reports').click()
  await page.getByTestId('sidebar-leaf-reports').click()
  await page.getByTestId('rep-period-all').click()
  await page.getByTestId('rep-sales-table-totals').getByText(`${INVOICES}`).waitFor()

  for (const [tab, procedure, kind, shown] of REPORTS) {
    const asked = await timesOf(async () => client.rpc(procedure, kind).throwOnError(), 5)
    const opened = await timesOf(async () => {
      await page.getByTestId('rep-tab-payroll').click()
      await page
        .getByTestId('rep-payroll-table-row-2026-01')
        .or(page.getByTestId('rep-payroll-table-sort-month'))
        .waitFor()
      await page.getByTestId(`rep-tab-${tab}`).click()
      await page.getByTestId(shown).waitFor()
    }, 5)
    report(
      `Report ${tab}`,
      `${milliseconds(median(opened))}, of them the procedure ${milliseconds(median(asked))}`,
      'under 1 s',
    )
  }

  await page.getByTestId('rep-tab-sales').click()
  await page.getByTestId('rep-sales-table-totals').waitFor()
  const sorted = await pausesAfter(page, [['rep-sales-table-sort-total'], ['rep-sales-table-sort-customer']])
  report(`  sort ${INVOICES} invoices`, sorted, 'under 300 ms')
  const download = page.waitForEvent('download', { timeout: 120_000 })
  let started = performance.now()
  await page.getByTestId('rep-xlsx').click()
  await download
  report('  as a workbook', milliseconds(performance.now() - started))
  await page.getByTestId('rep-period-month').click()
  await page.locator('[aria-busy=true]').waitFor({ state: 'detached' })
  const popup = page.waitForEvent('popup', { timeout: 120_000 })
  started = performance.now()
  await page.getByTestId('rep-print').click()
  await (await popup).locator('tfoot, .kpis').first().waitFor({ timeout: 120_000 })
  report('  those of this month on paper', milliseconds(performance.now() - started))
  await app.close()
}

/** A year's documents of all kinds, and the cash book beside them. */
async function companyOfYears({ backend }: App) {
  const { client, owner } = await companyWithInvoices(backend, INVOICES)
  await fill(
    backend,
    `
    insert into app.sold_items (tenant_id, invoice_id, date, code, name, qty, value)
    select '${owner}', id, date, 'A-' || (split_part(number, '-', 2)::integer * line) % 900, 'صنف رقم ' || line, line, 50.25
    from invoices, generate_series(1, 3) as line;
    insert into cashbox (tenant_id, date, description, amount, method)
    select '${owner}', date, 'فاتورة مبيعات ' || number, total, 'cash' from invoices;
    insert into purchases (tenant_id, number, date, supplier_name, items, subtotal, vat_total, total, payment_method)
    select '${owner}', 'PUR-' || n, current_date - n / 50, 'مورد رقم ' || n % 90, jsonb_build_array(
      jsonb_build_object('item_code', 'A-' || n % 900, 'qty', 5), jsonb_build_object('item_code', 'A-' || n % 700, 'qty', 9)),
      500, 75, 575, 'bank'
    from generate_series(1, 20000) as n;
    insert into inventory (tenant_id, code, name, qty, cost_price, sale_price)
    select '${owner}', 'A-' || n, 'صنف رقم ' || n, n % 90, 31.5, 50.25 from generate_series(1, 10000) as n;
    insert into expenses (tenant_id, date, description, category, amount, method)
    select '${owner}', current_date - n / 55, 'مصروف رقم ' || n, 'Category ' || n % 30, 40, 'bank'
    from generate_series(1, 20000) as n;`,
  )
  return client
}
