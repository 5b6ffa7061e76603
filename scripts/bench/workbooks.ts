import type { Page } from 'playwright-core'
import { launchChromium } from '../../tests/chromium'
import { serveKit } from '../../tests/kitServer'
import { milliseconds, type Report, usualAndLongest } from './report'

const RUNS = 3

/** From the click until the file is there, and the longest that the page stood still meanwhile. */
const workbookOnce = (page: Page) =>
  page.getByTestId('kit-report-xlsx').evaluate(
    button =>
      new Promise<{ time: number; pause: number; size: number }>(done => {
        const started = performance.now()
        let pause = 0
        const tasks = new PerformanceObserver(list => {
          pause = Math.max(pause, ...list.getEntries().map(({ duration }) => duration))
        })
        tasks.observe({ type: 'longtask' })
        const { createObjectURL } = URL
        URL.createObjectURL = file => {
          URL.createObjectURL = createObjectURL
          const time = performance.now() - started
          // Long tasks are told a moment later.
          setTimeout(() => {
            tasks.disconnect()
            done({ time, pause, size: file instanceof Blob ? file.size : 0 })
          }, 500)
          return createObjectURL(file)
        }
        button.dispatchEvent(new MouseEvent('click', { bubbles: true }))
      }),
  )

/** From the click until the printed page stands in its window and the browser takes over. */
const printOnce = (page: Page) =>
  page.getByTestId('kit-report-print').evaluate(
    button =>
      new Promise<number>(done => {
        const started = performance.now()
        const { open } = window
        window.open = (...wanted) => {
          window.open = open
          const opened = open.apply(window, wanted)
          if (!opened) throw new Error('no window')
          opened.print = () => {
            done(performance.now() - started)
            opened.close()
          }
          return opened
        }
        button.dispatchEvent(new MouseEvent('click', { bubbles: true }))
      }),
  )

/** Years of records as a workbook and on paper, as their user waits for them. */
export default async function workbooks(report: Report): Promise<void> {
  const kit = await serveKit()
  const browser = await launchChromium()
  for (const rows of [100_000, 200_000]) {
    const page = await browser.newPage()
    await page.goto(`${kit.url}?lang=en&part=reports&rows=${rows}`)
    await page
      .getByTestId(/^kit-report-row-/)
      .first()
      .waitFor()
    await page.waitForTimeout(500)

    const runs = []
    for (let run = 0; run < RUNS; run++) runs.push(await workbookOnce(page))
    const times = runs.map(({ time }) => time).sort((a, b) => a - b)
    const pause = Math.max(...runs.map(run => run.pause))
    report(`A workbook of ${rows} rows`, usualAndLongest(times), rows === 100_000 ? 'under 1 s' : undefined)
    // The browser tells of none below 50 ms.
    report('  the page stands still', pause ? milliseconds(pause) : 'under 50 ms', 'under 50 ms')
    report('  its size', `${(runs[0].size / 1e6).toFixed(1)} MB`)

    if (rows === 100_000) {
      const prints: number[] = []
      for (let run = 0; run < RUNS; run++) prints.push(await printOnce(page))
      report(`Print ${rows} rows`, usualAndLongest(prints.sort((a, b) => a - b)), 'under 1 s')
    }
    await page.close()
  }
  await browser.close()
  await kit.close()
}
