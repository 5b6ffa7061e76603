import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openTab, openView, press, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

async function openPartners(email: string, tab: string): Promise<Page> {
  const page = await app.openAs(email)
  await openView(page, 'navgrp_stakeholders', 'stakeholders')
  if (tab === 'links' || tab === 'group') await page.getByTestId('stk-workspace-branch-holding').click()
  await openTab(page, `stk-workspace-tab-${tab}`)
  return page
}

async function addPartner(page: Page, name: string, pct: string, register = '') {
  await page.getByTestId('stk-parties-new').click()
  await page.getByTestId('stk-party-name').fill(name)
  await page.getByTestId('stk-party-cr_no').fill(register)
  await page.getByTestId('stk-party-from').fill('2026-01-01')
  await page.getByTestId('stk-party-ownership_pct').fill(pct)
  await page.getByTestId('stk-party-profit_pct').fill(pct)
  await page.getByTestId('stk-party-save').click()
  await page.getByTestId('stk-party-form').waitFor({ state: 'detached' })
}

async function choose(page: Page, testId: string, name: string) {
  await page.getByTestId(testId).fill(name)
  await page.getByRole('option', { name }).click()
}

test('partners put money in, take some out, and share a profit once', async () => {
  const { email, client } = await app.user('partners')
  const page = await openPartners(email, 'parties')
  await addPartner(page, 'Huda', '60')
  await addPartner(page, 'Omar', '50')
  await page.getByTestId('stk-ownership_sum').getByText('110%').waitFor()

  // What nobody changed isn't written again; a correction of today's row takes its place.
  const shares = async () =>
    (await client.from('stk_shares').select('effective_from, profit_pct').order('profit_pct')).data
  const editHuda = () =>
    page
      .getByTestId(/^stk-parties-edit-/)
      .first()
      .click()
  await editHuda()
  await page.getByTestId('stk-party-phone').fill('0500000000')
  await page.getByTestId('stk-party-save').click()
  await page.getByTestId('stk-party-form').waitFor({ state: 'detached' })
  expect(await shares()).toHaveLength(2)

  // Whoever corrects the capital of an earlier day leaves the percentages of that day.
  async function changeShares(from: string, key: string, value: string) {
    await editHuda()
    await page.getByTestId('stk-party-from').fill(from)
    await page.getByTestId(`stk-party-${key}`).fill(value)
    await page.getByTestId('stk-party-save').click()
    await page.getByTestId('stk-party-form').waitFor({ state: 'detached' })
  }
  await changeShares('2026-07-01', 'profit_pct', '70')
  await changeShares('2026-01-01', 'capital_amount', '500')
  await changeShares('2026-03-01', 'capital_amount', '800')
  expect((await shares())?.map(({ profit_pct }) => profit_pct)).toEqual([50, 60, 60, 70])

  // A lost answer records a movement once, and the books have it.
  await openTab(page, 'stk-workspace-tab-ledger')
  await page.getByTestId('stk-ledger-new').click()
  await page.getByTestId('stk-move-kind').selectOption('contribution')
  await choose(page, 'stk-move-party', 'Huda')
  await page.getByTestId('stk-move-amount').fill('1000')
  await page.route(
    '**/stk_ledger?*',
    async route => {
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
  await page.getByTestId('stk-move-save').click()
  await page.getByText('No connection').waitFor()
  await page.getByTestId('stk-move-save').click()
  await page.getByTestId('stk-move-form').waitFor({ state: 'detached' })
  await page
    .getByTestId(/^stk-ledger-row-/)
    .getByText('Booked')
    .waitFor()
  expect((await client.from('cashbox').select('amount')).data).toEqual([{ amount: 1000 }])

  // Nothing was earned yet: a withdrawal needs a reason, and waits.
  await page.getByTestId('stk-ledger-new').click()
  await choose(page, 'stk-move-party', 'Omar')
  await page.getByTestId('stk-move-amount').fill('50')
  await page.getByTestId('stk-move-over').waitFor()
  expect(await page.getByTestId('stk-move-save').isDisabled()).toBe(true)
  await page.getByTestId('stk-move-note').fill('School fees')
  await page.getByTestId('stk-move-confirm').check()
  await page.getByTestId('stk-move-save').click()
  await page.getByTestId('stk-ledger-waiting').waitFor()
  await press(page, /^stk-ledger-approve-/)
  await expect
    .poll(() =>
      page
        .getByTestId(/^stk-ledger-row-/)
        .getByText('Booked')
        .count(),
    )
    .toBe(2)

  await openTab(page, 'stk-workspace-tab-profits')
  await page.getByTestId('stk-period-new').click()
  await page.getByTestId('stk-period-day').fill('2025-12-10')
  await page.getByText(/profit percentages begin on \W*2026-01-01/).waitFor()
  await page.getByTestId('stk-period-day').fill('2026-02-10')
  await page.getByTestId('stk-period-bounds').getByText('2026-02-01 → 2026-02-28').waitFor()
  await page.getByTestId('stk-period-by-hand').check()
  await page.getByTestId('stk-period-revenue').fill('1100')
  await page.getByTestId('stk-period-split').getByText('600.00').waitFor()
  await page.getByTestId('stk-period-save').click()
  await page.getByTestId('stk-period-form').waitFor({ state: 'detached' })
  await page.getByTestId(/^stk-period-close-.*(?<!-sure)$/).click()
  await page.getByTestId(/^stk-period-close-.*-sure$/).click()
  await page.getByText('Period closed').waitFor()
  await openTab(page, 'stk-workspace-tab-overview')
  await page.getByTestId('stk-summaries').getByText('1,600.00').waitFor()
  await page.getByTestId('stk-summaries').getByText('450.00').waitFor()

  await openTab(page, 'stk-workspace-tab-reports')
  await page.getByTestId('stk-report-which').selectOption('statement')
  expect(await page.getByTestId('stk-report-print').isDisabled()).toBe(true)
  await choose(page, 'stk-report-party', 'Huda')
  await expect.poll(() => page.getByTestId('stk-report-print').isDisabled()).toBe(false)
  await page.getByTestId('stk-report-which').selectOption('pack')
  const [paper] = await Promise.all([page.waitForEvent('popup'), page.getByTestId('stk-report-print').click()])
  await expect.poll(() => paper.getByText('Stakeholder statement').count()).toBeGreaterThan(1)

  // Of a month whose profit was typed the books hold nothing, and his share would come from nowhere.
  await page.getByTestId('stk-report-which').selectOption('letter')
  await page.getByTestId('stk-report-kind').selectOption('month')
  await page.getByTestId('stk-report-day').fill('2026-02-10')
  const [letter] = await Promise.all([page.waitForEvent('popup'), page.getByTestId('stk-report-print').click()])
  await letter.getByText(/1,100\.00/).waitFor()
}, 90_000)

test('a holding sees of its subsidiary what that packs, and takes each package in once', async () => {
  const [holding, subsidiary, operator] = await Promise.all(['holding', 'subsidiary', 'operator'].map(app.user))
  await app.backend.db.query("insert into platform_owners (user_id, role) values ($1, 'primary')", [operator.id])
  await holding.client.from('settings').insert({ tax_number: '3101 2239 3500 003', cr_number: '-' }).throwOnError()
  const asked = await openPartners(holding.email, 'links')
  await asked.getByTestId('stk-links-new').click()
  for (const [key, value] of Object.entries({
    ...{ holding_name: 'Holding Co', holding_cr: '1010000001', sub_name: 'Sub Co' },
    sub_cr: '1010000002',
  })) {
    await asked.getByTestId(`stk-link-${key}`).fill(value)
  }
  await asked.getByTestId('stk-link-mode').selectOption('manual')
  await asked.getByTestId('stk-link-save').click()
  await asked.getByTestId('stk-links-outgoing').getByText('Awaiting platform owner').waitFor()
  const { data: links } = await operator.client.from('stk_links').select('id')
  await operator.client
    .rpc('stk_link_forward', { p_link: links![0].id, p_sub_tenant: subsidiary.id, p_verified: true, p_note: '' })
    .throwOnError()

  const page = await openPartners(subsidiary.email, 'parties')
  await addPartner(page, 'Holding Co', '40', '1010000001')
  await addPartner(page, 'Huda', '60')
  await page.getByTestId('stk-workspace-branch-holding').click()
  await press(page, /^stk-links-incoming-review-/)
  await page.getByTestId('stk-approve-file').setInputFiles({
    ...{ name: 'resolution.pdf', mimeType: 'application/pdf', buffer: Buffer.from('signed') },
  })
  await page.getByText('SHA-256').waitFor()
  await page.getByTestId('stk-approve-attest').check()
  await page.getByTestId('stk-approve-save').click()
  await page.getByTestId('stk-links-incoming').getByText('Active', { exact: true }).waitFor()

  const [download] = await Promise.all([page.waitForEvent('download'), press(page, /^stk-links-incoming-export-/)])
  expect(download.suggestedFilename()).toMatch(/^stk-link-.{8}-1\.json$/)
  const pack = await download.path()
  await asked.getByTestId('stk-links-file').setInputFiles(pack)
  await asked.getByText('Package imported').waitFor()
  await asked.getByTestId('stk-links-file').setInputFiles(pack)
  await asked.getByText('Failed: This package or a newer one was imported already').waitFor()

  await asked.getByTestId('stk-workspace-tab-group').click()
  await asked.getByTestId('stk-person-details').click()
  await asked.getByTestId('stk-person').getByText('40%').first().waitFor()
  expect(await asked.getByText('Huda').count()).toBe(0)
}, 90_000)
