import { testBackend } from '../../backend/testing'
import { companyWithInvoices, fill } from './manyInvoices'
import { type Report, timesOf, usualAndLongest } from './report'

const INVOICES = 100_000

/** The commissions of a dozen salespeople, whose sales of earlier months were settled and came back in part. */
export default async function commissions(report: Report): Promise<void> {
  const backend = await testBackend()
  const { client, owner } = await companyWithInvoices(backend, INVOICES)
  await fill(
    backend,
    `
    update invoices set salesperson = 'مندوب ' || split_part(number, '-', 2)::integer % 12;
    insert into sales_targets (tenant_id, period, owner_name, commission_pct)
    select distinct '${owner}'::uuid, to_char(date, 'YYYY-MM'), salesperson, 2 from invoices;
    insert into commission_statements (tenant_id, created_at, period, owner_name, commission_pct, amount, status)
    select tenant_id, (period || '-28')::date, period, owner_name, 2, 100, 'paid'
    from sales_targets where period < to_char(current_date, 'YYYY-MM');`,
  )

  const month = { p_period: new Date().toISOString().slice(0, 7) }
  for (const [name, read] of [
    [`Sales targets over ${INVOICES} invoices`, () => client.rpc('sales_targets_report', month).throwOnError()],
    ['  commissions that are due', () => client.rpc('commissions_to_draft', month).throwOnError()],
  ] as const) {
    const times = await timesOf(async () => read())
    report(name, usualAndLongest(times), 'under 300 ms')
  }
  await backend.close()
}
