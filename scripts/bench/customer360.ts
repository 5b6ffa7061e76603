/*
 * Fills a fresh company in which one customer out of ten thousand has a tenth of the invoices,
 * then times database calls about that customer and about one with five invoices. The SQL builds
 * ids from `owner` and the later calls ask for the same ids, so both have to change together. The
 * backend is closed after the last measurement.
 */
import { fill, newCompany, openCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

const CUSTOMERS = 10_000
const INVOICES = 50_000
const OWN = 5000

/** All about one customer of many, who bought most. */
export default async function customer360(report: Report): Promise<void> {
  const { backend } = await openCompany()
  const { client, owner } = await newCompany(backend)
  // `INVOICES / OWN` comes to 10 here, so every tenth invoice goes to customer 0 and the rest are
  // spread by n % 10000: customer 7 gets 7, 10007, 20007, 30007 and 40007. OWN must divide
  // INVOICES evenly for this. The 500 numbers ending in 50, which get a note, are multiples of ten
  // and so belong to customer 0 too.
  await fill(
    backend,
    `
    insert into customers (id, tenant_id, name, code)
    select 'c${owner}' || n, '${owner}', 'شركة العميل رقم ' || n, 'C-' || n from generate_series(0, ${CUSTOMERS}) as n;
    insert into invoices (id, tenant_id, created_at, number, date, customer_name, items, total, payment_method)
    select '${owner}' || n, '${owner}', now() - n * interval '30 minutes', 'INV-' || n, current_date - n / 48,
      'شركة العميل رقم ' || case when n % ${INVOICES / OWN} = 0 then 0 else n % ${CUSTOMERS} end,
      '[]', 100 + n % 900 + 0.25, (array['cash', 'credit'])[1 + n / 7 % 2]
    from generate_series(1, ${INVOICES}) as n;
    insert into invoice_notes (tenant_id, invoice_id, number, type, date, customer_name, payment_method, reason, items, total)
    select tenant_id, id, 'CN-' || id, 'credit', date, customer_name, payment_method, 'Returned', '[]', 10
    from invoices where tenant_id = '${owner}' and number like '%50';
    insert into cashbox (tenant_id, description, amount, method, date)
    select tenant_id, 'تحصيل من العميل: ' || customer_name, total, 'bank', date + 20
    from invoices where tenant_id = '${owner}' and payment_method = 'credit' and (number ~ '[1-9]$' or number like '%00');
    insert into customer_activities (tenant_id, customer_name, type, note, activity_date)
    select '${owner}', 'شركة العميل رقم 0', 'call', 'اتصال رقم ' || n, current_date - n from generate_series(1, 1000) as n;
    insert into sales_quotes (tenant_id, number, kind, customer_name, status, lines, total)
    select '${owner}', 'Q-' || n, 'quote', 'شركة العميل رقم ' || n % 50, 'sent', '[]', n from generate_series(1, 5000) as n;`,
  )

  for (const [name, question] of [
    [`Customer 360 over ${OWN} invoices`, { p_customer: `c${owner}0` }],
    ['  its last page', { p_customer: `c${owner}0`, p_offset: 5900 }],
    ['  of a customer with few', { p_customer: `c${owner}7` }],
  ] as const) {
    // Without `throwOnError` a failed call would resolve with an error and be timed like an
    // answer.
    const times = await timesOf(async () => client.rpc('customer_360', question).throwOnError())
    report(name, usualAndLongest(times), 'under 500 ms')
  }
  const figures = { p_customer: `c${owner}7` }
  const times = await timesOf(async () => client.rpc('customer_lifetime_figures', figures).throwOnError())
  report('  its figures in the register', usualAndLongest(times), 'under 100 ms')
  await backend.close()
}
