import { startApp } from '../../tests/app'
import { companyWithInvoices, fill, login } from './manyInvoices'
import { milliseconds, type Report } from './report'

const INVOICES = 100_000

/** What administrators wait for at every start, in a company with many documents. */
export default async function home(report: Report): Promise<void> {
  const app = await startApp()
  const { owner } = await companyWithInvoices(app.backend, INVOICES)
  await fill(
    app.backend,
    `
    insert into cashbox (tenant_id, created_at, description, amount, method, date)
    select tenant_id, created_at, case payment_method when 'credit' then 'تحصيل من العميل: ' || customer_name
      else 'فاتورة مبيعات ' || number end, total, 'bank', date
    from invoices where payment_method <> 'credit' or date < current_date - 60;
    insert into expenses (tenant_id, description, amount, date)
    select '${owner}', 'Rent', 12.5, current_date - n / 40 from generate_series(1, 20000) as n;
    insert into inventory (tenant_id, code, name, qty) select '${owner}', n, n, n % 90 from generate_series(1, 50000) as n;`,
  )
  const page = await app.open()
  await app.signIn(page, login.email, login.password)
  const figures = page.locator('[data-testid=executive-strip][aria-busy=false]')
  await figures.waitFor()
  await page.waitForLoadState('networkidle')

  const asked: string[] = []
  page.on('request', request => {
    if (/\/(rest|auth|functions|storage)\/v1\//.test(request.url())) asked.push(request.url())
  })
  const started = performance.now()
  await page.reload()
  await figures.waitFor()
  const ready = performance.now() - started
  await page.waitForLoadState('networkidle')
  report(`Home with ${INVOICES} invoices, from the reload on`, milliseconds(ready), 'under 1 s')
  report('  questions to the service', `${asked.length}`)
  await app.close()
}
