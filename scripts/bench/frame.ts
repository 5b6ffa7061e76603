import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'
import { builtPages } from '../../backend/buildPages'
import { openView } from '../../tests/app'
import { login } from './company/companyOfYears'
import { openCompanyApp } from './company/openCompany'
import { milliseconds, type Report, usualAndLongest } from './report'

/** What the frame around all screens has to load, and what it costs to draw it again in a company with many rows. */
export default async function frame(report: Report): Promise<void> {
  const { app } = await openCompanyApp()
  const page = await app.open()
  const scripts = countScripts(page)

  await page.reload()
  await page.getByTestId('signin-email').waitFor()
  await page.waitForLoadState('networkidle')
  report('Script of the sign-in page, gzipped', kilobytes(await scripts()), 'under 150 kB')

  await app.signIn(page, login.email, login.password)
  await page.locator('[data-testid=executive-strip][aria-busy=false]').waitFor()
  await page.waitForLoadState('networkidle')
  report('  with the frame and the hub', kilobytes(await scripts()), 'under 250 kB')
  for (const [name, size] of await modules()) report(`  ${name}, once it is opened`, kilobytes(size))

  for (const [section, view] of [
    ['navgrp_finance', 'journal'],
    ['navgrp_sales', 'invoices'],
    ['navgrp_settings', 'settings'],
  ]) {
    report(`First opening of ${view}`, milliseconds(await firstOpening(page, section, view)), 'within 0.15 s')
  }

  const tell = async (name: string, testId: string, target?: string) => {
    report(name, await workOf(page, testId), target)
  }
  await tell('Redraw the frame with 200,000 invoices', 'sidebar-toggle', 'under 16 ms')
  await tell('  open a section of the sidebar', 'sidebar-section-navgrp_sales', 'under 16 ms')
  await tell('  open the alerts', 'alerts-btn', 'under 16 ms')
  await openView(page, 'navgrp_sales', 'invoices')
  await page
    .getByTestId(/^inv-list-row-/)
    .first()
    .waitFor()
  await tell('  around the list of invoices', 'sidebar-accordion-toggle', 'under 16 ms')
  await tell('  give that list the room of the sidebar', 'sidebar-toggle')
  await app.close()
}

export const kilobytes = (bytes: number) => `${Math.round(bytes / 1000)} kB`

/** Follows what a page loads. Gives the size of all its scripts so far. */
export function countScripts(page: Page): () => Promise<number> {
  const sizes = new Map<string, Promise<number>>()
  page.on('response', response => {
    const { pathname } = new URL(response.url())
    if (pathname.endsWith('.js'))
      sizes.set(
        pathname,
        response.body().then(body => gzipSync(body).length),
      )
  })
  return async () => (await Promise.all(sizes.values())).reduce((sum, size) => sum + size, 0)
}

/** Each module is a file of its own, beside what it shares with others. */
async function modules(): Promise<[string, number][]> {
  const folder = join(await builtPages(), 'assets')
  const files = (await readdir(folder)).flatMap(file => [...file.matchAll(/^(\w+)Mount-.+\.js$/g)])
  return Promise.all(
    files.map(async ([file, name]) => [name, gzipSync(await readFile(join(folder, file))).length] as [string, number]),
  )
}

/** From the click until the screen stands in place of the outline that waits for its code. */
async function firstOpening(page: Page, section: string, view: string): Promise<number> {
  const leaf = page.getByTestId(`sidebar-leaf-${view}`)
  if (!(await leaf.isVisible())) await page.getByTestId(`sidebar-section-${section}`).click()
  return leaf.evaluate(async element => {
    const started = performance.now()
    element.dispatchEvent(new MouseEvent('click', { bubbles: true }))
    do await new Promise(requestAnimationFrame)
    while (document.querySelector('main [data-testid=screen-loading]'))
    return performance.now() - started
  })
}

/** The page's own work from a click until the new layout is known: waiting for the screen's next frame isn't in it. */
async function workOf(page: Page, testId: string): Promise<string> {
  const times: number[] = []
  for (let run = -4; run < 20; run++) {
    const time = await page.getByTestId(testId).evaluate(async element => {
      const started = performance.now()
      element.dispatchEvent(new MouseEvent('click', { bubbles: true }))
      await Promise.resolve()
      document.body.getBoundingClientRect()
      return performance.now() - started
    })
    if (run >= 0) times.push(time)
    await page.waitForTimeout(30)
  }
  times.sort((a, b) => a - b)
  return usualAndLongest(times)
}
