/*
 * Writes 50,000 bank movements into a new company and builds a CSV statement whose lines refer to
 * some of them. First it times reading, fetching and matching by calling the functions directly,
 * then the page does the whole with the same file. Movements and lines come from the same
 * formulas, once in SQL and once in TypeScript, so a change to one needs the same in the other.
 */
import {
  type BankMovement,
  type BankStatementLine,
  matchStatement,
  movementsFor,
} from '../../src/accounting/bankReconciliation/matchStatement'
import { readBankStatement } from '../../src/accounting/bankReconciliation/readBankStatement'
import { openView } from '../../tests/app'
import { login } from './company/companyOfYears'
import { fill, newCompany, openCompanyApp } from './company/openCompany'
import { median, milliseconds, type Report, timesOf } from './report'

/**
 * Each line takes the movement at * 10 + at % 4 + 1, the last one 49,994, so MOVEMENTS must stay
 * about ten times this.
 */
const LINES = 5_000
const MOVEMENTS = 50_000

/** A statement with a year of the bank's movements: sales by card, and the same fee again and again. */
export default async function statementMatching(report: Report): Promise<void> {
  const { app } = await openCompanyApp()
  const { client, email, owner } = await newCompany(app.backend)
  await fill(
    app.backend,
    `
    insert into cashbox (id, tenant_id, created_at, date, description, amount, method, ref)
    select '${owner}' || n, '${owner}', now() - n * interval '10 minutes', app.riyadh_day() - n / 137,
      'فاتورة مبيعات INV-' || n, case when n % 5 = 0 then -5.75 else n % 9000 + 0.25 end, 'bank', 'TRF-' || n
    from generate_series(1, ${MOVEMENTS}) as n;`,
  )
  // The same day as app.riyadh_day() - n / 137 in the SQL: three hours ahead of UTC, and 137
  // movements a day, so n = 274 is two days ago.
  const day = (n: number) => new Date(Date.now() + 3 * 36e5 - Math.floor(n / 137) * 864e5).toISOString().slice(0, 10)
  // at = 12 gives n = 121 and the amount 121.25, like its movement. Where 11 divides at, the
  // amount is one that no movement has: at = 11 gives 11.13.
  const rows = Array.from({ length: LINES }, (_, at) => {
    const n = at * 10 + (at % 4) + 1
    // Some days off, or missing.
    const date = day(Math.max(0, n - (at % 7 ? 0 : 300)))
      .split('-')
      .reverse()
      .join('/')
    return `${date};حوالة ${n};TRF-${n};${at % 11 ? (n % 5 ? (n % 9000) + 0.25 : -5.75) : at + 0.13}`
  })
  const file = new File([['التاريخ;البيان;المرجع;المبلغ', ...rows].join('\n')], 'statement.csv')

  const lines: BankStatementLine[] = await readBankStatement(file)
  const reading = await timesOf(() => readBankStatement(file))
  report(`Reading a statement of ${LINES} lines`, milliseconds(median(reading)))

  const read = () => client.rpc('bank_movements', movementsFor(lines)).throwOnError()
  const { data } = await read()
  const movements: BankMovement[] = data
  report(`Its movements among ${MOVEMENTS} of a year`, milliseconds(median(await timesOf(async () => read(), 5))))
  const matching = await timesOf(async () => matchStatement(lines, movements))
  const { green, yellow, red } = matchStatement(lines, movements)
  report(`Matching ${LINES} lines with ${movements.length}`, milliseconds(median(matching)), 'under 1 s')
  report('  matched, to review, missing', [green, yellow, red].map(list => list.length).join(', '))

  const page = await app.open({ lang: 'ar' })
  await app.signIn(page, email, login.password)
  await openView(page, 'navgrp_finance', 'journal')
  await page.getByTestId('ledger-tab-sync').dispatchEvent('click')
  await page.getByTestId('recon-file').waitFor({ state: 'attached' })
  // Must watch before the file is set, since it hears only of later tasks. The browser reports
  // tasks from 50 ms on; with none the longest pause is 0.
  await page.evaluate(() => {
    const pauses: number[] = []
    Object.assign(window, { pauses })
    new PerformanceObserver(list => {
      for (const { duration } of list.getEntries()) pauses.push(duration)
    }).observe({ type: 'longtask' })
  })
  const started = performance.now()
  const buffer = Buffer.from(await file.arrayBuffer())
  await page.getByTestId('recon-file').setInputFiles({ name: file.name, mimeType: 'text/csv', buffer })
  await page.getByTestId('recon-red').waitFor()
  report('From the file to its lists on the screen', milliseconds(performance.now() - started), 'under 1 s')
  // Leaves the observer time to deliver the last entries.
  await page.waitForTimeout(500)
  const pauses = await page.evaluate(() => Reflect.get(window, 'pauses') as number[])
  report('  longest pause of the page', milliseconds(Math.max(0, ...pauses)), 'under 200 ms')
  const approving = performance.now()
  await page.getByTestId('recon-approve-all').click()
  // The end of the approving is taken from the button's leaving the page.
  await page.getByTestId('recon-approve-all').waitFor({ state: 'detached' })
  report(`Approving ${green.length} at once`, milliseconds(performance.now() - approving))
  await app.close()
}
