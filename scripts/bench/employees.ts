import { startApp } from '../../tests/app'
import { login } from './company/companyOfYears'
import { fill, newCompany } from './company/openCompany'
import { pausesAfter, typed } from './pauses'
import { type Report, usualAndLongest } from './report'

const EMPLOYEES = 5000

/** The register of a large employer, with a portrait of 40 kB for each. */
export default async function employees(report: Report): Promise<void> {
  const app = await startApp()
  const { email, owner } = await newCompany(app.backend)
  await fill(
    app.backend,
    `
    insert into app.employees (
      id, tenant_id, created_at, name, employee_code, job_title, department, phone, salary, iqama_expiry, photo)
    select '${owner}' || n, '${owner}', now() - n * interval '1 hour',
      (array['سارة العتيبي', 'Omar Al-Harbi', 'خالد الشمري'])[1 + n % 3] || ' ' || n, 'EMP-' || lpad(n::text, 4, '0'),
      (array['محاسبة', 'Driver', 'بائع', 'Technician'])[1 + n % 4], 'قسم ' || n % 40, '05' || 10000000 + n,
      3000 + n, current_date + n % 900, 'data:image/jpeg;base64,' || repeat(md5(n::text), 1250)
    from generate_series(1, ${EMPLOYEES}) as n;`,
  )
  const page = await app.open({ lang: 'ar', width: 1440 })
  await app.signIn(page, email, login.password)
  await page.getByTestId('gate-admin-btn').click()
  await page.getByTestId('gate-admin-password').fill(login.password)
  await page.keyboard.press('Enter')

  await page.getByTestId('sidebar-section-navgrp_hr').click()

  const times: number[] = []
  for (let run = 0; run < 8; run++) {
    times.push(
      await page.getByTestId('sidebar-leaf-hr').evaluate(async leaf => {
        const started = performance.now()
        leaf.dispatchEvent(new MouseEvent('click', { bubbles: true }))
        while (!document.querySelector('[data-testid^=emp-row-]')) await new Promise(requestAnimationFrame)
        await new Promise(shown => setTimeout(shown))
        return performance.now() - started
      }),
    )
    await page.getByTestId('back-bar').getByRole('button').click()
    await page.getByTestId('back-bar').waitFor({ state: 'detached' })
  }
  await page.getByTestId('sidebar-leaf-hr').click()
  times.sort((a, b) => a - b)
  report(`The register of ${EMPLOYEES} employees opens`, usualAndLongest(times), 'under 500 ms')
  const texts = ['س', 'سا', 'ساره 49', 'omar', 'EMP-49', '0510004', 'فني', '']
  report('  a key in its search', await pausesAfter(page, typed('emp-search', texts)), 'under 50 ms')
  await app.close()
}
