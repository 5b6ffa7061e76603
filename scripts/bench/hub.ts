/*
 * Fills a new company with large rows, gives it an administrator, and times a reload of the hub
 * until nothing in its main part is busy. The rows are there before the administrator first signs
 * in. That first visit runs to its end before requests are recorded, so the count belongs to the
 * reload alone.
 */
import { startApp } from '../../tests/app'
import { fill, newCompany } from './company/openCompany'
import { milliseconds, type Report } from './report'

/** The first page of the day in a large company, whose people have portraits and whose vacancies have files. */
export default async function hub(report: Report): Promise<void> {
  const app = await startApp()
  const { owner } = await newCompany(app.backend)
  // Ids are the owner's id followed by n, so rows can refer to each other without a lookup:
  // request 7 belongs to employee 8, as 1 + 7 % 5000 is 8. Of the 40,000 requests 299 are pending,
  // 200 approved by the department and the rest approved.
  await fill(
    app.backend,
    `
    insert into public.invoices (id, tenant_id, created_at, number, date, customer_name, total, payment_method, items)
    select '${owner}' || n, '${owner}', now() - n * interval '30 minutes', 'INV-' || n, current_date - n / 48,
      'Customer ' || n % 900, 115, case when n % 9 = 0 then 'credit' else 'cash' end, '[]'
    from generate_series(1, 100000) as n;
    insert into app.employees (id, tenant_id, created_at, name, department, permissions, photo)
    select '${owner}' || n, '${owner}', now() - n * interval '1 hour', 'Employee ' || n, 'Department ' || n % 40,
      jsonb_build_object('ver', 2, 'views', '[]'::jsonb, 'approvals', case when n % 900 = 0 then '["hr"]' else '[]' end::jsonb),
      'data:image/jpeg;base64,' || repeat('x', 6000)
    from generate_series(1, 5000) as n;
    insert into app.hiring_requests (tenant_id, created_at, department, job_title, status, published_at, jd_pdf)
    select '${owner}', now() - n * interval '1 day', 'Sales', 'Seller ' || n, 'approved', now() - n * interval '1 day',
      'data:application/pdf;base64,' || repeat('x', 200000)
    from generate_series(1, 50) as n;
    insert into public.hr_requests (tenant_id, created_at, employee_id, employee_name, department, type, status)
    select '${owner}', now() - n * interval '1 hour', '${owner}' || 1 + n % 5000, 'Employee', 'hr', 'leave',
      case when n < 300 then 'pending_dept' when n < 500 then 'dept_approved' else 'approved' end
    from generate_series(1, 40000) as n;
    insert into public.announcements (tenant_id, created_at, kind, title)
    select '${owner}', now() - n * interval '1 day', 'calendar', 'News ' || n from generate_series(1, 400) as n;
    analyze;`,
  )
  // An administrator with a sign-in of his own: at the company's, a PIN is asked first.
  const manager = await app.user('manager')
  // The staff id is the one that the series above gave to employee 7, so the sign-in belongs to a
  // person who exists in the company.
  await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert({ user_id: manager.id, company_id: owner, staff_id: `${owner}7`, is_admin: true, permissions: { ver: 2 } })
    .throwOnError()
  const page = await app.openAs(manager.email, { width: 1440 })
  const cards = page.getByTestId('card-meetings')
  await cards.waitFor()
  await page.waitForLoadState('networkidle')

  const asked: string[] = []
  page.on('request', request => {
    const { pathname } = new URL(request.url())
    // A browser sends OPTIONS by itself ahead of some cross-origin requests; counting those would
    // count one question twice.
    if (/^\/(rest|auth|functions|storage)\/v1\//.test(pathname) && request.method() !== 'OPTIONS') asked.push(pathname)
  })
  const started = performance.now()
  await page.reload()
  await cards.waitFor()
  // The cards can be visible while other parts still load, so the clock stops only when no element
  // in main is marked busy.
  await page.waitForFunction(() => !document.querySelector('main [aria-busy=true]'))
  const complete = performance.now() - started
  await page.waitForLoadState('networkidle')
  report('The hub of 5,000 employees, complete after a reload', milliseconds(complete), 'under 1 s')
  report('  requests to the service', `${asked.length}`, 'at most 20')
  await app.close()
}
