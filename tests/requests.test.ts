import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openTab, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

/** Opens one of the tabs of requests in a page that has just been loaded. */
async function openRequests(page: Page, tab: string) {
  await page.getByTestId('sidebar-leaf-requests').click()
  await openTab(page, `req-tab-${tab}`)
}

/** A company whose people sign in by themselves. */
async function office() {
  const owner = await app.user('office')
  const service = app.backend.client(app.backend.serviceKey)
  async function employee(name: string, permissions: { approvals?: string[] }, is_admin = false) {
    const row = { name, department: 'Office', employee_code: name, active: true }
    const { data } = await owner.client.from('employees').insert(row).select('id').single().throwOnError()
    const login = await app.user(name.toLowerCase())
    await service
      .from('staff_logins')
      .insert({
        user_id: login.id,
        company_id: owner.id,
        staff_id: data?.id,
        is_admin,
        permissions: { ver: 2, ...permissions },
      })
      .throwOnError()
    const page = await app.openAs(login.email)
    return { ...login, page }
  }
  return { owner, service, employee }
}

test('an advance finds its way: asked about, decided in order, paid once, and checked by its code', async () => {
  const { owner, service, employee } = await office()
  const manager = await employee('Mona', {}, true)
  // A new company has its kinds of request once an administrator came.
  await expect.poll(async () => (await owner.client.from('request_types').select('code')).data?.length).toBe(8)
  const [sara, huda, fahad] = [
    await employee('Sara', {}),
    await employee('Huda', { approvals: ['hr'] }),
    await employee('Fahad', { approvals: ['finance'] }),
  ]

  // Filed from the bar of the frame, and on the desk of human resources from then on.
  await sara.page.getByTestId('submit-request-btn').click()
  await sara.page.getByTestId('req-type').selectOption('advance')
  await sara.page.getByTestId('req-title').fill('New rent contract')
  await sara.page.getByTestId('req-new-submit').click()
  await sara.page.getByTestId('req-amount-err').waitFor()
  await sara.page.getByTestId('req-amount').fill('3,500')
  await sara.page.getByTestId('req-new-submit').click()
  await sara.page.getByTestId('req-new-form').waitFor({ state: 'detached' })
  await openTab(sara.page, 'req-tab-mine')
  await expect.poll(() => sara.page.getByTestId('req-row').innerText()).toMatch(/New rent contract.*Human Resources/s)

  // Arabic tells it in the same order, from the right.
  const arabic = await app.openAs(huda.email, { lang: 'ar' })
  await arabic.getByTestId('alerts-btn').click()
  const waiting = arabic.getByTestId('alerts-bell').getByRole('button', { name: /New rent contract/ })
  await waiting.waitFor()
  const edges = await waiting.locator('bdi').evaluateAll(parts => parts.map(part => part.getBoundingClientRect().right))
  expect(edges).toEqual(edges.toSorted((a, b) => b - a))

  /** Opens the one request that waits for somebody. */
  async function openWaiting({ page }: typeof sara) {
    await page.reload()
    await openRequests(page, 'approvals')
    await page.getByTestId('req-row').click()
    await page.getByTestId('req-detail').waitFor()
  }
  /** Approves it, whatever others try meanwhile. */
  async function approve({ page }: typeof sara) {
    await page.getByTestId('req-approved').click()
    await page.getByTestId('req-detail').waitFor({ state: 'detached' })
  }

  await openRequests(fahad.page, 'approvals')
  await fahad.page.getByText('Nothing is waiting for your approval').waitFor()
  await openWaiting(huda)
  await huda.page.getByTestId('req-ask-text').fill('Since when do you work here?')
  await huda.page.getByTestId('req-ask-send').click()
  await huda.page.getByTestId('req-note').waitFor()

  await sara.page.reload()
  await openRequests(sara.page, 'all')
  await sara.page.getByTestId('req-info-open').click()
  await sara.page.getByTestId('req-reply-text').fill('For three years')
  await sara.page.getByTestId('req-reply-send').click()
  await expect.poll(() => sara.page.getByTestId('req-note').allInnerTexts()).toHaveLength(2)
  expect(await sara.page.getByTestId('req-actions').count()).toBe(0)

  await approve(huda)
  await openWaiting(fahad)
  await approve(fahad)
  await openWaiting(manager)
  await manager.page.getByTestId('req-approved').click()
  // Nothing is in the cash box, and whoever has the last word hears of it first.
  await manager.page.getByTestId('payout-short').waitFor()
  await manager.page.getByTestId('payout-method').selectOption('bank')
  await manager.page.getByTestId('payout-save').click()
  await manager.page.getByTestId('req-detail').waitFor({ state: 'detached' })
  const { data: paid } = await owner.client.from('cashbox').select('amount, method').throwOnError()
  expect(paid).toEqual([{ amount: -3500, method: 'bank' }])

  // It waits once for those who carry it out.
  await openTab(manager.page, 'req-tab-fulfil')
  await manager.page.getByTestId('fulfil-done').click()
  await manager.page.getByTestId('fulfil-empty').waitFor()

  // The code beside the second decision, as it stands on paper.
  await sara.page.reload()
  await openRequests(sara.page, 'mine')
  await sara.page.getByTestId('req-row').click()
  const second = await sara.page.getByTestId('req-approval').nth(1).innerText()
  const code = /[A-Z0-9]{12}/.exec(second)?.[0] ?? ''
  await fahad.page.goto(`${app.backend.url}/?verify=${code}`)
  await expect.poll(() => fahad.page.getByTestId('req-verify-code').inputValue()).toBe(code)
  async function verify() {
    await fahad.page.getByTestId('req-verify-code').fill(`ZUROZEDO:${code.toLowerCase()}`)
    await fahad.page.getByTestId('req-verify-btn').click()
    return fahad.page.getByTestId('req-verify-result')
  }
  await expect.poll(async () => (await verify()).innerText()).toMatch(/Valid, documented approval.*Fahad/s)
  await service.from('requests').update({ amount: 9500 }).eq('tenant_id', owner.id).throwOnError()
  await expect.poll(async () => (await verify()).innerText()).toMatch(/Warning.*✗ Request content unchanged/s)
})
