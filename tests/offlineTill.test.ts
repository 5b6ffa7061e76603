import { afterAll, beforeAll, expect, test } from 'vitest'
import { builtPages } from '../backend/buildPages'
import { type TestBackend, testBackend } from '../backend/testing'
import { launchChromium } from './chromium'

let backend: TestBackend
beforeAll(async () => {
  backend = await testBackend({ pagesDir: await builtPages() })
})
afterAll(() => backend?.close())

test('the till opens without a network on a device that once opened the app', async () => {
  const browser = await launchChromium()
  const context = await browser.newContext()
  const app = await context.newPage()
  await app.goto(backend.url)
  const worker = () => app.evaluate(async () => (await navigator.serviceWorker.getRegistration('/till'))?.active?.state)
  await expect.poll(worker, { timeout: 60_000 }).toBe('activated')

  await context.setOffline(true)
  const till = await context.newPage()
  await till.goto(`${backend.url}/till`)
  await till.getByRole('heading').waitFor()
  // The worker is the till's alone: the app itself never shows what was kept.
  await expect(app.reload()).rejects.toThrow('ERR_INTERNET_DISCONNECTED')
  await browser.close()
})
