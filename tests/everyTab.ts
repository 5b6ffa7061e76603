import type { Page } from 'playwright-core'
import { SCREENS } from '../src/shell/root/screens'
import { type App, PASSWORD } from './app'
import { FULL_COMPANY } from './fullCompany'
import { quiet } from './quiet'

/** The views of the app, but for home and those that are named; several can lead to one screen. */
export const viewsBut = (left: string[]): string[] => {
  const all = Object.entries(SCREENS)
  return all
    .filter(([view, screen], at) => !left.includes(view) && all.findIndex(other => other[1] === screen) === at)
    .map(([view]) => view)
}

/** Signs the company's owner in, and gives what opens one view after the other, tab after tab. */
export async function everyTab(app: App, page: Page) {
  await page.evaluate(() => localStorage.setItem('navo_nav_accordion', 'false'))
  const settled = quiet(page)
  await app.signIn(page, FULL_COMPANY)
  const gate = page.getByTestId('gate-admin-btn')
  await gate.or(page.getByTestId('sidebar')).waitFor()
  // Where nobody else works at the screen there is none.
  if (await gate.isVisible()) {
    await gate.click()
    await page.getByTestId('gate-admin-password').fill(PASSWORD)
    await page.keyboard.press('Enter')
    await page.getByTestId('sidebar').waitFor()
  }
  await settled()
  // Sections stay open beside each other, so that every view can be reached.
  for (const section of await page.getByTestId(/^sidebar-section-/).all()) {
    if ((await section.getAttribute('aria-expanded')) !== 'true') await section.dispatchEvent('click')
  }

  /** Opens tab after tab, and the tabs inside them. */
  async function walk(path: string, visit: (path: string) => Promise<void>, depth = 0): Promise<void> {
    const tabs = await page.evaluate(at => {
      // A tab can also switch between two lists.
      const bars = document.querySelectorAll(
        'main :has(> [role="tablist"]), main fieldset:has([data-testid*="-mode-"])',
      )
      const buttons = bars[at]?.querySelectorAll<HTMLElement>('[role="tab"], [popover] button, [aria-pressed]') ?? []
      return [...buttons].map(({ dataset }) => dataset.testid ?? '')
    }, depth)
    if (tabs.length === 0) return visit(path)
    for (const tab of tabs) {
      await page.getByTestId(tab).dispatchEvent('click')
      await settled()
      await walk(`${path} ${tab.split('-').at(-1)}`, visit, depth + 1)
    }
  }

  return {
    settled,
    async open(views: Iterable<string>, visit: (path: string) => Promise<void>): Promise<void> {
      for (const view of views) {
        await page.getByTestId(`sidebar-leaf-${view}`).dispatchEvent('click')
        await page.getByTestId('back-bar').waitFor()
        await settled()
        await walk(view, visit)
      }
    },
  }
}
