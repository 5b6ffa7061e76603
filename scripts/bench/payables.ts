import { testBackend } from '../../backend/testing'
import { fill, newCompany } from './manyInvoices'
import { type Report, timesOf, usualAndLongest } from './report'

const BILLS = 50_000
const ORDERS = 20_000

/** What is owed to the suppliers of a company that pays nine bills of ten. Every fifth supplier got another name. */
export default async function payables(report: Report): Promise<void> {
  const backend = await testBackend()
  const { client, owner } = await newCompany(backend)
  await fill(
    backend,
    `
    insert into purchases (id, tenant_id, created_at, number, date, due_date, supplier_name, payment_method,
      items, subtotal, vat_total, total)
    select 'b' || n, '${owner}', now() - n * interval '30 minutes', 'PUR-' || n, current_date - n / 48,
      current_date - n / 48 + 30, 'شركة المورد رقم ' || n % 800, 'credit', '[]', 0, 0, 100 + n % 900 + 0.25
    from generate_series(1, ${BILLS}) as n;
    insert into supplier_payments (tenant_id, supplier_name, purchase_id, amount, method, date)
    select tenant_id, supplier_name, case when number ~ '[02468]$' then id end, total, 'bank', due_date
    from purchases where split_part(number, '-', 2)::integer > ${BILLS / 10};
    insert into suppliers (tenant_id, name) select distinct tenant_id, supplier_name from purchases;
    insert into purchase_orders (tenant_id, created_at, number, date, expected_date, received_date, supplier_name, status,
      subtotal, vat_total, total, items)
    select tenant_id, created_at, 'PO-' || n, date, date + 5, date + n % 9, supplier_name, 'received', 0, 0, total,
      (select jsonb_agg(jsonb_build_object('item_code', 'A-' || (n * line) % 900, 'unit_price', n % 50 + line))
       from generate_series(1, 4) as line)
    from (select *, split_part(number, '-', 2)::integer as n from purchases) as bill where n <= ${ORDERS};
    update suppliers set name = name || ' المحدودة' where name ~ '[37]$' and tenant_id = '${owner}';`,
  )

  for (const [name, read, target] of [
    [`Payables over ${BILLS} bills`, () => client.rpc('payables').throwOnError(), 'under 300 ms'],
    ['  the first that fall due', () => client.rpc('payable_bills', { p_limit: 50 }).throwOnError(), 'under 300 ms'],
    ['  balances of all suppliers', () => client.rpc('supplier_balances').throwOnError(), undefined],
    [
      '  statement',
      () => client.rpc('supplier_statement', { p_supplier: 'شركة المورد رقم 7' }).throwOnError(),
      undefined,
    ],
    ['Purchasing summed up', () => client.rpc('procurement_figures').throwOnError(), 'under 300 ms'],
    [`Suppliers rated by ${ORDERS} orders`, () => client.rpc('supplier_performance').throwOnError(), undefined],
  ] as const) {
    const times = await timesOf(async () => read())
    report(name, usualAndLongest(times), target)
  }
  await backend.close()
}
