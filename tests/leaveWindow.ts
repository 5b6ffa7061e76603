import type { Page } from 'playwright-core'

/** Has somebody look at another window for a minute, and come back: the page reads what others changed. */
export async function leaveForAMinute(page: Page): Promise<void> {
  const read = page.waitForResponse(/table_changes/)
  await page.evaluate(() => {
    const now = performance.now.bind(performance)
    performance.now = () => now() + 60_000
    dispatchEvent(new Event('focus'))
  })
  await (await read).finished()
}
