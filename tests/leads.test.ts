import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, loseAnswer, openTab, openView, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

async function openCrm(email: string, tab: string) {
  const page = await app.openAs(email)
  await openView(page, 'navgrp_crm', 'crm')
  await openTab(page, `crm-workspace-tab-${tab}`)
  return page
}

test('a lead becomes a customer once, also when the answer is lost', async () => {
  const { email, client } = await app.user('leads')
  const page = await openCrm(email, 'leads')
  await page.getByTestId('crm-leads-new').click()
  await page.getByTestId('crm-leads-f-name').fill('Sara')
  await page.getByTestId('crm-leads-f-company').fill('Noor Trading')
  await page.getByTestId('crm-leads-save').click()
  await page.getByTestId('crm-leads-form').waitFor({ state: 'detached' })

  const convert = page.getByTestId(/^crm-leads-convert-/)
  const told = page.getByTestId('crm-leads-msg')
  await page.route('**/rpc/convert_lead', route => route.abort())
  await convert.click()
  await told.filter({ hasText: 'Could not create the customer.' }).waitFor()
  await page.unroute('**/rpc/convert_lead')
  await loseAnswer(page, 'convert_lead')
  await convert.click()
  await told.filter({ hasText: /Customer ".?Noor Trading.?" created and the lead marked as won/ }).waitFor()
  expect(await convert.count()).toBe(0)
  const { data } = await client.from('customers').select('name, company_name, account_type')
  expect(data).toEqual([{ name: 'Noor Trading', company_name: 'Noor Trading', account_type: 'cash' }])

  // Another lead of that company is won with the same customer.
  await page.getByTestId('crm-leads-new').click()
  await page.getByTestId('crm-leads-f-name').fill('Huda')
  await page.getByTestId('crm-leads-f-company').fill('noor trading')
  await page.getByTestId('crm-leads-save').click()
  await convert.click()
  await page.getByTestId('crm-leads-link').click()
  await told.filter({ hasText: /linked to customer ".?Noor Trading.?" and marked as won/ }).waitFor()
  const { data: won } = await client.from('crm_leads').select('customer_id').eq('status', 'won')
  expect(new Set(won?.map(lead => lead.customer_id)).size).toBe(1)
  expect(won).toHaveLength(2)
})

test('a day’s follow-ups are worked through by one key, each staying where it was', async () => {
  const { email, client } = await app.user('follow.ups')
  const due = ['2026-01-03', '2026-01-01', '2026-01-02'].map(day => ({ title: `Call ${day}`, due_date: day }))
  await client.from('crm_tasks').insert(due).throwOnError()
  const page = await openCrm(email, 'followups')
  const done = page.getByRole('button', { name: 'Done' })
  await done.first().focus()
  for (const left of [2, 1]) {
    await page.keyboard.press('Enter')
    await page.waitForFunction(
      count =>
        document.querySelectorAll('button[name=done]').length === count &&
        document.activeElement?.matches('[name=done]'),
      left,
    )
    // Pressed in haste, the key isn't meant for the next one.
    await page.waitForTimeout(300)
  }
  await page.keyboard.press('Enter')
  await done.waitFor({ state: 'detached' })
  const rows = await page.getByTestId(/^crm-tasks-row-/).allInnerTexts()
  expect(rows.map(text => /Call (\S+)[\s\S]*Done/.exec(text)?.[1])).toEqual(['2026-01-01', '2026-01-02', '2026-01-03'])
  const { data } = await client.from('crm_tasks').select('status').eq('status', 'done')
  expect(data).toHaveLength(3)
})
