/*
 * Fills a directory, makes a manager an admin of its company and imports a CSV file through the
 * browser. Two spans are timed: from handing over the file until the total of its changes appears,
 * and from the confirming click until its button is gone. The manager's login row names an
 * employee whom the SQL creates, so it comes after the fill.
 */
import { startApp } from '../../tests/app'
import { fill, newCompany } from './company/openCompany'
import { milliseconds, type Report } from './report'

/** A spreadsheet of 2,000 colleagues comes into a directory of 5,000. */
export default async function directory(report: Report): Promise<void> {
  const app = await startApp()
  const { owner } = await newCompany(app.backend)
  await fill(
    app.backend,
    `insert into app.employees (id, tenant_id, created_at, name, employee_code, department, phone, photo)
     select '${owner}' || n, '${owner}', now() - n * interval '1 hour', 'Employee ' || n, 'EMP-' || n, 'Sales',
       '0500' || (100000 + n), 'data:image/jpeg;base64,' || repeat('x', 60000)
     from generate_series(1, 5000) as n;
     analyze;`,
  )
  const manager = await app.user('manager')
  await app.backend
    .client(app.backend.serviceKey)
    .from('staff_logins')
    .insert({ user_id: manager.id, company_id: owner, staff_id: `${owner}7`, is_admin: true, permissions: { ver: 2 } })
    .throwOnError()
  // Codes run from EMP-0 to EMP-5997 in steps of three. The 1,666 from EMP-3 to EMP-4998 are in
  // the directory already, with another name and phone; EMP-0 and the 333 from EMP-5001 on are new
  // to it.
  const rows = Array.from({ length: 2000 }, (_, n) => `EMP-${n * 3},Somebody ${n},0559${100000 + n}`)

  const page = await app.openAs(manager.email, { width: 1440 })
  await page.getByTestId('dir-open').click()
  // `nth` counts from zero, so this waits for the 21st entry.
  await page
    .getByTestId(/^dir-emp-/)
    .nth(20)
    .waitFor()
  await page.getByTestId('dir-import').click()
  const buffer = Buffer.from(['Employee ID,Employee Name,Mobile', ...rows].join('\n'))
  let started = performance.now()
  await page.getByTestId('dir-imp-file').setInputFiles([{ name: 'people.csv', mimeType: 'text/csv', buffer }])
  await page.getByTestId('dir-imp-total').waitFor()
  report(
    '2,000 rows for a directory of 5,000: what they change',
    milliseconds(performance.now() - started),
    'under 1 s',
  )

  await page.getByTestId('dir-imp-create').check()
  // The clock starts again after the tick above, so that it covers the saving alone.
  started = performance.now()
  await page.getByTestId('dir-imp-confirm').click()
  await page.getByTestId('dir-imp-confirm').waitFor({ state: 'detached' })
  report('  saved', milliseconds(performance.now() - started), 'under 10 s')
  await app.close()
}
