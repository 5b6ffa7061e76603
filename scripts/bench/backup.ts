/*
 * Measures a backup from the settings page while its user goes on typing. A new company gets its
 * rows straight in the database, then its owner signs in and starts the download. Until the button
 * is free again, one loop types and notes the pauses, while a timer samples the memory of the
 * browser. Time, pauses and the highest memory are reported at the end.
 */
import { execFileSync } from 'node:child_process'
import type { Page } from 'playwright-core'
import { openView } from '../../tests/app'
import { login } from './company/companyOfYears'
import { fill, newCompany, openCompanyApp } from './company/openCompany'
import { pausesAfter, typed } from './pauses'
import { milliseconds, type Report } from './report'

const ROWS = 200_000

/**
 * How much memory the page and its workers use, in megabytes. Of a backup about 250 of them are what Playwright keeps of the
 * server's answers.
 */
async function memoryOf(page: Page): Promise<number> {
  // Processes can be asked for only at the browser itself, not at a page, and only Chromium
  // answers this protocol.
  const inspector = await page.context().browser()!.newBrowserCDPSession()
  const { processInfo } = await inspector.send('SystemInfo.getProcessInfo')
  await inspector.detach()
  const pids = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id)
  const kilobytes = execFileSync('ps', ['-o', 'rss=', '-p', pids.join()], { encoding: 'utf8' })
  // `ps` gives one line of kilobytes for each process. The largest counts, not the sum: 512,000
  // and 102,400 give 500 MB.
  return Math.max(...kilobytes.trim().split('\n').map(Number)) / 1024
}

/** The backup of a company with many rows, as its owner feels it. */
export default async function backup(report: Report): Promise<void> {
  const { app } = await openCompanyApp()
  // Ten years are more than anybody waits for in a measurement.
  const { email, owner } = await newCompany(app.backend)
  // The parts add up to `ROWS`: 100,000 invoices, 50,000 cashbox entries, 49,500 journal lines and
  // 500 customers. Whoever changes one has to change another. Each invoice is 2 * 50.25 + 10 =
  // 110.5, with 15% tax of 16.58 makes 127.08.
  await fill(
    app.backend,
    `
    insert into invoices (tenant_id, created_at, number, date, customer_name, customer_tax_number, items, subtotal,
      vat_total, total, payment_method, currency_code)
    select '${owner}', now() - n * interval '7 minutes', 'INV-' || n, current_date - n / 200, 'شركة العميل رقم ' || n % 500,
      '300000000000003', jsonb_build_array(
        jsonb_build_object('id', n || 'a', 'code', 'A-' || n % 900, 'name', 'صنف أول', 'qty', 2, 'price', 50.25, 'vat', 15),
        jsonb_build_object('id', n || 'b', 'code', 'B-' || n % 700, 'name', 'Second item', 'qty', 1, 'price', 10, 'vat', 15)),
      110.5, 16.58, 127.08, (array['cash', 'bank', 'credit'])[1 + n % 3], 'SAR'
    from generate_series(1, ${ROWS / 2}) as n;
    insert into cashbox (tenant_id, description, amount, method, date)
    select '${owner}', 'فاتورة مبيعات INV-' || n, 127.08, 'bank', current_date - n / 200
    from generate_series(1, ${ROWS / 4}) as n;
    insert into journal_lines (tenant_id, entry_id, entry_date, entry_source, account, debit, credit)
    select '${owner}', n, current_date - n / 200, 'manual', '1100', 127.08, 0 from generate_series(1, ${ROWS / 4 - 500}) as n;
    insert into customers (tenant_id, name) select '${owner}', 'شركة العميل رقم ' || n from generate_series(0, 499) as n;`,
  )
  const page = await app.open()
  await app.signIn(page, email, login.password)
  await openView(page, 'navgrp_settings', 'settings')
  await page.getByTestId('settings-form').waitFor()
  // Loading has to be over before the memory is first taken, or the comparison would start too
  // low.
  await page.waitForLoadState('networkidle')
  const before = await memoryOf(page)

  // Waits from before the click, so that the download can't be missed.
  const download = page.waitForEvent('download', { timeout: 600_000 })
  const button = page.getByTestId('backup-download')
  const started = performance.now()
  await button.click()
  let most = 0
  const watch = setInterval(async () => {
    // A sample that fails counts as 0, which leaves the highest as it is. Peaks between two
    // samples go unseen.
    most = Math.max(most, await memoryOf(page).catch(() => 0))
  }, 500)

  // The user types, all the time until the file is there.
  const pauses: string[] = []
  // The button stays disabled while the backup is made, which is what keeps this loop going. A
  // round of typing that has begun is finished first, so the total time may include the rest of
  // it.
  while (await button.isDisabled()) {
    pauses.push(await pausesAfter(page, typed('settings-company_name', ['Blue', 'Blue Sea', 'Blue Sea Co.'])))
  }
  await download
  clearInterval(watch)
  report(`Backup of ${ROWS} rows`, milliseconds(performance.now() - started))
  report('  a key typed meanwhile', pauses.join(' | '), 'under 50 ms')
  report('  memory of the page', `${Math.round(most)} MB, before ${Math.round(before)} MB`)
  await app.close()
}
