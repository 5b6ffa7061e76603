import { readFile } from 'node:fs/promises'
import { expect, test } from 'vitest'
import { readFirstSheet } from '../src/foundation/sheets/readFirstSheet'
import { openView, startApp } from './app'

test('a report is the same on the screen, on paper and as a workbook', async () => {
  const app = await startApp()
  const { email, client } = await app.user('accountant')
  await client.rpc('demo_seed', { p_activity: 'retail' }).throwOnError()
  const page = await app.openAs(email)
  await openView(page, 'navgrp_reports', 'reports')
  await page.getByTestId('rep-period-year').click()
  await page.getByTestId('rep-sales-table-totals').waitFor()
  // Until the year has been read, the month stands there.
  await page.locator('[data-testid=rep-print]:enabled').waitFor()

  const totalOf = async (table: string, column: number) => {
    const cell = page.getByTestId(`${table}-totals`).locator('th, td').nth(column)
    return (await cell.textContent())!
  }
  const total = await totalOf('rep-sales-table', 8)
  expect(total).toMatch(/^[\d,]+\.\d\d$/)

  const printing = page.waitForEvent('popup')
  await page.getByTestId('rep-print').click()
  const paper = await printing
  expect(await paper.locator('tr.tot').first().textContent()).toContain(total)

  const downloading = page.waitForEvent('download')
  await page.getByTestId('rep-xlsx').click()
  const download = await downloading
  expect(download.suggestedFilename()).toMatch(/^sales-report-(\d{4})-01-01_\1-12-31-\d{4}-\d\d-\d\d\.xlsx$/)
  const rows = await readFirstSheet(new File([await readFile((await download.path())!)], 'sales.xlsx'), {
    asText: true,
  })
  const amount = String(Number(total.replaceAll(',', '')))
  expect(rows.filter(row => row.some(cell => cell.startsWith('Total')) && row.includes(amount))).toHaveLength(1)

  await page.getByTestId('rep-tab-sales_customers').click()
  await page.getByTestId('rep-sales-customers-table-totals').waitFor()
  expect(await totalOf('rep-sales-customers-table', 5)).toBe(total)
  await app.close()
})
