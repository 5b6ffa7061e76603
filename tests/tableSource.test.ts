import { join } from 'node:path'
import { build } from 'esbuild'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestBackend, testBackend } from '../backend/testing'
import { launchChromium } from './chromium'

let backend: TestBackend
let browser: Browser

beforeAll(async () => {
  backend = await testBackend()
  browser = await launchChromium()
})
afterAll(async () => {
  await browser?.close()
  await backend?.close()
})

/** Opens a screen that isn't part of the product, at the backend's own address. */
async function openTestPage(name: string): Promise<Page> {
  const { outputFiles } = await build({
    entryPoints: [join(import.meta.dirname, 'pages', name)],
    bundle: true,
    write: false,
    jsx: 'automatic',
    define: { 'import.meta.env': '{}' },
  })
  const page = await browser.newPage()
  await page.addInitScript(
    `window.__NAVO_BACKEND__ = ${JSON.stringify({ url: backend.url, anonKey: backend.anonKey })}`,
  )
  await page.route(`${backend.url}/`, route => route.fulfill({ contentType: 'text/html', body: '<body></body>' }))
  await page.goto(backend.url)
  await page.addScriptTag({ content: outputFiles[0].text, type: 'module' })
  return page
}

test('when the backend goes away, a load and a write are told as failures and the rows stay', async () => {
  const page = await openTestPage('customers.tsx')
  const state = (text: string) => page.getByTestId('state').getByText(text, { exact: true }).waitFor()
  const toast = async () => {
    await page.locator('[data-toast=error]').waitFor()
    const text = await page.locator('[data-toast=error] p').innerText()
    await page.getByTestId('toast-close').click()
    return text
  }
  await state('connected')
  await page.getByTestId('name').pressSequentially('محل ١٢')
  await page.getByTestId('add').click()
  await page.getByText('محل 12').waitFor()

  await page.context().setOffline(true)
  await page.getByTestId('add').click()
  expect(await toast()).toMatch(/^⚠️ لم يُحفظ السجل في "customers": .+/)
  await state('disconnected')
  await page.getByTestId('refresh').click()
  expect(await toast()).toMatch(/^⚠️ تعذّر تحميل بيانات جدول "customers": .+/)
  await state('disconnected')
  expect(await page.locator('li').allInnerTexts()).toEqual(['محل 12'])

  await page.context().setOffline(false)
  await page.getByTestId('refresh').click()
  await state('connected')
  expect(await page.locator('li').allInnerTexts()).toEqual(['محل 12'])
})
