import axe, { type AxeResults } from 'axe-core'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { SCREENS } from '../src/shell/root/screens'
import { type App, PASSWORD, startApp } from './app'
import { FULL_COMPANY, fullCompany } from './fullCompany'
import { listFaults } from './listFaults'
import { quiet } from './quiet'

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
    const all = Object.entries(SCREENS)
    const views = all
      // Several views can lead to one screen.
      .filter(([view, screen], at) => !NO_LISTS.includes(view) && all.findIndex(other => other[1] === screen) === at)
      // Each page takes the next one that is left.
      .values()
    await Promise.all(Array.from({ length: PAGES }, measureViews))
    expect(faults).toEqual([])
    expect(lists).toBeGreaterThan(60)

    async function measureViews() {
      const page = await app.open({ lang, width: WIDTHS[0] })
      // Whatever nobody caught is reported to the operators.
      page.on('request', request => {
        if (request.url().endsWith('/log_client_error')) faults.push(request.postData() ?? '')
      })
      await page.evaluate(() => localStorage.setItem('navo_nav_accordion', 'false'))
      const device = await page.context().newCDPSession(page)
      const settled = quiet(page)
      await app.signIn(page, FULL_COMPANY)
      await page.getByTestId('gate-admin-btn').click()
      await page.getByTestId('gate-admin-password').fill(PASSWORD)
      await page.keyboard.press('Enter')
      await page.getByTestId('sidebar').waitFor()
      await settled()
      await page.evaluate(axe.source)
      // Sections stay open beside each other, so that every view can be reached.
      for (const section of await page.getByTestId(/^sidebar-section-/).all()) {
        if ((await section.getAttribute('aria-expanded')) !== 'true') await section.dispatchEvent('click')
      }
      for (const [view] of views) {
        await page.getByTestId(`sidebar-leaf-${view}`).dispatchEvent('click')
        await page.getByTestId('back-bar').waitFor()
        await settled()
        await walk(view)
      }

      /** Opens tab after tab, and the tabs inside them. */
      async function walk(path: string, depth = 0): Promise<void> {
        const tabs = await page.evaluate(at => {
          // A tab can also switch between two lists.
          const bars = document.querySelectorAll(
            'main :has(> [role="tablist"]), main fieldset:has([data-testid*="-mode-"])',
          )
          const buttons =
            bars[at]?.querySelectorAll<HTMLElement>('[role="tab"], [popover] button, [aria-pressed]') ?? []
          return [...buttons].map(({ dataset }) => dataset.testid ?? '')
        }, depth)
        if (tabs.length === 0) return measure(path)
        for (const tab of tabs) {
          await page.getByTestId(tab).dispatchEvent('click')
          await settled()
          await walk(`${path} ${tab.split('-').at(-1)}`, depth + 1)
        }
      }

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
            await settled()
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
  300_000,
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
