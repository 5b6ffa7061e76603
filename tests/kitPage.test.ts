import axe, { type AxeResults } from 'axe-core'
import ExcelJS from 'exceljs'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { launchChromium } from './chromium'
import { serveKit } from './kitServer'

let kit: Awaited<ReturnType<typeof serveKit>>
let browser: Browser

beforeAll(async () => {
  kit = await serveKit()
  browser = await launchChromium()
})

afterAll(async () => {
  await browser?.close()
  await kit?.close()
})

async function openKit(query: string, width = 1280): Promise<Page> {
  const page = await browser.newPage({ viewport: { width, height: 844 }, reducedMotion: 'reduce' })
  await page.goto(`${kit.url}?${query}`)
  await page.waitForSelector('main section')
  return page
}

/**
 * What an automated check of accessibility finds wrong: the rule and where. It measures contrast in English only,
 * because it takes joined Arabic letters for icons. The colours inside ads are the operator's own.
 */
async function violations(page: Page): Promise<string[]> {
  await page.evaluate(axe.source)
  const { violations } = await page.evaluate<AxeResults>('axe.run({ exclude: ["[data-el-id]"] })')
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ target, failureSummary }) => `${id}: ${target.join(' ')} ${failureSummary?.split('\n')[1]?.trim()}`),
  )
}

test.each([
  ['ar', 1280],
  ['ar', 390],
  ['en', 1280],
  ['en', 390],
])('the kit in %s at %i px can be used by everybody, and fits its width', async (lang, width) => {
  const page = await openKit(`lang=${lang}`, width)
  expect(await violations(page)).toEqual([])
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(width)
  await page.close()
})

test.each(['ar', 'en'])('dialogs in %s keep the keyboard inside and are read by their titles', async lang => {
  const page = await openKit(`lang=${lang}&part=dialogs`, 390)
  const inside = () => page.evaluate(() => document.activeElement?.closest('[role="dialog"]') !== null)
  for (const size of ['small', 'drawer']) {
    await page.getByTestId(`kit-open-${size}`).focus()
    await page.keyboard.press('Enter')
    await page.waitForFunction(() => document.activeElement?.matches('[role="dialog"]'))
    expect(await violations(page)).toEqual([])
    for (const key of [...Array(30).fill('Tab'), ...Array(40).fill('Shift+Tab')]) {
      await page.keyboard.press(key)
      expect(await inside()).toBe(true)
    }
    await page.keyboard.press('Escape')
    expect(await page.evaluate(() => document.activeElement?.getAttribute('data-testid'))).toBe(`kit-open-${size}`)
  }
  await page.close()
})

test.each(['ar', 'en'])('a form in a dialog fits beside a scroll bar that takes room, in %s', async lang => {
  const windows = await launchChromium({ scrollBars: true })
  const page = await windows.newPage({ viewport: { width: 390, height: 844 } })
  await page.goto(`${kit.url}?lang=${lang}&part=dialogs`)
  await page.getByTestId('kit-open-small').click()
  const widths = await page
    .getByRole('dialog')
    .evaluate(dialog =>
      [...dialog.querySelectorAll<HTMLElement>('.overflow-y-auto')].map(part => [
        part.offsetWidth > part.clientWidth,
        part.scrollWidth - part.clientWidth,
      ]),
    )
  expect(widths).toEqual([[true, 0]])
  await windows.close()
})

test('a table keeps its headings in view, and on a phone what its records come to', async () => {
  const desk = await openKit('lang=ar&part=reports')
  const heading = desk.getByTestId('kit-report-sort-total')
  await desk.evaluate(() => document.querySelector('[data-testid="kit-report-row-inv-6"]')?.scrollIntoView())
  expect((await heading.boundingBox())?.y).toBeGreaterThanOrEqual(0)
  await desk.close()

  const phone = await openKit('lang=ar&part=reports', 390)
  const card = phone.getByTestId('kit-report-row-inv-2')
  for (const text of ['ACME Trading (KSA) Ltd.', '8,034.50', 'متأخرة']) {
    const place = await card.getByText(text, { exact: true }).boundingBox()
    expect(place && place.x >= 0 && place.x + place.width <= 390).toBe(true)
  }
  const nothing = await phone.locator('tbody [colspan] > .sticky').last().boundingBox()
  expect(nothing && nothing.x + nothing.width / 2).toBe(195)
  await phone.close()
})

test.each(['ar', 'en'])('whoever points anywhere above a month reads its figure, in %s', async lang => {
  const page = await openKit(`lang=${lang}&part=charts`)
  const told = await page.locator('svg:has(polyline[stroke-dasharray])').evaluate(chart => {
    chart.scrollIntoView()
    const { left, top, width } = chart.getBoundingClientRect()
    return [0.01, 0.55, 0.99].map(
      part =>
        document.elementFromPoint(left + part * width, top + 5)?.parentElement?.querySelector('title')?.textContent,
    )
  })
  expect(told).toEqual(['320.00', '580.00', '910.00'].map(figure => expect.stringContaining(figure)))
  await page.close()
})

test('the name of a cancelled record is struck through like the rest of it, though it is a button', async () => {
  const page = await openKit('lang=ar&part=reports')
  const name = page.locator('tr.text-slate-500 [scope=row] > button')
  expect(await name.evaluate(button => getComputedStyle(button).textDecorationLine)).toBe('line-through')
  await page.close()
})

test('a long list behind a figure grows while it is read', async () => {
  const page = await openKit('lang=en&part=dashboard')
  await page.getByTestId('dash-kpi-0').click()
  const rows = page.getByRole('dialog').locator('tbody tr')
  expect(await rows.count()).toBeLessThan(300)
  await expect
    .poll(async () => {
      await rows.last().scrollIntoViewIfNeeded()
      return rows.count()
    })
    .toBe(600)
  await page.close()
})

test('figures on a phone unfold for the keyboard, and stay as they are when a dialog gives the focus back', async () => {
  const page = await openKit('lang=ar&part=money', 390)
  const figure = (name: string) => page.getByTestId(`dash-kpi-rp-sales-${name}`).first()
  const height = () =>
    page
      .getByTestId('report-summary-sales')
      .first()
      .evaluate(({ firstElementChild }) => firstElementChild?.clientHeight)
  const folded = await height()
  await figure('total').click()
  await page.keyboard.press('Escape')
  expect(await height()).toBe(folded)
  for (const name of ['count', 'vat', 'avg']) {
    await page.keyboard.press('Tab')
    expect(await figure(name).evaluate(button => button === document.activeElement)).toBe(true)
  }
  expect(await height()).toBeGreaterThan(folded ?? 0)
  await page.close()
})

test('a spreadsheet of the highest allowed size is read beside the page', async () => {
  const page = await openKit('lang=en&part=reports')
  const expectRows = async (name: string, content: Buffer, found: string) => {
    const worker = page.waitForEvent('worker')
    await page.getByTestId('kit-sheet').setInputFiles({ name, mimeType: '', buffer: content })
    await worker
    await expect.poll(() => page.getByTestId('kit-sheet-found').textContent(), { timeout: 20_000 }).toBe(found)
  }
  const workbook = new ExcelJS.Workbook()
  workbook.addWorksheet('Statement').addRow(['Date', 'Amount'])
  await expectRows('a.xlsx', Buffer.from(await workbook.xlsx.writeBuffer()), '1 × 2: Date, Amount')

  const csv = `Date,Amount\n${`2026-03-01,${'1'.repeat(197)}\n`.repeat(49_999)}`
  await expectRows('a.csv', Buffer.from(csv), '50000 × 2: Date, Amount')
  await page.close()
})
