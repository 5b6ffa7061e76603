/*
 * Fills a company with employees, two months of attendance and a long list of penalties, then
 * walks through its HR screens in the browser and times each step from the click until a matching
 * row shows. The steps build on each other: the log and the monthly suggestions are opened from
 * within the discipline tab, and the last step sends off the suggestions that the step before it
 * brought up.
 */
import { openTab, startApp } from '../../tests/app'
import { login } from './company/companyOfYears'
import { fill, newCompany } from './company/openCompany'
import { milliseconds, type Report } from './report'

const EMPLOYEES = 5000
const VIOLATIONS = 20_000

/** The penalties of a large employer, and what its attendance shows of a month. */
export default async function discipline(report: Report): Promise<void> {
  const app = await startApp()
  const { email, owner } = await newCompany(app.backend)
  // `day / 3` is an integer division, so absences come in runs of three days: employee 40 is
  // absent on days 0 to 2, employee 39 on days 3 to 5. Lateness falls on every twelfth day of an
  // employee. The 20,000 violations give each employee four, and the 999 newest are pending. Their
  // amount is 5% of a daily wage of 133.33, which is 4000 / 30, rounded to 6.67.
  await fill(
    app.backend,
    `
    insert into app.employees (id, tenant_id, name, salary, has_login)
    select '${owner}' || n, '${owner}', 'سارة العتيبي ' || n, 4000, false from generate_series(1, ${EMPLOYEES}) as n;
    insert into public.attendance (tenant_id, employee_id, date, status, late_minutes)
    select '${owner}', '${owner}' || n, current_date - day, case when (n + day / 3) % 40 = 0 then 'absent' else 'present' end,
      case when (n + day) % 12 = 0 then 15 else 0 end
    from generate_series(1, ${EMPLOYEES}) as n, generate_series(0, 60) as day;
    insert into public.hr_violation_catalog (id, tenant_id, code, category, title_ar, penalties)
    select '${owner}' || code, '${owner}', code, 'attendance', 'التأخر عن مواعيد الحضور', '[{"k": "pct", "v": 5}]'
    from unnest('{A01,A03,A11,A12}'::text[]) as code;
    insert into public.hr_violations (
      tenant_id, created_at, employee_id, employee_name, catalog_id, code, title, category, occurred_on, occurrence_no,
      penalty_kind, penalty_value, daily_wage, suggested_amount, amount, tier, status)
    select '${owner}', now() - n * interval '2 hours', '${owner}' || (1 + n % ${EMPLOYEES}), 'سارة', '${owner}A01', 'A01',
      'التأخر عن مواعيد الحضور', 'attendance', current_date - n / 40, 1, 'pct', 5, 133.33, 6.67, 6.67, 'fine',
      case when n < 1000 then 'pending' else 'settled' end
    from generate_series(1, ${VIOLATIONS}) as n;
    analyze;`,
  )
  const page = await app.open({ lang: 'ar', width: 1440 })
  await app.signIn(page, email, login.password)
  await page.getByTestId('gate-admin-btn').click()
  await page.getByTestId('gate-admin-password').fill(login.password)
  await page.keyboard.press('Enter')
  await page.getByTestId('sidebar-section-navgrp_hr').click()
  await page.getByTestId('sidebar-leaf-hr').click()
  await page.getByTestId('hr-workspace').waitFor()

  // `open` is passed as a function so that the clock starts before the click. The time ends at the
  // first match of `shown`, not when the whole list is there.
  const measure = async (name: string, target: string, open: () => Promise<void>, shown: RegExp) => {
    const started = performance.now()
    await open()
    await page.getByTestId(shown).first().waitFor()
    report(name, milliseconds(performance.now() - started), target)
  }
  const press = (testId: string) => () => page.getByTestId(testId).click()
  const openDiscipline = () => openTab(page, 'hr-workspace-tab-discipline')
  await measure(`Penalties, ${VIOLATIONS} of them, open`, 'under 1 s', openDiscipline, /^disc-row-/)
  // The tab has to be gone before it is opened again, or its old rows would end the second
  // measurement at once.
  await page.getByTestId('hr-workspace-tab-list').dispatchEvent('click')
  await page.getByTestId('hr-discipline').waitFor({ state: 'detached' })
  await measure('  again', 'under 1 s', openDiscipline, /^disc-row-/)
  await measure('  their log', 'under 500 ms', press('disc-tab-log'), /^dl-row-/)
  await measure(`  what a month of ${EMPLOYEES} employees shows`, 'under 1 s', press('dl-suggest'), /^sg-(late|abs)/)
  // Timed apart from `measure`, as the end of this step is a button that vanishes and not a row
  // that appears.
  const started = performance.now()
  await page.getByTestId('sg-create').click()
  await page.getByTestId('sg-create').waitFor({ state: 'detached' })
  report('  all of that sent for approval', milliseconds(performance.now() - started), 'under 10 s')
  await app.close()
}
