import { openView, startApp } from '../../tests/app'
import { fill } from './manyInvoices'
import { milliseconds, type Report } from './report'

const EXPENSES = 50_000

/** The expense register and the budgets of a company that spends 10,000 times a year. */
export default async function expenses(report: Report): Promise<void> {
  const app = await startApp()
  const { email, id } = await app.user('spender')
  await fill(
    app.backend,
    `
    insert into expenses (tenant_id, created_at, description, amount, vat_rate, vat_amount, date, category, method, vendor)
    select '${id}', now() - n * interval '50 minutes', 'مصروف رقم ' || n, 10 + n % 900, 15, round((10 + n % 900) * 0.15, 2),
      date_trunc('year', now())::date + 364 - n / 28, 'بند ' || n % 40, 'cash', 'مورد ' || n % 3000
    from generate_series(1, ${EXPENSES}) as n;`,
  )
  const page = await app.openAs(email)
  await openView(page, 'navgrp_finance', 'journal')

  const measure = async (name: string, target: string, testId: string, shown: string) => {
    const started = performance.now()
    await page.getByTestId(testId).click()
    await page.getByTestId(shown).waitFor()
    report(name, milliseconds(performance.now() - started), target)
  }
  const figure = page.getByTestId('exp-totals')
  await measure('Open the register of a year', 'under 1.5 s', 'ledger-tab-expenses', 'exp-totals')
  report('  its rows', (await figure.innerText()).match(/\d+/)?.[0] ?? '')
  const started = performance.now()
  await page.getByTestId('exp-period-all').click()
  await figure.filter({ hasText: `(${EXPENSES})` }).waitFor()
  report(`  all ${EXPENSES} expenses`, milliseconds(performance.now() - started), 'under 2 s')
  await measure('Budgets beside what was spent', 'under 1 s', 'ledger-tab-budgets', 'budgets-unbudgeted')
  await app.close()
}
