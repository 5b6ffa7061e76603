import type { Page } from 'playwright-core'

/** Counts what the frames of a page print from now on, and gives what waits for the count. */
export async function countPrints(page: Page): Promise<(count: number) => Promise<unknown>> {
  await page.addInitScript(() => {
    window.print = () => {
      const { dataset } = parent.document.documentElement
      dataset.prints = String(Number(dataset.prints ?? 0) + 1)
    }
  })
  return count => page.locator(`html[data-prints="${count}"]`).waitFor({ state: 'attached' })
}
