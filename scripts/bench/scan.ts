import { randomUUID } from 'node:crypto'
import type { Page } from 'playwright-core'
import { OWNER_NAME } from '../../src/foundation/text/names'
import { openView } from '../../tests/app'
import { login } from './company/companyOfYears'
import { ITEMS } from './company/lastQuarter'
import { openCompanyApp } from './company/openCompany'
import { type Report, usualAndLongest } from './report'

const LINES = 100

/** From the last digit of a scan to the line on the screen, in a shop with many items and a customer with many. */
export default async function scan(report: Report): Promise<void> {
  const { app, client } = await openCompanyApp()
  const { data: shift } = await client
    .rpc('pos_open_shift', { p_id: randomUUID(), p_cashier: OWNER_NAME, p_register_id: 'till' })
    .throwOnError()
  const page = await app.open()
  await app.signIn(page, login.email, login.password)
  await openView(page, 'navgrp_sales', 'sales')
  await page.getByTestId(/branch-sell$/).dispatchEvent('click')
  await page.getByTestId(`pos-item-SKU-${ITEMS}`).or(page.getByTestId('pos-more')).first().waitFor()
  await page.waitForTimeout(5000)

  let next = 0
  while (next < LINES) await scanOne(page, next++, 0)
  const tell = async (name: string) => {
    const times: number[] = []
    for (let run = 0; run < 20; run++) times.push(await scanOne(page, next++))
    times.sort((a, b) => a - b)
    report(name, usualAndLongest(times), 'under 33 ms')
  }
  await tell(`Scan one of ${ITEMS} items, with ${LINES} in the cart`)
  await page.getByTestId('pos-cashier-enter').click()
  await tell('  on the desk')
  await client.rpc('pos_close_shift', { p_shift_id: shift.id, p_counted_cash: 0 }).throwOnError()
  await app.close()
}

/** Milliseconds from the last digit until the new layout is known. The screen's next frame shows it, at most 17 later. */
async function scanOne(page: Page, place: number, pause = 100): Promise<number> {
  // From all over the list, and never one that is there.
  const code = String(6280000000001 + ((place * 7919) % ITEMS))
  const time = await page.evaluate(barcode => {
    let started = 0
    for (const key of [...barcode, 'Enter']) {
      if (key !== 'Enter') started = performance.now()
      const event = { key, code: key === 'Enter' ? key : `Digit${key}`, bubbles: true, cancelable: true }
      document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', event))
    }
    document.body.getBoundingClientRect()
    return performance.now() - started
  }, code)
  const lines = await page.locator('[data-testid^=pos-line-], [data-testid=cashier-line]').count()
  if (lines !== place + 1) throw new Error(`${code} isn't in the cart`)
  await page.waitForTimeout(pause)
  return time
}
