import axe, { type AxeResults } from 'axe-core'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, startApp } from './app'
import { everyTab, viewsBut } from './everyTab'
import { fullCompany } from './fullCompany'
import { listFaults } from './listFaults'

const WIDTHS = [1440, 1366, 1024, 390]

/** What a view is about that has no lists. */
const NO_LISTS = ['hub', 'guide', 'settings']

/** Dashboards and reports begin with their figures and charts, and the labels with what is to be printed. */
const FIGURES_FIRST = [
  ...['dashboard', 'requests dashboard', 'debtaging', 'profitloss', 'reports', 'crm crminsights'],
  ...['marketing mkd', 'marketing mka', 'ecom connect', 'ecom marketing', 'ecom gold'],
  ...['ecom overview', 'ecom finance', 'ecom reports', 'ecom_fin main', 'ecom_fin reports'],
  ...['manufacturing', 'restaurant', 'contracting', 'clinic', 'realestate'].map(sector => `${sector} overview`),
  ...['sales over', 'sales rep', 'scm over', 'scm rep', 'pos rep', 'pos lab', 'branches mon'],
]

let app: App
beforeAll(async () => {
  app = await startApp({ db: await fullCompany() })
})
afterAll(() => app?.close())

/** How many pages share the views of a language: most of the time each waits for its next frame. */
const PAGES = 2

test.concurrent.each(['ar', 'en'] as const)(
  'every list shows its figures whole and its first record high up (%s)',
  async lang => {
    const faults: string[] = []
    let lists = 0
    // Each page takes the next one that is left.
    const views = viewsBut(NO_LISTS).values()
    await Promise.all(Array.from({ length: PAGES }, measureViews))
    expect(faults).toEqual([])
    expect(lists).toBeGreaterThan(60)

    async function measureViews() {
      const page = await app.open({ lang, width: WIDTHS[0] })
      // Whatever nobody caught is reported to the operators.
      page.on('request', request => {
        if (request.url().endsWith('/log_client_error')) faults.push(request.postData() ?? '')
      })
      const device = await page.context().newCDPSession(page)
      const tabs = await everyTab(app, page)
      await page.evaluate(axe.source)
      await tabs.open(views, measure)

      async function measure(path: string) {
        lists++
        for (const width of WIDTHS) {
          const isPhone = width < 640
          await page.setViewportSize({ width, height: 1200 })
          // Fingers need larger buttons.
          if (isPhone) await device.send('Emulation.setTouchEmulationEnabled', { enabled: true })
          const highest = FIGURES_FIRST.includes(path) ? 1e9 : isPhone ? 400 : 350
          const look = async () => {
            await drawn(page)
            return page.evaluate(listFaults, highest)
          }
          let found = await look()
          // What a loaded machine draws late is no fault.
          for (let looks = 0; found.length > 0 && looks < 3; looks++) {
            await page.waitForTimeout(500)
            await tabs.settled()
            found = await look()
          }
          // Joined Arabic letters pass for icons, whose contrast isn't measured.
          if (lang === 'en' && width === WIDTHS[0]) found.push(...(await unreadable(page)))
          faults.push(...found.map(fault => `${path} at ${width}: ${fault}`))
        }
        await device.send('Emulation.setTouchEmulationEnabled', { enabled: false })
        await page.setViewportSize({ width: WIDTHS[0], height: 1200 })
      }
    }
  },
  600_000,
)

/** Waits until a table that got another width has hidden its columns, and the bars have folded. */
const drawn = (page: Page) =>
  page.evaluate(async () => {
    let still = 0
    const changes = new MutationObserver(() => {
      still = 0
    })
    changes.observe(document.body, { subtree: true, childList: true, attributes: true, characterData: true })
    while (still++ < 3) await new Promise(requestAnimationFrame)
    changes.disconnect()
  })

/** Texts that are too pale for what they stand on, and boxes that no key scrolls. */
async function unreadable(page: Page): Promise<string[]> {
  const { violations } = await page.evaluate<AxeResults>(
    "axe.run('main', { runOnly: ['color-contrast', 'scrollable-region-focusable'] })",
  )
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 200)}`))
}
