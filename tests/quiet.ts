import type { Page } from 'playwright-core'

/** Gives what waits until the page has asked for nothing since a moment, and has drawn what it got. */
export function quiet(page: Page): () => Promise<void> {
  let underway = 0
  let last = 0
  const count = (change: number) => () => {
    underway += change
    last = Date.now()
  }
  page.on('request', count(1))
  page.on('requestfinished', count(-1))
  page.on('requestfailed', count(-1))
  return async () => {
    do await page.waitForTimeout(40)
    while (underway > 0 || Date.now() - last < 80 || (await page.getByTestId('screen-loading').count()) > 0)
    // A loaded machine draws late.
    await page.evaluate(() => new Promise(drawn => requestIdleCallback(drawn, { timeout: 2000 })))
  }
}
