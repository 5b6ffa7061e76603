import type { Page } from 'playwright-core'
import { launchChromium } from '../../tests/chromium'
import { serveKit } from '../../tests/kitServer'
import { median, milliseconds, type Report } from './report'

const ROWS = 50_000
const RUNS = 9

/** Milliseconds from an input until the frame that shows what follows from it, the slowest last. */
async function pauses(page: Page, inputs: [testId: string, value?: string][]): Promise<number[]> {
  const times: number[] = []
  for (let run = 0; run < RUNS; run++) {
    for (const [testId, value] of inputs) {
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
      times.push(pause)
      // A user's next key comes later than the frame.
      await page.waitForTimeout(60)
    }
  }
  return times.sort((a, b) => a - b)
}

/** A report of many rows, as its user feels it. */
export default async function reportTable(report: Report): Promise<void> {
  const kit = await serveKit()
  const browser = await launchChromium()
  const page = await browser.newPage()
  await page.goto(`${kit.url}?lang=en&part=reports&rows=${ROWS}`)
  const rows = page.getByTestId(/^kit-report-row-/)
  await rows.first().waitFor()
  await page.waitForTimeout(500)

  const tell = async (name: string, target: string, inputs: [testId: string, value?: string][]) => {
    const times = await pauses(page, inputs)
    report(name, `${milliseconds(median(times))}, at most ${milliseconds(times.at(-1)!)}`, target)
  }
  const typed = (testId: string, texts: string[]) => texts.map((text): [string, string] => [testId, text])

  // Each click goes to another column than the one before, so that each sorts.
  await tell(`Sort ${ROWS} rows`, 'under 100 ms', [['kit-report-sort-total'], ['kit-report-sort-customer']])
  await tell('  a key in their search', 'under 50 ms', typed('kit-inv-q', ['a', 'ac', 'acm', 'a', '', '1', '15', '']))

  await page.getByTestId('kit-report-options').click()
  await tell('  group them', 'under 100 ms', typed('kit-report-group', ['city', '']))
  await page.getByTestId('kit-report-cond-add').click()
  await page.getByTestId('kit-report-cond-col-0').selectOption('customer')
  await tell('  a key in a condition', 'under 50 ms', typed('kit-report-cond-val-0', ['a', 'ac', 'acm', '']))
  report('  rows on the screen', `${await rows.count()}`, 'the page size')

  await browser.close()
  await kit.close()
}
