import type { Page } from 'playwright-core'
import { usualAndLongest } from './report'

/** A click on something, or a value given to a field. */
export type Input = [testId: string, value?: string]

/** Milliseconds from an input until the frame that shows what follows from it. */
async function pauseAfter(page: Page, [testId, value]: Input): Promise<number> {
  const pause = await page.getByTestId(testId).evaluate(async (element, value) => {
    const started = performance.now()
    if (value === undefined) element.dispatchEvent(new MouseEvent('click', { bubbles: true }))
    else {
      const { prototype } = element instanceof HTMLSelectElement ? HTMLSelectElement : HTMLInputElement
      // React follows what a user types, not what a script assigns.
      Object.getOwnPropertyDescriptor(prototype, 'value')?.set?.call(element, value)
      element.dispatchEvent(new Event(element instanceof HTMLSelectElement ? 'change' : 'input', { bubbles: true }))
    }
    await new Promise(requestAnimationFrame)
    await new Promise(shown => setTimeout(shown))
    return performance.now() - started
  }, value)
  // A user's next key comes later than the frame.
  await page.waitForTimeout(60)
  return pause
}

/**
 * Milliseconds from a click until the page holds something, and then each of others. By its own clock: the service works
 * in this process, which hears of the page only after the answers that it prepares.
 */
export const shownAfter = (page: Page, testId: string, ...selectors: string[]): Promise<number[]> =>
  page.getByTestId(testId).evaluate(async (button, selectors) => {
    const started = performance.now()
    button.dispatchEvent(new MouseEvent('click', { bubbles: true }))
    const times: number[] = []
    for (const shown of selectors) {
      do await new Promise(requestAnimationFrame)
      while (!document.querySelector(shown))
      times.push(performance.now() - started)
    }
    return times
  }, selectors)

/** How long a user waits after such inputs. `undo` follows each of them and doesn't count. */
export async function pausesAfter(page: Page, inputs: Input[], undo?: Input): Promise<string> {
  const times: number[] = []
  for (let run = 0; run < 5; run++) {
    for (const input of inputs) {
      times.push(await pauseAfter(page, input))
      if (undo) await pauseAfter(page, undo)
    }
  }
  times.sort((a, b) => a - b)
  return usualAndLongest(times)
}

export const typed = (testId: string, texts: string[]): Input[] => texts.map(text => [testId, text])
