/*
 * Fills a company with employees, portraits, attendance and leave requests, then times its HR
 * dashboard, its employee register and the search in that register. Openings are timed inside the
 * page by `opening`, which leaves out the round trips between the test driver and the browser. The
 * dashboard is timed once, on its first opening; the register is opened eight times, with a return
 * to the dashboard after each.
 */
import { startApp } from '../../tests/app'
import { login } from './company/companyOfYears'
import { fill, newCompany } from './company/openCompany'
import { pausesAfter, typed } from './pauses'
import { milliseconds, type Report, usualAndLongest } from './report'

const EMPLOYEES = 5000
const LEAVES = 20_000

/** The dashboard of a large employer, and his register with a portrait of 40 kB for each. */
export default async function employees(report: Report): Promise<void> {
  const app = await startApp()
  const { email, owner } = await newCompany(app.backend)
  // Hire dates are taken from the codes: `substring` from the fifth character turns EMP-0049 into
  // 49, which puts the hiring 49 days before `created_at`. Every seventh employee has no
  // attendance at all, and every twentieth of the others is absent on all 21 days. A leave from
  // one day to that day + 8 counts both ends, hence 9 days. Each portrait repeats the 32
  // characters of an md5 1,250 times, which makes 40,000, different for each employee.
  await fill(
    app.backend,
    `
    insert into app.employees (
      id, tenant_id, created_at, name, employee_code, job_title, department, phone, salary, iqama_expiry, photo)
    select '${owner}' || n, '${owner}', now() - n * interval '1 hour',
      (array['سارة العتيبي', 'Omar Al-Harbi', 'خالد الشمري'])[1 + n % 3] || ' ' || n, 'EMP-' || lpad(n::text, 4, '0'),
      (array['محاسبة', 'Driver', 'بائع', 'Technician'])[1 + n % 4], 'قسم ' || n % 40, '05' || 10000000 + n,
      3000 + n, current_date + n % 900, 'data:image/jpeg;base64,' || repeat(md5(n::text), 1250)
    from generate_series(1, ${EMPLOYEES}) as n;
    update app.employees set hire_date = created_at - substring(employee_code, 5)::integer * interval '1 day'
    where tenant_id = '${owner}';
    insert into public.attendance (tenant_id, employee_id, date, status)
    select '${owner}', '${owner}' || n, current_date - day, case when n % 20 = 0 then 'absent' else 'present' end
    from generate_series(1, ${EMPLOYEES}) as n, generate_series(0, 20) as day where n % 7 > 0;
    insert into public.requests (
      tenant_id, created_at, number, type_code, title, requester_name, requester_employee_id, status, payload)
    select '${owner}', day, 'REQ-' || n, 'leave', 'Leave', 'Employee', '${owner}' || 1 + n % ${EMPLOYEES},
      case when n < 300 then 'in_progress' else 'approved' end,
      jsonb_build_object('days', 9, 'date_from', day::date, 'date_to', day::date + 8)
    from generate_series(1, ${LEAVES}) as n
    cross join lateral (select now() - n * interval '2 hours' as day) as sent;
    analyze;`,
  )
  const page = await app.open({ lang: 'ar', width: 1440 })
  await app.signIn(page, email, login.password)
  await page.getByTestId('gate-admin-btn').click()
  await page.getByTestId('gate-admin-password').fill(login.password)
  await page.keyboard.press('Enter')

  await page.getByTestId('sidebar-section-navgrp_hr').click()

  /** Milliseconds from a click until something is shown. */
  const opening = (testId: string, shown: string) =>
    page.getByTestId(testId).evaluate(async (button, shown) => {
      const started = performance.now()
      button.dispatchEvent(new MouseEvent('click', { bubbles: true }))
      // Looks once per frame. Something already on the page would end this at once, so the caller
      // must start from a view without it.
      while (!document.querySelector(shown)) await new Promise(requestAnimationFrame)
      // Callbacks of `requestAnimationFrame` run before the frame is painted; a timer set there
      // fires afterwards, so the time includes the drawing.
      await new Promise(drawn => setTimeout(drawn))
      return performance.now() - started
    }, shown)

  const first = await opening('sidebar-leaf-hr', '[data-testid=hr-dashboard]')
  report(`The dashboard of ${EMPLOYEES} employees opens`, milliseconds(first), 'under 700 ms')
  const times: number[] = []
  for (let run = 0; run < 8; run++) {
    times.push(await opening('hr-workspace-tab-list', '[data-testid^=emp-row-]'))
    // Goes back untimed, so that the next run finds no rows on the page when it starts.
    await opening('hr-workspace-tab-dashboard', '[data-testid=hr-dashboard]')
  }
  await page.getByTestId('hr-workspace-tab-list').click()
  // Without a comparison `sort` would order the numbers as text, with 100 before 20.
  times.sort((a, b) => a - b)
  report(`The register of ${EMPLOYEES} employees opens`, usualAndLongest(times), 'under 500 ms')
  // EMP-49 begins the hundred codes from EMP-4900 to EMP-4999, as codes are padded to four digits,
  // and 0510004 begins a thousand phones.
  const texts = ['س', 'سا', 'ساره 49', 'omar', 'EMP-49', '0510004', 'فني', '']
  report('  a key in its search', await pausesAfter(page, typed('emp-search', texts)), 'under 50 ms')
  await app.close()
}
