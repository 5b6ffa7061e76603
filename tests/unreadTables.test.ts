import { expect, test } from 'vitest'
import { openTab, openView, startApp } from './app'

/** Screens that ask for records, offer to add them, or store what follows from them. */
const SCREENS = [
  ['branches', 'navgrp_branches', 'branches', [], 'branch-dashboard'],
  ['projects', 'navgrp_contracting', 'contracting', [/tab-boq$/], 'con-projects'],
  ['bank_accounts', 'navgrp_finance', 'journal', [/tab-banks$/], 'treasury'],
  ['cost_centers', 'navgrp_finance', 'journal', [/tab-cost_centers$/], 'cc'],
  ['ecom_stores', 'navgrp_ecom', 'ecom', [/tab-stores$/], 'ecs'],
  ['work_shifts', 'navgrp_hr', 'hr', [/tab-attendance$/], 'att'],
  ['att_devices', 'navgrp_hr', 'hr', [/tab-attendance$/, 'att-view-devices'], 'dev'],
] as const

test('records that could not be read do not pass for none, and come with the next try', async () => {
  const app = await startApp()
  try {
    const { email } = await app.user('unread')
    const page = await app.openAs(email)
    const tables = RegExp(`/rest/v1/(${SCREENS.map(([table]) => table).join('|')})\\?`)
    for (const [table, section, view, tabs, id] of SCREENS) {
      await page.route(tables, route => route.fulfill({ status: 400, json: { code: '53100', message: 'disk full' } }))
      await openView(page, section, view)
      for (const tab of tabs) await openTab(page, tab)
      const retry = page.getByTestId(`${id}-retry`)
      await retry.waitFor()
      await page.unroute(tables)
      await retry.click()
      await retry.waitFor({ state: 'detached' })
      expect(await page.getByTestId('back-bar').isVisible(), table).toBe(true)
    }
  } finally {
    await app.close()
  }
})
