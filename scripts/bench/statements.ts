/*
 * Gives a new company customers, invoices, credit notes and payments, then times the statement of
 * its busiest customer and the balances of all. The payments are made from the invoices on credit,
 * by the customer's name, so customers and invoices must be there first.
 */
import { fill, newCompany, openCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

const CUSTOMERS = 10_000
/**
 * Three of ten, 13,500, go to customer 1. With 450 credit notes, for numbers that end in 50, and
 * payments for a little under half of these invoices, that customer comes to some 20,000
 * documents. At one invoice every two hours they reach back 3,750 days.
 */
const INVOICES = 45_000

/** The accounts of many customers, one of whom has 20,000 documents of ten years. */
export default async function statements(report: Report): Promise<void> {
  const { backend } = await openCompany()
  const { client, owner } = await newCompany(backend)
  await fill(
    backend,
    `
    insert into customers (id, tenant_id, name, code, phone)
    select 'c${owner}' || n, '${owner}', 'شركة العميل رقم ' || n, 'C-' || n, '05' || n from generate_series(1, ${CUSTOMERS}) as n;
    insert into invoices (id, tenant_id, created_at, number, date, customer_name, items, total, payment_method)
    select '${owner}' || n, '${owner}', now() - n * interval '2 hours', 'INV-' || n, current_date - n / 12,
      'شركة العميل رقم ' || case when n % 10 < 3 then 1 else n % ${CUSTOMERS} + 1 end,
      '[]', 100 + n % 900 + 0.25, (array['cash', 'credit'])[1 + n / 7 % 2]
    from generate_series(1, ${INVOICES}) as n;
    insert into invoice_notes (tenant_id, invoice_id, number, type, date, customer_name, payment_method, reason, items, total)
    select tenant_id, id, 'CN-' || id, 'credit', date, customer_name, payment_method, 'Returned', '[]', 10
    from invoices where tenant_id = '${owner}' and number like '%50';
    analyze customers; -- else each payment goes through all of them
    analyze invoices;
    insert into cashbox (tenant_id, description, amount, method, date, party_kind, party_name, party_id)
    select invoice.tenant_id, 'تحصيل من العميل: ' || customer_name, total, 'bank', date + 20, 'customer', customer_name, customer.id
    from invoices as invoice join customers as customer on customer.tenant_id = invoice.tenant_id and name = customer_name
    where invoice.tenant_id = '${owner}' and payment_method = 'credit';`,
  )

  for (const [name, read] of [
    [
      'Statement over 20000 documents',
      () => client.rpc('customer_statement', { p_customer: `c${owner}1` }).throwOnError(),
    ],
    [`Balances of ${CUSTOMERS} customers`, () => client.rpc('customer_balances').throwOnError()],
  ] as const) {
    // The async function turns what read gives into the promise that timesOf wants.
    const times = await timesOf(async () => read())
    report(name, usualAndLongest(times), 'under 500 ms')
  }
  await backend.close()
}
