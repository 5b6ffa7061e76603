/*
 * Starts the kit with 50,000 rows in a browser and reports the pauses of the page while somebody
 * sorts, searches, groups and filters. One page serves the steps in turn, so each starts from the
 * state that the one before left. The typed texts end empty, which takes their filter or grouping
 * away again.
 */
import { launchChromium } from '../../tests/chromium'
import { serveKit } from '../../tests/kitServer'
import { type Input, pausesAfter, typed } from './pauses'
import type { Report } from './report'

const ROWS = 50_000

/** A report of many rows, as its user feels it. */
export default async function reportTable(report: Report): Promise<void> {
  const kit = await serveKit()
  const browser = await launchChromium()
  const page = await browser.newPage()
  await page.goto(`${kit.url}?lang=en&part=reports&rows=${ROWS}`)
  const rows = page.getByTestId(/^kit-report-row-/)
  await rows.first().waitFor()
  // Gives the page half a second to finish its start, so that this doesn't count as a pause of the
  // first sort.
  await page.waitForTimeout(500)

  const tell = async (name: string, target: string, inputs: Input[]) => {
    report(name, await pausesAfter(page, inputs), target)
  }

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
