import type { Browser } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestBackend, testBackend } from '../backend/testing'
import { launchChromium } from './chromium'
import { openTestPage } from './testPage'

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

test('when the backend goes away, a load and a write are told as failures and the rows stay', async () => {
  const page = await openTestPage(browser, backend, 'customers.tsx')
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
  expect(await toast()).toMatch(/^لم يُحفظ السجل\. لا يوجد اتصال بالإنترنت/)
  await state('disconnected')
  await page.getByTestId('refresh').click()
  expect(await toast()).toMatch(/^لا يوجد اتصال بالإنترنت/)
  await state('disconnected')
  expect(await page.locator('li').allInnerTexts()).toEqual(['محل 12'])

  await page.context().setOffline(false)
  await page.getByTestId('refresh').click()
  await state('connected')
  expect(await page.locator('li').allInnerTexts()).toEqual(['محل 12'])
})
