import type { Page } from 'playwright-core'

/** Waits until a page has drawn what it got: frames have gone by in which nothing changed. */
export const drawn = (page: Page): Promise<void> =>
  page.evaluate(async () => {
    let still = 0
    const changes = new MutationObserver(() => {
      still = 0
    })
    changes.observe(document.body, { subtree: true, childList: true, attributes: true, characterData: true })
    while (still++ < 3) await new Promise(requestAnimationFrame)
    changes.disconnect()
  })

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
    // Not its idle time: once its window had another size, a browser says for seconds that it has none.
    await drawn(page)
  }
}
