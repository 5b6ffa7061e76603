import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { tabsOf } from '../src/foundation/access/tabs'
import { type App, openTab, startApp } from './app'

let app: App
beforeAll(async () => {
  app = await startApp()
})
afterAll(() => app?.close())

async function openGuide(page: Page) {
  const leaf = page.getByTestId('sidebar-leaf-guide')
  if (!(await leaf.isVisible())) await page.getByTestId('mobile-header').getByRole('button').first().click()
  await leaf.click()
  await page.getByTestId('guide-search').waitFor()
}

test('services that are sections of a long page are in view once they are opened', async () => {
  const { email, client } = await app.user('beginner')
  await client.rpc('demo_seed', { p_activity: 'retail' }).throwOnError()
  const page = await app.openAs(email)
  const sections = [
    ...tabsOf('settings').map(({ key }) => ['settings', 'settings', key]),
    ...tabsOf('inventory').map(({ key }) => ['scm', 'inventory', key]),
  ]
  for (const [department, view, section] of sections) {
    await openGuide(page)
    await page.getByTestId(`guide-head-${department}`).click()
    await page.getByTestId(`guide-service-${view}-${view}-${section}`).click()
    const seen = () =>
      page
        .locator(`[data-sec="${section}"]`)
        .evaluate(element => {
          const { top, bottom } = element.getBoundingClientRect()
          return top < window.innerHeight * 0.8 && bottom > 100
        })
        .catch(() => false)
    await expect.poll(seen, { message: `${section} of ${view}` }).toBe(true)
  }
})

test('what a user misses reaches the operators, and stands among their requests', async () => {
  const { email, client } = await app.user('wishful')
  await client.from('settings').insert({ company_name: 'متجر النور' }).throwOnError()
  const page = await app.openAs(email, { lang: 'ar', width: 390 })
  await openGuide(page)
  await page.getByTestId('guide-search').fill('فاتورة')
  await page.getByTestId('guide-add-sales').click()
  await page.getByTestId('service-request-goal').fill('طباعة الفاتورة على ورق المحل')
  await page.getByTestId('service-request-save').click()
  await page.getByTestId('service-request-form').waitFor({ state: 'detached' })
  await openTab(page, 'guide-tab-mine')
  expect(await page.getByTestId('service-requests').textContent()).toContain('إضافة في إدارة المبيعات')
  const { data } = await client.from('service_requests').select('company_name, kind, status')
  expect(data).toEqual([{ company_name: 'متجر النور', kind: 'new_service', status: 'new' }])
})
