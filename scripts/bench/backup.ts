import { execFileSync } from 'node:child_process'
import type { Page } from 'playwright-core'
import { openView, startApp } from '../../tests/app'
import { companyWithInvoices, fill, login } from './manyInvoices'
import { pausesAfter, typed } from './pauses'
import { milliseconds, type Report } from './report'

const ROWS = 200_000

/**
 * How much memory the page and its workers use, in megabytes. Of a backup about 250 of them are what Playwright keeps of the
 * server's answers.
 */
async function memoryOf(page: Page): Promise<number> {
  const inspector = await page.context().browser()!.newBrowserCDPSession()
  const { processInfo } = await inspector.send('SystemInfo.getProcessInfo')
  await inspector.detach()
  const pids = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id)
  const kilobytes = execFileSync('ps', ['-o', 'rss=', '-p', pids.join()], { encoding: 'utf8' })
  return Math.max(...kilobytes.trim().split('\n').map(Number)) / 1024
}

/** The backup of a company with many rows, as its owner feels it. */
export default async function backup(report: Report): Promise<void> {
  const app = await startApp()
  const { owner } = await companyWithInvoices(app.backend, ROWS / 2)
  await fill(
    app.backend,
    `
    insert into cashbox (tenant_id, created_at, description, amount, method, date)
    select tenant_id, created_at, 'فاتورة مبيعات ' || number, total, 'bank', date
    from invoices where payment_method <> 'credit' limit ${ROWS / 4};
    insert into journal_lines (tenant_id, created_at, entry_id, entry_date, account, debit, credit)
    select tenant_id, created_at, id, date, '1100', total, 0 from invoices limit ${ROWS / 5 - 500};
    insert into customers (tenant_id, name) select '${owner}', 'شركة العميل رقم ' || n from generate_series(0, 499) as n;`,
  )
  const page = await app.open()
  await app.signIn(page, login.email, login.password)
  await openView(page, 'navgrp_settings', 'settings')
  await page.getByTestId('settings-form').waitFor()
  await page.waitForLoadState('networkidle')
  const before = await memoryOf(page)

  const download = page.waitForEvent('download', { timeout: 600_000 })
  const button = page.getByTestId('backup-download')
  const started = performance.now()
  await button.click()
  let most = 0
  const watch = setInterval(async () => {
    most = Math.max(most, await memoryOf(page).catch(() => 0))
  }, 500)

  // The user types, all the time until the file is there.
  const pauses: string[] = []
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
