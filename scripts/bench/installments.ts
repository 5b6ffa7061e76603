import { testBackend } from '../../backend/testing'
import { fill, newCompany } from './manyInvoices'
import { type Report, timesOf, usualAndLongest } from './report'

const PLANS = 20_000
const COUNT = 6

/** The instalment plans and the orders of a shop that sells many, and the invoice that a plan is made from. */
export default async function installments(report: Report): Promise<void> {
  const backend = await testBackend()
  const { client, owner } = await newCompany(backend)
  await fill(
    backend,
    `
    insert into invoices (id, tenant_id, created_at, number, date, customer_name, items, total, payment_method)
    select 'i' || n, '${owner}', now() - n * interval '30 minutes', 'INV-' || n, current_date - n / 48,
      'العميل رقم ' || n % 5000, '[]', 600, 'credit'
    from generate_series(1, 100000) as n;
    insert into invoice_notes (tenant_id, invoice_id, number, type, date, customer_name, payment_method, reason, items, total)
    select tenant_id, id, 'CN-' || id, 'credit', date, customer_name, payment_method, 'Returned', '[]', 10
    from invoices where number like '%5';
    insert into installment_plans (
      id, tenant_id, created_at, number, customer_name, total, count, frequency, first_due, status)
    select 'p' || n, '${owner}', now() - n * interval '1 hour', 'INS-' || n, 'العميل رقم ' || n % 5000, 600, ${COUNT},
      'monthly', current_date - n / 24, case when n < ${PLANS / 4} then 'active' else 'completed' end
    from generate_series(1, ${PLANS}) as n;
    insert into installments (tenant_id, plan_id, plan_number, customer_name, seq, due_date, amount, paid_amount)
    select '${owner}', plan.id, number, customer_name, seq, first_due + 30 * seq, 100,
      case when status = 'completed' then 100 end
    from installment_plans as plan, generate_series(1, ${COUNT}) as seq;
    insert into sales_orders (id, tenant_id, created_at, number, customer_name, lines, status, total)
    select 'o' || n, '${owner}', now() - n * interval '1 hour', 'SO-' || n, 'العميل رقم ' || n % 5000,
      '[{"id": "a", "description": "Paper", "qty": 5, "unit_price": 10, "tax_rate": 15}]', 'partially_delivered', 57.5
    from generate_series(1, 50000) as n;
    insert into sales_deliveries (tenant_id, number, order_id, lines)
    select tenant_id, id || '-' || n, id, '[{"id": "a", "qty": 1}]' from sales_orders, generate_series(1, 2) as n;`,
  )

  const measure = async (name: string, ask: () => PromiseLike<unknown>) => {
    const times = await timesOf(async () => ask())
    report(name, usualAndLongest(times), 'under 500 ms')
  }
  await measure(`A page of ${PLANS} instalment plans`, () => client.rpc('installment_plans_page', {}).throwOnError())
  await measure('  those of a customer', () => client.rpc('installment_plans_page', { p_q: 'رقم 77' }).throwOnError())
  await measure('  what is to be collected', () => client.rpc('installments_page', {}).throwOnError())
  await measure('  the invoice of a new one', () => client.rpc('find_invoices', { p_q: 'رقم 77' }).throwOnError())
  await measure('A page of 50000 sales orders', () => client.rpc('sales_orders_page', {}).throwOnError())
  await measure('  those of a customer', () => client.rpc('sales_orders_page', { p_q: 'رقم 77' }).throwOnError())
  await backend.close()
}
