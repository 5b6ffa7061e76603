import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openTab, openView, press, startApp } from './app'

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
  await page
    .getByTestId('mk-timeline')
    .getByText(/^Approved: .?.?Awaiting approval.? → .?Scheduled/)
    .waitFor()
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

  // The accountant decides where he works anyway, and sees what became of the campaign.
  const rained = { status: 'cancelled', cancel_reason: 'Rain' }
  await client.from('marketing_campaigns').update(rained).eq('id', 'season').throwOnError()
  await openView(page, 'navgrp_finance', 'journal')
  await openTab(page, 'ledger-tab-mkt_requests')
  for (const left of [1, 0]) {
    await page
      .getByTestId(/^mka-decide-/)
      .first()
      .click()
    await page.getByText('This campaign was cancelled.').waitFor()
    // Marketing named Omar; who gets the cash is accounting's word.
    if (left === 0) await page.getByTestId('mka-custodian').fill('Sara')
    await page.getByTestId('mka-approve').click()
    await expect.poll(() => page.getByTestId(/^mka-decide-/).count()).toBe(left)
    await expect
      .poll(() => page.getByTestId('ledger-tab-mkt_requests').textContent())
      .toMatch(left ? /1$/ : /approval$/)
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
  const { data: custodies } = await client.from('petty_cash_custodies').select('custodian_name, issued_amount')
  expect(custodies).toEqual([{ custodian_name: 'Sara', issued_amount: 500 }])
  const { data: claims } = await client.from('petty_cash_claims').select('amount, status, receipt_ref')
  expect(claims).toEqual([{ amount: 200, status: 'pending', receipt_ref: 'R-7' }])
  const { data: spend } = await client.from('marketing_spend').select('campaign_id, amount')
  expect(spend).toEqual([{ campaign_id: 'season', amount: 700 }])
})

test('a season is planned, its designer briefed and its content published by hand', async () => {
  const { email, client } = await app.user('season')
  const page = await app.openAs(email)
  const open = async (branch: string, tab?: string) => {
    await openTab(page, `marketing-workspace-branch-${branch}`)
    if (tab) await openTab(page, `marketing-workspace-tab-${tab}`)
  }
  const save = async (id: string) => {
    await page.getByTestId(`${id}-save`).click()
    await page.getByTestId(`${id}-form`).waitFor({ state: 'detached' })
  }
  await openView(page, 'navgrp_marketing', 'marketing')

  await open('mks')
  await page.getByTestId('plans-new').click()
  await page.getByTestId('plans-f-title').fill('Winter')
  await page.getByTestId('plans-f-period_type').selectOption('quarterly')
  await page.getByTestId('plans-save').click()
  await page.getByText('Enter the quarter or month number').waitFor()
  await page.getByTestId('plans-f-period_no').fill('4')
  await save('plans')
  for (const step of ['submit', 'approve', 'reopen', 'submit']) await press(page, new RegExp(`^plans-${step}-`))
  await page.getByText('MP-0001 v2').waitFor()
  await page.getByTestId('plans-mode-objectives').click()
  await page.getByTestId('objectives-new').click()
  await page.getByTestId('objectives-f-plan_id').selectOption({ label: 'MP-0001 · Winter' })
  await page.getByTestId('objectives-f-title').fill('New customers')
  await page.getByTestId('objectives-f-target').fill('40')
  await save('objectives')

  await open('mkt', 'mkchan')
  await page.getByTestId('channels-seed-go').click()
  await expect.poll(async () => (await client.from('marketing_channels').select('key')).data?.length).toBe(11)
  await page.getByTestId('channels-new').click()
  for (const [field, text] of Object.entries({ key: 'print', name_ar: 'صحف', name_en: 'Newspapers' }))
    await page.getByTestId(`channels-f-${field}`).fill(text)
  await page.getByTestId('channels-save').click()
  await page.getByText('Another channel has this key').waitFor()
  await page.getByTestId('channels-f-key').fill('newspapers')
  await save('channels')

  await open('mkb', 'mkcreative')
  await page.getByTestId('creative-new').click()
  await page.getByTestId('creative-f-title').fill('Posters')
  await page.getByTestId('creative-f-assignee').fill('Lama')
  await save('creative')
  await page.getByTestId('creative-load').getByText('Lama').waitFor()

  await open('mkb', 'mkcontent')
  await page.getByTestId('content-new').click()
  await page.getByTestId('content-f-title').fill('First snow')
  await page.getByTestId('content-f-channel_key').selectOption('print')
  await page.getByTestId('content-f-status').selectOption('published')
  await page.getByTestId('content-save').click()
  await page.getByText('Enter the post link to mark it published').waitFor()
  await page.getByTestId('content-f-publish_url').fill('https://example.com/snow')
  await save('content')
  const { data } = await client.from('marketing_content_items').select('channel_key, published_at')
  expect(data).toEqual([{ channel_key: 'print', published_at: expect.any(String) }])
})
