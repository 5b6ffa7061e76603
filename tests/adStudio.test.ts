import type { Page, Route } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, openTab, startApp } from './app'
import { signConsole } from './console'

let app: App
let email: string
beforeAll(async () => {
  app = await startApp()
  const operator = await app.user('operator')
  email = operator.email
  await app.backend.db.query("insert into platform_owners (user_id, role) values ($1, 'primary')", [operator.id])
})
afterAll(() => app?.close())

async function openStudio(lang: 'ar' | 'en', view = 'ads') {
  const page = await app.open({ lang, width: 1440 })
  await page.goto(`${app.backend.url}/owner.html`)
  await signConsole(page, email)
  await page.getByTestId(`nav-${view}`).click()
  return page
}

/** Where the elements of an ad are and how large, in thousandths of its width. */
const drawn = (page: Page) =>
  page.locator('.adx-canvas').evaluate(stage => {
    const frame = stage.getBoundingClientRect()
    const share = (pixels: number) => Math.round((pixels / frame.width) * 1000)
    return [...stage.querySelectorAll('[data-el-id]')].map(element => {
      const { x, y, width, height } = element.getBoundingClientRect()
      return [share(x - frame.x), share(y - frame.y), share(width), share(height)]
    })
  })

test('what is dragged stays under the pointer, and visitors see it exactly where it was left', async () => {
  const page = await openStudio('ar')
  await page.getByTestId('ad-new-login').click()
  const headline = page.locator('[data-el-id]').first()
  await headline.scrollIntoViewIfNeeded()
  const middle = async () => {
    const box = (await headline.boundingBox())!
    return { x: box.x + box.width / 2, y: box.y + box.height / 2 }
  }
  const before = await middle()
  await page.mouse.move(before.x, before.y)
  await page.mouse.down()
  await page.mouse.move(before.x + 300, before.y + 90, { steps: 40 })
  await page.mouse.move(before.x - 70, before.y + 45, { steps: 40 })
  await page.mouse.up()
  await page.mouse.move(before.x, before.y)
  const after = await middle()
  expect(after.x).toBeCloseTo(before.x - 70, 0)
  expect(after.y).toBeCloseTo(before.y + 45, 0)
  await page.keyboard.press('Shift+ArrowRight')
  await page.keyboard.press('ArrowDown')
  const designed = await drawn(page)

  await page.getByTestId('ad-link-kind').selectOption('url')
  await page.getByTestId('ad-link-value').fill('http://a.example')
  await page.getByTestId('ad-save').click()
  await page.getByTestId('ad-error').waitFor()
  await page.getByTestId('ad-link-value').fill('https://a.example')
  await page.getByTestId('ed-add-image').setInputFiles({
    name: 'logo.png',
    mimeType: 'image/png',
    buffer: Buffer.from('<script>alert(1)</script>'),
  })
  await page.getByText('نوع الملف غير مقبول').waitFor()
  await page.getByTestId('ad-save').click()
  await page.getByTestId(/^ad-row/).waitFor()

  const visitor = await app.open({ lang: 'ar', width: 1440 })
  await visitor.locator('[data-el-id]').first().waitFor()
  const shown = await drawn(visitor)
  expect(shown).toHaveLength(designed.length)
  // Letters have whole pixels, and the two stages aren't as wide as each other.
  for (const [at, share] of designed.flat().entries()) expect(Math.abs(shown.flat()[at] - share)).toBeLessThan(3)
})

test('a list from which some were deleted moves by one place, and companies see it in that order', async () => {
  const page = await openStudio('en')
  await page.getByTestId('ads-tab-cards').click()
  const forms = page.getByTestId(/^oc-form-/)
  const loseAnswer = async (route: Route) => {
    await route.fetch()
    await route.abort()
  }
  await page.route(/\/offer_cards$/, loseAnswer, { times: 1 })
  for (let count = 1; count <= 5; count++) {
    await page.getByTestId('oc-add').click()
    await expect.poll(() => forms.count()).toBe(count)
    await forms
      .last()
      .getByTestId(/^oc-title-en-/)
      .fill(`Offer ${count}`)
    await forms
      .last()
      .getByTestId(/^oc-save-/)
      .click()
    await expect
      .poll(() => page.getByTestId('ocp-grid').getByRole('heading').last().textContent())
      .toBe(`Offer ${count}`)
  }
  for (const left of [4, 3]) {
    await forms
      .first()
      .getByTestId(/^oc-del-.*(?<!-sure)$/)
      .click()
    await forms
      .first()
      .getByTestId(/^oc-del-.*-sure$/)
      .click()
    await expect.poll(() => forms.count()).toBe(left)
  }
  const titles = (on: Page, grid: string) => () => on.getByTestId(grid).getByRole('heading').allTextContents()
  await forms
    .last()
    .getByTestId(/^oc-up-/)
    .click()
  await expect.poll(titles(page, 'ocp-grid')).toEqual(['Offer 3', 'Offer 5', 'Offer 4'])
  await forms
    .last()
    .getByTestId(/^oc-active-/)
    .uncheck()
  await forms
    .last()
    .getByTestId(/^oc-save-/)
    .click()
  await expect.poll(titles(page, 'ocp-grid')).toEqual(['Offer 3', 'Offer 5'])

  await page.getByTestId('nav-offers').click()
  await page.getByTestId('offer-active').check()
  await page.getByTestId('offer-save').click()
  await page.getByTestId('offer-error').waitFor()
  await page.getByTestId('offer-title-en').fill('<img src=x onerror=alert(1)>')
  await page.getByTestId('offer-save').click()
  await page.getByText('The offer is live').waitFor()

  const company = await app.user('najd')
  const guide = await app.openAs(company.email)
  await guide.getByTestId('sidebar-leaf-guide').click()
  await openTab(guide, 'guide-tab-more')
  await expect.poll(titles(guide, 'oc-grid')).toEqual(['Offer 3', 'Offer 5'])
  expect(await guide.getByTestId('public-offer').textContent()).toBe('<img src=x onerror=alert(1)>')
})

test('a table that isn’t there yet asks for its file, and any other failure for another try', async () => {
  const page = await openStudio('en', 'cockpit')
  let code = ''
  await page.route(/\/rest\/v1\/(ads|offer_cards|platform_bank_statements)\?/, route =>
    route.fulfill({ status: 400, json: { code, message: 'no' } }),
  )
  for (const [answer, ads, cards, statements] of [
    ['PGRST205', 'ad-sql-notice', 'oc-sql-notice', 'bank-sql-missing'],
    ['53100', 'ads-retry', 'oc-retry', 'bank-retry'],
  ]) {
    code = answer
    await page.getByTestId('nav-ads').click()
    await page.getByTestId(ads).waitFor()
    await page.getByTestId('ads-tab-cards').click()
    await page.getByTestId(cards).waitFor()
    await page.getByTestId('nav-accounting').click()
    await openTab(page, 'acc-tab-bank')
    await page.getByTestId(statements).waitFor()
  }
})
