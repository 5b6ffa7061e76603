/*
 * Measures a month of pay from the screen of a large employer, from choosing the month to the
 * stored run. The company is filled by SQL, while the shift is added afterwards through the
 * client, because the approval is meant to stop and ask about it. The page then goes through one
 * continuous path: open the month, type shares, approve, answer the question, wait for the result.
 * Each step starts from the state that the one before it left.
 */
import { openTab, startApp } from '../../tests/app'
import { login } from './company/companyOfYears'
import { fill, newCompany } from './company/openCompany'
import { pausesAfter, typed } from './pauses'
import { milliseconds, type Report } from './report'

/**
 * Also the divisor for the past: 72,000 settled requests over 3,000 employees make 24 for each.
 */
const EMPLOYEES = 3000
/** What the runs of ten years took and paid. */
const SETTLED = 72_000
/**
 * Attendance is filled for 30 days from the first, here up to 30 March. A shorter month would
 * spill into the next one.
 */
const MONTH = '2026-03'

/** A month of pay of a large employer: 90,000 days of attendance, and something to take off or add for every fifth. */
export default async function payroll(report: Report): Promise<void> {
  const app = await startApp()
  const { client, email, owner } = await newCompany(app.backend)
  // The order matters: the last insert copies the settled requests into items of a past run, so it
  // needs them in place. The open requests step by 5, which gives 600 of them. Employee 1 gets a
  // bonus of 101 (1 + 1 % 3 is element 2) and employee 6 an advance of 106.
  await fill(
    app.backend,
    `
    insert into app.employees (id, tenant_id, created_at, name, department, salary, housing_allowance, is_saudi, has_login)
    select '${owner}' || n, '${owner}', now() - n * interval '1 hour',
      (array['سارة العتيبي', 'Omar Al-Harbi', 'خالد الشمري'])[1 + n % 3] || ' ' || n, 'قسم ' || n % 40, 3000 + n, 800,
      n % 2 = 0, false
    from generate_series(1, ${EMPLOYEES}) as n;
    insert into public.attendance (
      tenant_id, employee_id, date, status, check_in, check_out, late_minutes, overtime_minutes)
    select '${owner}', '${owner}' || n, '${MONTH}-01'::date + day, case when (n + day) % 50 = 0 then 'absent' else 'present' end,
      '${MONTH}-01'::date + day || 'T08:00:00', '${MONTH}-01'::date + day || 'T17:00:00',
      case when (n + day) % 7 = 0 then 15 else 0 end, case when (n + day) % 11 = 0 then 60 else 0 end
    from generate_series(1, ${EMPLOYEES}) as n, generate_series(0, 29) as day;
    insert into public.hr_requests (tenant_id, employee_id, type, amount, status)
    select '${owner}', '${owner}' || n, (array['advance', 'bonus', 'penalty'])[1 + n % 3], 100 + n % 9, 'approved'
    from generate_series(1, ${EMPLOYEES}, 5) as n;
    insert into public.hr_requests (id, tenant_id, employee_id, type, amount, status)
    select '${owner} past ' || n, '${owner}', '${owner}' || (1 + n % ${EMPLOYEES}), 'penalty', 50, 'settled'
    from generate_series(1, ${SETTLED}) as n;
    insert into public.payroll_items (tenant_id, run_id, employee_id, kind, source, source_id, amount)
    select tenant_id, 'past', employee_id, type, 'hr_requests', id, amount
    from public.hr_requests where status = 'settled' and tenant_id = '${owner}';
    analyze;`,
  )
  // Entered afterwards, it gives nearly every day other overtime, which the run asks about.
  const shift = {
    id: `day-${owner}`,
    name: 'Day',
    start_time: '08:00',
    end_time: '15:00',
    work_days: [0, 1, 2, 3, 4, 5, 6],
  }
  // The shift ends at 15:00, while the filled days end at 17:00 and carry 0 or 60 minutes of
  // overtime. It must exist before the assignment below names it.
  await client.from('work_shifts').insert(shift).throwOnError()
  const everybody = { scope: 'company', shift_id: shift.id, from_date: `${MONTH}-01` } as const
  await client.from('shift_assignments').insert(everybody).throwOnError()
  const page = await app.open({ lang: 'ar', width: 1440 })
  // Set before the sign-in and before the payroll tab opens, whose share fields are typed into
  // below.
  await page.evaluate(() => localStorage.setItem('navo_payroll_gosi', '1'))
  await app.signIn(page, email, login.password)
  await page.getByTestId('gate-admin-btn').click()
  await page.getByTestId('gate-admin-password').fill(login.password)
  await page.keyboard.press('Enter')
  await page.getByTestId('sidebar-section-navgrp_hr').click()
  await page.getByTestId('sidebar-leaf-hr').click()
  await openTab(page, 'hr-workspace-tab-payroll')
  // The month shown at first must be complete, so that its loading isn't counted with the change
  // of month.
  await page.getByTestId('payroll-approve').waitFor()

  const opened = await page.getByTestId('payroll-month').evaluate(async (input, month) => {
    const started = performance.now()
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input, month)
    input.dispatchEvent(new Event('input', { bubbles: true }))
    // This collection is live: its length follows the page without another query.
    const rows = document.getElementsByTagName('tbody')
    // Waits for the old table to go and only then for the new one. With the second wait alone, the
    // rows of the former month would end the measurement at once.
    while (rows.length > 0) await new Promise(requestAnimationFrame)
    while (rows.length === 0) await new Promise(requestAnimationFrame)
    // A frame callback runs before the frame is painted; the timeout lets that painting pass
    // first.
    await new Promise(drawn => setTimeout(drawn))
    return performance.now() - started
  }, MONTH)
  report(`A month of ${EMPLOYEES} employees opens`, milliseconds(opened), 'under 1 s')
  // Five texts in five rounds give 25 pauses. The last text is empty, so each round after the
  // first starts from an empty field, and so does the approval.
  const shares = typed(`gosi_employee-${owner}2`, ['2', '25', '250', '250.5', ''])
  report('  a changed share', await pausesAfter(page, shares), 'under 50 ms')

  // The approval is measured in two parts. This one ends when the question appears, and the next
  // starts with its answer, so the time between them belongs to neither.
  const asked = performance.now()
  await page.getByTestId('payroll-approve').click()
  await page.getByTestId('payroll-ask-recount').waitFor()
  report('  what it asks of a shift entered afterwards', milliseconds(performance.now() - asked), 'under 3 s')
  const started = performance.now()
  await page.getByTestId('payroll-ask-save').click()
  await page.getByTestId('payroll-approved').waitFor()
  report('  its approval, until the stored run is shown', milliseconds(performance.now() - started), 'under 3 s')
  await app.close()
}
