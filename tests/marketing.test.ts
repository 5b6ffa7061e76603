import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

async function openCampaigns(page: Page) {
  await openView(page, 'navgrp_marketing', 'marketing')
  await openTab(page, 'marketing-workspace-branch-mkt')
}

const move = async (page: Page, to: string) => {
  await page.getByTestId(`mk-move-${to}`).click()
  await page.getByTestId('mk-move-go').click()
  await page.getByTestId('mk-move-form').waitFor({ state: 'detached' })
}

test('a campaign goes from its draft to its approval, and can be filled in until its budget is reviewed', async () => {
  const { email, client } = await app.user('campaigns')
  const page = await app.openAs(email)
  await openCampaigns(page)
  await page.getByTestId('mk-new').click()
  await page.getByTestId('mk-f-name').fill('Ramadan')
  await page.getByTestId('mk-save').click()
  await page.getByTestId(/^mk-open-/).click()
  await move(page, 'planning')

  // Without a budget it doesn't go on. Its form is offered again.
  await page.getByTestId('mk-move-budget_review').click()
  await page.getByText('Set a budget above zero before budget review').waitFor()
  await page.getByTestId('mk-move-cancel').click()
  await page.getByTestId('mk-edit').click()
  expect(await page.getByTestId('mk-f-channel').inputValue()).toBe('social')
  await page.getByTestId('mk-f-budget').fill('9000')
  await page.getByTestId('mk-f-start_date').fill('2026-03-01')
  await page.getByTestId('mk-f-end_date').fill('2026-03-31')
  await page.getByTestId('mk-save').click()
  await page.getByTestId('mk-form').waitFor({ state: 'detached' })
  await move(page, 'budget_review')
  await move(page, 'approval')
  expect(await page.getByTestId('mk-edit').count()).toBe(0)

  await page.getByTestId('mk-move-scheduled').click()
  await page.getByTestId('mk-move-approved').fill('8000')
  await page.getByTestId('mk-move-go').click()
  await page.getByTestId('mk-timeline').getByText('Approved: Awaiting approval → Scheduled').waitFor()
  const { data } = await client.from('marketing_campaigns').select('status, budget, approved_budget, channel')
  expect(data).toEqual([{ status: 'scheduled', budget: 9000, approved_budget: 8000, channel: 'social' }])
})

test('accounting pays what marketing asks for, and a receipt whose answer was lost is filed once', async () => {
  const { email, client } = await app.user('spend')
  await client.from('marketing_campaigns').insert({ id: 'season', name: 'Season', channel: 'sms' }).throwOnError()
  const page = await app.openAs(email)
  await openCampaigns(page)
  await page.getByTestId('mk-open-season').click()
  await page.getByTestId('mk-spend-amount').fill('700')
  await page.getByTestId('mk-spend-add').click()
  await page.getByTestId('mkr-row').first().waitFor()
  await page.getByTestId('mk-spend-amount').fill('500')
  await page.getByTestId('mkr-funding').selectOption('custody')
  await page.getByTestId('mkr-custodian').fill('Omar')
  await page.getByTestId('mk-spend-add').click()
  await expect.poll(() => page.getByTestId('mkr-row').count()).toBe(2)
  await page.keyboard.press('Escape')

  // The accountant decides where he works anyway.
  await openView(page, 'navgrp_finance', 'journal')
  await openTab(page, 'ledger-tab-mkt_requests')
  for (const left of [1, 0]) {
    await page
      .getByTestId(/^mka-decide-/)
      .first()
      .click()
    await page.getByTestId('mka-approve').click()
    await expect.poll(() => page.getByTestId(/^mka-decide-/).count()).toBe(left)
  }

  await openCampaigns(page)
  await page.getByTestId('mk-open-season').click()
  await page.getByTestId('mkr-settle-open').click()
  await page.getByTestId('mkr-settle-amount').fill('200')
  await page.getByTestId('mkr-receipt').fill('R-7')
  await page.route('**/rpc/mkt_submit_settlement', async route => {
    await route.fetch()
    await route.abort()
  })
  await page.getByTestId('mkr-settle-send').click()
  await page.getByText('No connection').waitFor()
  await page.unroute('**/rpc/mkt_submit_settlement')
  await page.getByTestId('mkr-settle-send').click()
  await page.getByTestId('mkr-settle-form').waitFor({ state: 'detached' })
  await page.getByTestId('mkr-remaining').getByText('300.00').waitFor()
  const { data: claims } = await client.from('petty_cash_claims').select('amount, status, receipt_ref')
  expect(claims).toEqual([{ amount: 200, status: 'pending', receipt_ref: 'R-7' }])
  const { data: spend } = await client.from('marketing_spend').select('campaign_id, amount')
  expect(spend).toEqual([{ campaign_id: 'season', amount: 700 }])
})
