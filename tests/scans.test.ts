import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { launchChromium } from './chromium'
import { scan } from './scanner'
import { openTestPage } from './testPage'

const CODE = '6281234567895'

let browser: Browser
let page: Page
beforeAll(async () => {
  browser = await launchChromium()
})
beforeEach(async () => {
  page = await openTestPage(browser, { url: 'http://till.test', anonKey: '' }, 'scanner.tsx')
})
afterAll(() => browser.close())

const state = async () => JSON.parse(await page.locator('output').innerText())
const scans = async () => (await state()).scans

test('a scan is taken, and changes nothing where the focus is', async () => {
  const taken: string[] = []
  for (const place of ['body', '#text', '#button', '[role=dialog]', '#number', '#password', '#long', '#select']) {
    if (place === '[role=dialog]') await page.click('#open')
    if (place !== 'body') await page.focus(place)
    const before = await state()
    await scan(page, CODE)
    // A letter first, because number fields read "E" as no number, and lists choose by it.
    await scan(page, `% 1-${place.length}`)
    taken.push(CODE, `% 1-${place.length}`)
    await expect.poll(scans).toEqual(taken)
    // Whoever typed would have been believed by now.
    await page.waitForTimeout(600)
    expect(await state(), place).toEqual({ ...before, scans: taken })
  }
})

test('the slowest scanner, and a page that is busy drawing', async () => {
  await page.focus('#text')
  await scan(page, CODE, { gap: 45 })
  const busy = page.evaluate(() => {
    const end = performance.now() + 700
    while (performance.now() < end);
  })
  await scan(page, 'ABCDEF')
  await busy
  await expect.poll(scans).toEqual([CODE, 'ABCDEF'])
  expect((await state()).texts.text).toBeUndefined()
})

test('a scanner is understood while the computer writes Arabic', async () => {
  await page.focus('#text')
  await scan(page, 'ABL-12/xa', { arabic: true })
  await expect.poll(scans).toEqual(['ABL-12/xa'])
})

test('a person types into every field as ever', async () => {
  await page.focus('#text')
  await page.keyboard.type('Ab ١', { delay: 70 })
  // Two keys that overlap, and then one that corrects them.
  await page.keyboard.type('xy')
  await page.keyboard.press('Backspace')
  await page.keyboard.press('Enter')
  await expect.poll(async () => (await state()).presses).toEqual(['text=Ab 1x'])

  await page.click('#open')
  await page.focus('#number')
  await page.keyboard.press('End')
  await page.keyboard.type('٫٥', { delay: 70 })
  await page.keyboard.press('Tab')
  await page.keyboard.type('سر١', { delay: 70 })
  await page.focus('#select')
  await page.keyboard.type('%')
  await expect
    .poll(async () => (await state()).texts)
    .toEqual({
      text: 'Ab 1x',
      number: '2.5',
      password: 'سر١',
      select: 'percent',
    })
  expect(await scans()).toEqual([])
})

test('a quantity that was typed goes with the next scan', async () => {
  await page.focus('#text')
  await page.keyboard.type('5*', { delay: 70 })
  await scan(page, CODE)
  await expect.poll(scans).toEqual([`5*${CODE}`])
  expect((await state()).texts.text).toBe('')
})

test('scans wait for a screen that is busy, and go to the dialog that asks for them', async () => {
  await page.click('#busy')
  for (const code of ['AAAA', 'BBBB', 'CCCC']) await scan(page, code)
  expect(await scans()).toEqual([])
  await page.click('#busy')
  await expect.poll(scans).toEqual(['AAAA', 'BBBB', 'CCCC'])
  await page.click('#pick')
  await scan(page, 'SN-1')
  await scan(page, 'DDDD')
  await expect.poll(scans).toEqual(['AAAA', 'BBBB', 'CCCC', 'picked SN-1', 'DDDD'])
})
