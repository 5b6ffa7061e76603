import { afterAll, beforeAll, expect, test, vi } from 'vitest'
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
  await app.waitForFunction(async () => {
    const registration = await navigator.serviceWorker.getRegistration('/till')
    return registration?.active?.state === 'activated'
  })

  await context.setOffline(true)
  const till = await context.newPage()
  // A busy browser that can't start the worker in time asks the network instead.
  await vi.waitFor(() => till.goto(`${backend.url}/till`), { timeout: 10_000, interval: 500 })
  await till.getByRole('heading').waitFor()
  // The worker is the till's alone: the app itself never shows what was kept.
  await expect(app.reload()).rejects.toThrow('ERR_INTERNET_DISCONNECTED')
  await browser.close()
})
