/*
 * Builds the operator's books and measures them in the browser and through the database
 * procedures. Payments come first and are measured before they have invoices; the invoices are
 * made from them, and only then are the books opened. Issuing invoices changes the data, so it
 * follows the questions that only read here. The reports and statements of the other modules run
 * last, on the same database.
 */
import type { PGlite } from '../../backend/database'
import { PUBLISHER_DEFAULTS } from '../../src/foundation/reference/publisherDefaults'
import { startApp } from '../../tests/app'
import { signConsole } from '../../tests/console'
import { measureMoney, payOperator } from './operatorsMoney'
import { measureReports } from './operatorsReports'
import { measureStatements } from './operatorsStatements'
import { milliseconds, type Report, timesOf, usualAndLongest } from './report'

/** Nearly every payment has its invoice; one in a hundred was taken back, and some customers still owe theirs. */
async function invoicePayments(db: PGlite): Promise<void> {
  // In this role Postgres fires no ordinary triggers, foreign key checks among them. The last
  // statement of the next block sets it back.
  await db.exec('set session_replication_role = replica')
  // Tax is what remains after the net is rounded, so both always add up to the total: 230 gives
  // 200 and 30. Periods include both ends, hence 29 and 364 days. The three-day limit is the one
  // that payOperator uses for invoice_net, and the two have to agree.
  await db.query(
    `insert into platform_invoices (id, number, kind, status, issue_date, customer_email, customer_name, plan, description,
       period_start, period_end, vat_percent, net, vat, total, seller, payment_method, paid_at, revenue_id)
     select 'i-' || id, 'INV-' || lpad(row_number() over (order by date, id)::text, 7, '0'), 'invoice', 'paid', date,
       tenant_email, 'شركة ' || split_part(tenant_email, '@', 1), plan, 'NAVO ERP — ' || plan, date,
       date + case plan when 'yearly' then 364 else 29 end, 15, round(amount / 1.15, 2), amount - round(amount / 1.15, 2),
       amount, $1, method, date, id
     from platform_revenue where date < current_date - 3`,
    [PUBLISHER_DEFAULTS],
  )
  // Credit notes are made before the unpaid invoices, or INV-900100 would get one too. Those begin
  // at 900,001, above any number given to fewer than 500,000 payments. The counters then stand at
  // 1,000,000, so numbers issued later meet none of these.
  await db.exec(`
    insert into platform_invoices (number, kind, status, issue_date, customer_email, customer_name, description, vat_percent,
      net, vat, total, seller, original_id, note, counted_on)
    select 'CN-' || lpad(row_number() over ()::text, 7, '0'), 'credit_note', 'issued', issue_date, customer_email,
      customer_name, 'Refund', vat_percent, net, vat, total, seller, id, 'Refund', issue_date
    from platform_invoices where number like '%00';
    insert into platform_invoices (number, kind, status, issue_date, customer_email, customer_name, description, vat_percent,
      net, vat, total, seller)
    select 'INV-' || 900000 + n, 'invoice', 'issued', current_date - n % 60, 'late' || n || '@company.test', 'Late ' || n,
      'Setup', 15, 1000, 150, 1150, '{}'
    from generate_series(1, 300) as n;
    insert into app.platform_numbers (kind, last) values ('invoice', 1000000), ('credit_note', 1000000);
    set session_replication_role = origin`)
  // Postgres refuses to vacuum within a transaction, and statements sent together form one, so
  // each goes alone.
  await db.exec('vacuum analyze platform_invoices')
  await db.exec('vacuum analyze platform_revenue')
}

/** The operator's books over 500,000 payments with their invoices. */
export default async function operatorsBooks(report: Report): Promise<void> {
  const app = await startApp()
  const { db, url } = app.backend
  await payOperator(db)
  const { client, id, email } = await app.user('operator')
  await db.query("insert into platform_owners (user_id, role) values ($1, 'primary')", [id])
  await measureMoney(report, app, client, email)
  await invoicePayments(db)

  const page = await app.open()
  await page.goto(`${url}/owner.html`)
  await signConsole(page, email)
  // Starts from another view, so that the press below really opens the books.
  await page.getByTestId('nav-unlocks').click()
  await page.getByTestId('unlock-queue').waitFor()
  const started = performance.now()
  await page.getByTestId('nav-accounting').click()
  await page
    .getByTestId(/^inv-INV/)
    .first()
    .waitFor()
  await page.getByTestId('acc-queue').waitFor()
  // An ellipsis stands where a figure has yet to come, so being visible is not enough.
  await page.getByTestId('acc-hero').filter({ hasNotText: '…' }).waitFor()
  await page.getByTestId('acc-invoices').filter({ hasNotText: '…' }).waitFor()
  report('The books open, with all their figures', milliseconds(performance.now() - started), 'under 1 s')
  await page.close()

  const year = new Date().getFullYear() - 1
  const p_vat_effective = PUBLISHER_DEFAULTS.vat_effective
  const period = { p_from: `${year}-01-01`, p_to: `${year}-12-31`, p_vat_effective }
  const sums = async () => {
    await client.rpc('platform_month_sums', period).throwOnError()
  }
  report('  a year by months', usualAndLongest(await timesOf(sums)), 'under 1 s')
  const customers = async () => {
    await client.rpc('platform_revenue_split', { ...period, p_key: 'customer' }).throwOnError()
  }
  report('  by customers', usualAndLongest(await timesOf(customers)), 'under 1 s')
  const search = async () => {
    await client.rpc('platform_invoices_page', { p_q: 'late7' }).throwOnError()
  }
  report('  an invoice found by its customer', usualAndLongest(await timesOf(search, 5)), 'under 1 s')
  const p_publisher = { ...PUBLISHER_DEFAULTS, cr_number: '7000000001', vat_number: '310000000000003' }
  // Timed once, because each call writes. Some 274 payments fall on a day, so the latest days
  // leave about 820 without an invoice.
  const issue = async () => {
    await client.rpc('platform_invoice_payments', { p_payment: null, p_publisher }).throwOnError()
  }
  report('  200 invoices issued', usualAndLongest(await timesOf(issue, 1)))
  await measureReports(report, db, client)
  await measureStatements(report, db, client)
  await app.close()
}
