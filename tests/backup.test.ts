/*
 * Tests a backup that runs on while its user does something else. startBackup holds the first
 * request back, so each test decides what happens before any data is read: one moves to another
 * view and then gets the workbook, the other signs out and must get nothing.
 */
import { readFile } from 'node:fs/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { readFirstSheet } from '../src/foundation/sheets/readFirstSheet'
import { type App, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

/** An owner at the settings, whose backup waits for `go` before it reads anything. */
async function startBackup(name: string) {
  const { email, client, id } = await app.user(name)
  await client.from('settings').insert({ company_name: 'شركة Blue Sea' }).throwOnError()
  await client.from('customers').insert({ name: 'نورة' }).throwOnError()
  const page = await app.openAs(email)
  // A promise runs its function at once, so go is already the real release when it is returned.
  let go = () => {}
  const waiting = new Promise<void>(resolve => {
    go = resolve
  })
  // Must be in place before the button is pressed, or the backup would read on without waiting.
  await page.context().route('**/rpc/backup_tables', async route => {
    await waiting
    await route.continue()
  })
  await openView(page, 'navgrp_settings', 'settings')
  await page.getByTestId('backup-download').click()
  await page.getByTestId('backup-progress').waitFor()
  return { page, go, id }
}

test('a backup is taken while its user works on, and comes as one workbook', async () => {
  const { page, go } = await startBackup('careful')
  expect(await page.getByTestId('backup-download').isDisabled()).toBe(true)
  await openView(page, 'navgrp_scm', 'inventory')
  const downloading = page.waitForEvent('download')
  go()
  const download = await downloading
  await page.getByText('The backup is ready. Records: ').waitFor()
  expect(download.suggestedFilename()).toMatch(/^NAVO-ERP-Backup_شركة-Blue-Sea_\d{4}-\d\d-\d\d\.xlsx$/)
  const content = await readFile((await download.path())!)
  const rows = await readFirstSheet(new File([content], 'backup.xlsx'), { asText: true })
  // The row of the customers counts the one that startBackup inserted.
  expect(rows).toContainEqual(expect.arrayContaining(['7 العملاء - Customers', '1', 'مكتمل / OK']))
})

test('whoever signs out leaves no file behind for the next user', async () => {
  const { page, go } = await startBackup('leaving')
  const downloads: unknown[] = []
  page.on('download', download => downloads.push(download))
  page.on('dialog', dialog => dialog.accept())
  await page.getByTestId('logout-btn').click()
  await page.getByTestId('signin-email').waitFor()
  // Released only when the sign-in form shows, so the answer comes after the session has ended.
  go()
  // A download that doesn't come gives no event to wait for, so a fixed time has to do.
  await page.waitForTimeout(2000)
  expect(downloads).toEqual([])
})
