/*
 * Fills a new company with 10,000 items, then times the approval of counts of all of them: three
 * where one item of ten differs, three where each does. Afterwards a further sheet is opened in
 * the browser, and the pauses after keys in a count and in the search are reported.
 */
import { openView } from '../../tests/app'
import { login } from './company/companyOfYears'
import { fill, newCompany, openCompanyApp } from './company/openCompany'
import { pausesAfter, typed } from './pauses'
import { type Report, usualAndLongest } from './report'

const ITEMS = 10_000

/** A count of every item, as those who count and approve it feel it. */
export default async function stocktake(report: Report): Promise<void> {
  const { app } = await openCompanyApp()
  const { client, email, owner } = await newCompany(app.backend)
  await fill(
    app.backend,
    `
    insert into inventory (id, tenant_id, code, name, barcode, qty, cost_price, stock_by_warehouse)
    select '${owner}' || n, '${owner}', 'A-' || n, (array['قهوة عربية', 'Printer paper', 'شاي أخضر'])[1 + n % 3] || ' ' || n,
      6281000000000 + n, 100, 5.5, '{"Shop": 80, "Depot": 50}'
    from generate_series(1, ${ITEMS}) as n;`,
  )

  // One item of ten differs; then all do.
  for (const share of [10, 1]) {
    const times: number[] = []
    for (let run = 0; run < 3; run++) {
      // Six counts need six ids, from 10-0 to 1-2.
      const id = `${share}-${run}`
      await client.rpc('make_stocktake', { p_stocktake: { id, date: '2026-12-31', created_by: 'Sara' } }).throwOnError()
      // Read anew in each run, so that the counted quantities start from those of the sheet,
      // whatever the approval before has changed.
      const { data: sheet } = await client.rpc('stocktake_sheet', { p_id: id }).throwOnError()
      // n % 10 is 0 for 1,000 of the 10,000 lines, which count one more than the sheet; n % 1 is 0
      // for each line.
      const counts = (sheet.lines as { item_id: string; system_qty: number }[]).map(({ item_id, system_qty }, n) => ({
        item_id,
        known: null,
        counted_qty: system_qty + (n % share ? 0 : 1),
      }))
      await client.rpc('count_stock', { p_id: id, p_counts: counts, p_by: 'Sara' }).throwOnError()
      // Only the approval is timed, not the making and counting before it.
      const started = performance.now()
      await client.rpc('approve_stocktake', { p_id: id, p_by: 'Omar' }).throwOnError()
      times.push(performance.now() - started)
    }
    times.sort((a, b) => a - b)
    report(
      share === 1 ? '  where every item differs' : `Approve a count of ${ITEMS} items`,
      usualAndLongest(times),
      'under 3 s',
    )
  }

  await client
    .rpc('make_stocktake', { p_stocktake: { id: 'sheet', date: '2026-12-31', created_by: 'Sara' } })
    .throwOnError()
  const page = await app.open()
  await app.signIn(page, email, login.password)
  await openView(page, 'navgrp_purchasing', 'scm')
  await page.getByTestId('procurement-workspace-branch-wh').dispatchEvent('click')
  await page.getByTestId('procurement-workspace-tab-stocktake').dispatchEvent('click')
  await page.getByTestId('stocktake-row-sheet').click()
  // Which item comes first isn't known here, so its test id is read from the page.
  const first = await page
    .getByTestId(/^stocktake-count-/)
    .first()
    .getAttribute('data-testid')
  await page.waitForTimeout(1000)
  report(
    `A digit in a sheet of ${ITEMS} items`,
    await pausesAfter(page, typed(first!, ['1', '12', '123', ''])),
    'under 50 ms',
  )
  // 628 begins the barcode of each item, so it fits all 10,000.
  report(
    '  a key that seeks an item',
    await pausesAfter(page, typed('stocktake-find', ['ق', 'قه', 'قهوة', 'قهوة 9', '628', ''])),
    'under 50 ms',
  )
  await app.close()
}
