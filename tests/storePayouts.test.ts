import { afterAll, beforeAll, expect, test } from 'vitest'
import { todayISO } from '../src/foundation/text/dates'
import { type App, openTab, openView, press, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

test('accounting records a payout, the bank’s statement finds it, and a mistake is taken back', async () => {
  const owner = await app.user('payouts')
  await owner.client.rpc('demo_seed', { p_activity: 'retail' }).throwOnError()
  const { data: before } = await owner.client.rpc('ecom_overview_figures').throwOnError()
  const held: number = before.unsettled
  const inBank = (held - 2.3).toFixed(2)
  const hire = async (name: string, permissions: object) => {
    const login = await app.user(`payouts.${name}`)
    await app.backend
      .client(app.backend.serviceKey)
      .from('staff_logins')
      .insert({ user_id: login.id, company_id: owner.id, permissions: { ver: 2, ...permissions } })
      .throwOnError()
    return login
  }
  const accountant = await hire('books', { views: ['ecom_fin', 'journal', 'treasury_bank'], approvals: ['finance'] })
  const seller = await hire('shop', { views: ['ecom'], approvals: ['warehouse'] })

  const page = await app.openAs(accountant.email)
  await openView(page, 'navgrp_finance', 'ecom_fin')
  await press(page, 'ecf-record')
  await page.getByTestId('ecf-gateway').fill('بوابة الدفع')
  await page.getByTestId('ecf-ref').fill('PAY-1002')
  await page.getByText('All orders of').waitFor()
  await page.getByTestId('ecf-all').check()
  await expect.poll(() => page.getByTestId('ecf-ticked').textContent()).toContain(held.toFixed(2))
  await page.getByTestId('ecf-gross').fill(String(held))
  await page.getByTestId('ecf-fee').fill('1000')
  await press(page, 'ecf-save')
  await page.getByText('Fees are larger than the amount').first().waitFor()
  await page.getByTestId('ecf-fee').fill('2')
  await page.getByTestId('ecf-fee_vat').fill('0.3')
  await press(page, 'ecf-save')
  await expect.poll(() => page.getByTestId('ecf-past').textContent()).toContain('PAY-1002')
  await expect.poll(() => page.getByTestId('ecf-unsettled').textContent()).toContain('No data yet.')

  await openView(page, 'navgrp_finance', 'journal')
  await openTab(page, 'ledger-tab-sync')
  const [year, month, day] = todayISO().split('-')
  const statement = ['Date;Details;Ref;Debit;Credit', `${day}/${month}/${year};Gateway;PAY-1002;;${inBank}`]
  const file = { name: 'Bank.csv', mimeType: 'text/csv', buffer: Buffer.from(statement.join('\r\n')) }
  await page.getByTestId('recon-file').setInputFiles(file)
  await page.getByTestId('recon-approve-all').click()
  await page.getByText('All matched lines approved ✓').waitFor()
  const { data: found } = await owner.client
    .from('cashbox')
    .select('amount, reconciled')
    .eq('ref', 'PAY-1002')
    .throwOnError()
  expect(found).toEqual([{ amount: Number(inBank), reconciled: true }])

  await openView(page, 'navgrp_finance', 'ecom_fin')
  await press(page, 'ecf-back-PAY-1001')
  await press(page, 'ecf-back-save')
  await expect.poll(() => page.getByTestId('ecf-past').textContent()).toContain('Taken back')
  await expect.poll(() => page.getByTestId('ecf-unsettled').textContent()).toContain('بوابة الدفع')

  const shop = await app.openAs(seller.email)
  await openView(shop, 'navgrp_ecom', 'ecom')
  await openTab(shop, 'ecom-tab-finance')
  await shop.getByText('Only accounts users can change the account mapping').waitFor()
  await expect.poll(() => shop.getByTestId('ecf-past').textContent()).toContain('PAY-1002')
  expect(await shop.getByTestId(/^ecf-(record|back|change)/).count()).toBe(0)
})
