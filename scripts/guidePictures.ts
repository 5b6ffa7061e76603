import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Locator, Page } from 'playwright-core'
import type { Lang } from '../src/foundation/text/language'
import { type App, startApp } from '../tests/app'

/** Takes the pictures of the user guide from the running app: one for each department. */
const DIR = join(import.meta.dirname, '../public/guide')
const WIDTH = 760
const HEIGHT = 428
const MOST_BYTES = 40_000

interface Picture {
  department: string
  /** The service that shows it best, as the guide's links name it; what the department itself opens, where none is named. */
  service?: string
  /** The department whose link leads there, where it is another one. */
  from?: string
  /** What is done there before the picture. */
  prepare?: (page: Page, lang: Lang) => Promise<void>
  /** What the picture begins with, where the top of the page tells less. */
  top?: string
  /** The trade of the sample company, where it isn't a shop. */
  activity?: string
}

const PICTURES: Picture[] = [
  { department: 'finance', service: 'journal-journal-cashbox' },
  { department: 'sales', service: 'sales-sales-dashboard' },
  { department: 'crm', service: 'crm-crm-c360', prepare: chooseCustomer },
  { department: 'purchasing', service: 'scm-scm-dashboard' },
  { department: 'scm', service: 'inventory-inventory-dash' },
  { department: 'pos', service: 'sales-sales-pos', from: 'sales', prepare: sell, top: 'pos-search' },
  { department: 'hub' },
  { department: 'assets', service: 'fixed_assets-journal-fixed_assets' },
  { department: 'reports', service: 'reports-reports-sales' },
  { department: 'settings', service: 'settings-settings-company', top: 'settings-form' },
  { department: 'hr', service: 'hr-hr-dashboard' },
  { department: 'projects' },
  { department: 'ecom', service: 'ecom-ecom-overview' },
  { department: 'stakeholders' },
  ...['manufacturing', 'restaurant', 'contracting', 'clinic', 'realestate'].map(sector => ({
    department: sector,
    activity: sector,
  })),
]

async function chooseCustomer(page: Page, lang: Lang) {
  await page.getByTestId('c360-select').fill(lang === 'ar' ? 'مرافئ' : 'Marafi')
  await page.getByRole('option').first().click()
}

async function sell(page: Page) {
  const products = page.getByTestId('pos-products')
  const cash = page.getByTestId('open-cash')
  await products.or(cash).waitFor()
  if (await cash.isVisible()) {
    await cash.fill('500')
    await cash.press('Enter')
  }
  for (const at of [0, 1, 2])
    await products
      .getByTestId(/^pos-item-/)
      .nth(at)
      .click()
}

/** A company that has been at work for a while, in the language of the pictures. */
async function sampleCompany(app: App, activity: string, lang: Lang): Promise<string> {
  const { email, client } = await app.user(`guide-${activity}-${lang}`)
  await client.rpc('demo_seed', { p_activity: activity, p_lang: lang }).throwOnError()
  const [company_name, address] = lang === 'ar' ? ['متجر النور', 'الرياض'] : ['Alnoor Store', 'Riyadh']
  await client.from('settings').upsert({ company_name, address, tax_number: '310122393500003' }).throwOnError()
  return email
}

/** A part of the page with some room above it, as a small webp. */
async function takePicture(page: Page, from: Locator): Promise<Buffer> {
  const y = await from.evaluate(element => element.getBoundingClientRect().top + window.scrollY - 12)
  const cdp = await page.context().newCDPSession(page)
  for (let quality = 80; ; quality -= 10) {
    const { data } = await cdp.send('Page.captureScreenshot', {
      format: 'webp',
      quality,
      captureBeyondViewport: true,
      clip: { x: 0, y, width: WIDTH, height: HEIGHT, scale: 1 },
    })
    const picture = Buffer.from(data, 'base64')
    if (picture.length <= MOST_BYTES || quality <= 20) return picture
  }
}

async function takeFrom(page: Page, picture: Picture, lang: Lang): Promise<void> {
  const { department, service, from = department, prepare, top } = picture
  await page.getByTestId('mobile-header').getByRole('button').first().click()
  await page.getByTestId('sidebar-leaf-guide').click()
  await page.getByTestId(`guide-head-${from}`).click()
  await page.getByTestId(service ? `guide-service-${service}` : `guide-open-${from}`).click()
  await prepare?.(page, lang)
  await page.mouse.move(0, 0)
  // Charts grow, and a link to a section scrolls.
  await page.waitForTimeout(1500)
  await page.evaluate(() => window.scrollTo(0, 0))
  const taken = await takePicture(page, top ? page.getByTestId(top) : page.locator('main > *').first())
  await writeFile(join(DIR, `${department}.${lang}.webp`), taken)
  console.log(`${department}.${lang}: ${Math.round(taken.length / 1000)} KB`)
}

const app = await startApp()
try {
  await mkdir(DIR, { recursive: true })
  for (const activity of new Set(PICTURES.map(picture => picture.activity))) {
    for (const lang of ['ar', 'en'] satisfies Lang[]) {
      const email = await sampleCompany(app, activity ?? 'retail', lang)
      const page = await app.openAs(email, { lang, width: WIDTH, scale: 1.5 })
      // The sale on the picture is left unfinished.
      page.on('dialog', dialog => dialog.accept())
      for (const picture of PICTURES.filter(one => one.activity === activity)) await takeFrom(page, picture, lang)
      await page.context().close()
    }
  }
} finally {
  await app.close()
}
