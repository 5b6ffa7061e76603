import axe, { type AxeResults } from 'axe-core'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Lang } from '../src/foundation/text/language'
import { startApp } from './app'
import { everyTab, viewsBut } from './everyTab'
import { fullCompany } from './fullCompany'
import { listFaults } from './listFaults'
import { drawn } from './quiet'

const WIDTHS = [1440, 1366, 1024, 390]

/** What a view is about that has no lists. */
const NO_LISTS = ['guide', 'settings']

/** Dashboards and reports begin with their figures and charts, and the labels with what is to be printed. */
const FIGURES_FIRST = [
  ...['dashboard', 'requests dashboard', 'debtaging', 'profitloss', 'reports', 'crm crminsights'],
  ...['marketing mkd', 'marketing mka', 'ecom connect', 'ecom marketing', 'ecom gold'],
  ...['ecom overview', 'ecom finance', 'ecom reports', 'ecom_fin main', 'ecom_fin reports'],
  ...['manufacturing', 'restaurant', 'contracting', 'clinic', 'realestate'].map(sector => `${sector} overview`),
  ...['sales over', 'sales rep', 'scm over', 'scm rep', 'pos rep', 'pos lab', 'branches mon'],
  'stakeholders partners overview',
]

/** How many pages share the views: most of the time each waits for its next frame. */
const PAGES = 2

/** Opens every list of a full company in a language, at four widths, and expects no faults. */
export async function walkLists(lang: Lang): Promise<void> {
  // In one of them as on Windows, where scroll bars take room.
  const app = await startApp({ db: await fullCompany(), scrollBars: lang === 'en' })
  const faults: string[] = []
  let lists = 0
  // Each page takes the next one that is left.
  const views = viewsBut(NO_LISTS).values()
  try {
    await Promise.all(Array.from({ length: PAGES }, measureViews))
  } finally {
    await app.close()
  }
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
        await resize(width)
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
      await resize(WIDTHS[0])
    }

    /** Together, because the page is laid out anew for each. Fingers need larger buttons. */
    async function resize(width: number) {
      await Promise.all([
        device.send('Emulation.setTouchEmulationEnabled', { enabled: width < 640 }),
        page.setViewportSize({ width, height: 1200 }),
      ])
    }
  }
}

/** Texts that are too pale for what they stand on, and boxes that no key scrolls. */
async function unreadable(page: Page): Promise<string[]> {
  const { violations } = await page.evaluate<AxeResults>(
    "axe.run('main', { runOnly: ['color-contrast', 'scrollable-region-focusable'] })",
  )
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 200)}`))
}
