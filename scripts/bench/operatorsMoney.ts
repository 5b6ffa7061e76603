/*
 * Writes the operator's payments and expenses, and measures the money they add up to, first
 * through the database and then in the console. The payments must be written before anything is
 * measured. Each view of the console is entered from the unlocks, and its time is taken inside the
 * page.
 */
import type { SupabaseClient } from '@supabase/supabase-js'
import type { PGlite } from '../../backend/database'
import type { App } from '../../tests/app'
import { signConsole } from '../../tests/console'
import { milliseconds, type Report, timesOf, usualAndLongest } from './report'

const PAYMENTS = 500_000

/** Five years of the operator: 8,300 companies pay each month, every tenth once a year. All but the latest are invoiced. */
export async function payOperator(db: PGlite): Promise<void> {
  // Payments are spread evenly over 1,826 days, the last one today. The product is taken before
  // the division and reaches 913,000,000; beyond about 1,176,000 payments it would overflow
  // Postgres's integer. As 8,300 divides by 10, a company keeps its plan: owner20 is yearly in
  // every payment. Payments of the last three days and today get no invoice_net.
  await db.exec(`
    insert into platform_revenue (date, created_at, tenant_email, plan, amount, invoice_net, method, source)
    select day, day, 'owner' || n % 8300 || '@company.test', case when n % 10 = 0 then 'yearly' else 'monthly' end,
      case when n % 10 = 0 then 2300 else 230 end,
      case when day < current_date - 3 then case when n % 10 = 0 then 2000 else 200 end end,
      case when n % 7 = 0 then 'bank_transfer' else 'mada' end,
      case when n % 7 = 0 then 'manual' else 'gateway' end
    from generate_series(1, ${PAYMENTS}) as n
    cross join lateral (select current_date - (1826 - n * 1826 / ${PAYMENTS}) as day) as paid;
    insert into platform_expenses (date, created_at, category, amount, vat_amount)
    select day, day, (array['cloud', 'marketing', 'tools', 'salaries', 'gateway', 'opex'])[1 + n % 6], 1150, 150
    from generate_series(1, 20000) as n cross join lateral (select current_date - n % 1826 as day) as paid;
    analyze;`)
}

/** The operator looks at what he earned. */
export async function measureMoney(report: Report, app: App, client: SupabaseClient, email: string): Promise<void> {
  const year = new Date().getFullYear()
  // Months are passed as year and month, both ends included in the names below: "-05" to "-06" for
  // two months.
  const flows = (p_from: string, p_to: string) => async () => {
    await client.rpc('platform_flows', { p_from, p_to }).throwOnError()
  }
  report(`A year of ${PAYMENTS} payments`, usualAndLongest(await timesOf(flows(`${year - 1}-01`, `${year - 1}-12`))))
  report('  two months of them', usualAndLongest(await timesOf(flows(`${year - 1}-05`, `${year - 1}-06`))))
  const months = async () => {
    await client.rpc('platform_months').throwOnError()
  }
  report('  the months with any', usualAndLongest(await timesOf(months)))

  const page = await app.open()
  await page.goto(`${app.backend.url}/owner.html`)
  await signConsole(page, email)
  // The cockpit has been drawn once before the clock first starts, so the openings below are
  // return visits.
  await page.getByTestId('diag-headline').waitFor()
  const opened = async (view: string, sign: string) => {
    // Leaving for the unlocks first matters: were the sign still on the page, the loop below would
    // end at once with a time near zero.
    await page.getByTestId('nav-unlocks').click()
    await page.getByTestId('unlock-queue').waitFor()
    // From the press to the drawn figures, without what the driver of the browser adds.
    const waited = await page.evaluate(
      async ([button, sign]) => {
        const started = performance.now()
        document.querySelector<HTMLElement>(button)?.click()
        // Looks once per frame, so the result is exact to about 17 ms on a screen of 60 Hz.
        while (!document.querySelector(sign)) await new Promise(requestAnimationFrame)
        return performance.now() - started
      },
      [`[data-testid=nav-${view}]`, `[data-testid=${sign}]`],
    )
    return milliseconds(waited)
  }
  report('The cockpit opens', await opened('cockpit', 'cycle-card-revenue'), 'under 300 ms')
  // The same view is opened again and waited for longer, until its diagnosis is there.
  report('  with its diagnosis', await opened('cockpit', 'diag-headline'), 'under 300 ms')
  report('The ledger opens', await opened('ledger', 'ledger-table'), 'under 300 ms')
  await page.close()
}
