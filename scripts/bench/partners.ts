/*
 * Measures the partners' workspace in a real page and then the procedures behind it. Two companies
 * are made: one with 200 partners and 50,000 movements, and a holding linked to it. The link
 * starts suspended, so that nothing needs copying until it is resumed near the end. The view of
 * the group and the saving of a single movement are measured after that, when the link is at work.
 */
import { openTab, openView, startApp } from '../../tests/app'
import { login } from './company/companyOfYears'
import { fill, newCompany } from './company/openCompany'
import { milliseconds, type Report, timesOf, usualAndLongest } from './report'

/** The partners of a large company with years of movements, which a holding follows. */
export default async function partners(report: Report): Promise<void> {
  const app = await startApp()
  const { client, email, owner } = await newCompany(app.backend)
  const holding = await newCompany(app.backend)
  // Each partner holds 0.5 percent, which makes 100 for the 200 of them, restated every year from
  // 2016 to 2025. Movements go round the partners, 250 for each, and reach back about 3,571 days
  // (50,000 / 14). As 200 is a multiple of 5, a partner has one kind only: 'k7' gets the numbers
  // with n % 200 = 6, and 6 % 5 is 1, so contributions.
  await fill(
    app.backend,
    `
    insert into public.stk_parties (id, tenant_id, name)
    select 'k' || n, '${owner}', 'شريك رقم ' || n from generate_series(1, 200) as n;
    insert into public.stk_shares (tenant_id, party_id, effective_from, ownership_pct, profit_pct, capital_amount)
    select '${owner}', 'k' || n, make_date(2015 + year, 1, 1), 0.5, 0.5, 10000
    from generate_series(1, 200) as n, generate_series(1, 10) as year;
    insert into public.stk_ledger (id, tenant_id, party_id, entry_date, kind, direction, amount, method, status, note)
    select 'v' || n, '${owner}', 'k' || 1 + n % 200, current_date - n / 14,
      case n % 5 when 0 then 'withdrawal' when 1 then 'contribution' else 'profit_share' end,
      case n % 5 when 0 then 'debit' else 'credit' end, n % 900 + 1, 'other',
      case when n < 40 then 'pending' else 'posted' end, 'حركة ' || n
    from generate_series(1, 50000) as n;
    insert into public.stk_links (
      id, holding_tenant, sub_tenant, holding_name, holding_cr, sub_name, sub_cr, mode, scope, status)
    values ('link', '${holding.owner}', '${owner}', 'قابضة', '1010000001', 'تابعة', '1010000002', 'auto', 'full', 'suspended');
    analyze;`,
  )

  const page = await app.open({ width: 1440 })
  await app.signIn(page, email, login.password)
  await openView(page, 'navgrp_stakeholders', 'stakeholders')
  const overview = page.getByTestId('stk-workspace-tab-overview')
  // The first visit to the reports tab goes through the driver and its time is dropped by `then`.
  // It makes sure that the tab works before the loop relies on it.
  const opened = await timesOf(async () => {
    await openTab(page, 'stk-workspace-tab-reports')
    await page.getByTestId('stk-reports').waitFor()
  }, 1).then(() =>
    overview.evaluate(async (tab: HTMLElement) => {
      // The loop runs inside the page, so that messages between this process and the browser don't
      // count.
      const times: number[] = []
      for (let run = 0; run < 10; run++) {
        document.querySelector<HTMLElement>('[data-testid=stk-workspace-tab-reports]')?.click()
        // The old overview has to be gone before the clock starts, or its rows would end the wait
        // below at once.
        while (document.querySelector('[data-testid=stk-overview]')) await new Promise(requestAnimationFrame)
        const started = performance.now()
        tab.click()
        while (!document.querySelector('[data-testid=stk-summaries] tbody tr')) await new Promise(requestAnimationFrame)
        times.push(performance.now() - started)
      }
      // Numbers need the comparison, as a plain sort orders them as text and puts 100 before 20.
      return times.sort((a, b) => a - b)
    }),
  )
  report('The overview of 200 partners opens', usualAndLongest(opened), 'under 300 ms')
  for (const [name, procedure, question] of [
    ['  the sums of their 50,000 movements', 'stk_accounts', {}],
    ['  the movements', 'stk_movements_page', {}],
    ['  a search in them', 'stk_movements_page', { p_q: 'رقم 177' }],
    ['  what a withdrawal is measured by', 'stk_withdrawal_basis', { p_party: 'k7', p_date: '2026-06-01' }],
  ] as const) {
    const times = await timesOf(async () => client.rpc(procedure, question).throwOnError())
    report(name, usualAndLongest(times), 'under 300 ms')
  }

  const started = performance.now()
  // Timed once, because only the first resumption finds the whole ledger still to copy. It has to
  // precede the two measurements below, which depend on the copied movements and on a working
  // link.
  await client.rpc('stk_link_resume', { p_link: 'link' }).throwOnError()
  report('A link copies 50,000 movements', milliseconds(performance.now() - started), 'under 10 s')
  const group = await timesOf(async () => holding.client.rpc('stk_group', {}).throwOnError())
  report('  the view of the group', usualAndLongest(group), 'under 500 ms')
  // Carries no id, so the same object can be inserted again in every run without a clash of keys.
  const movement = {
    party_id: 'k7',
    entry_date: '2026-06-01',
    kind: 'loan',
    direction: 'credit',
    amount: 5,
    status: 'posted',
  } as const
  const saved = await timesOf(async () => client.from('stk_ledger').insert(movement).throwOnError())
  report('  a movement that it copies is saved', usualAndLongest(saved), 'under 100 ms')
  await app.close()
}
