import { testBackend } from '../../backend/testing'
import { fill, newCompany } from './manyInvoices'
import { type Report, timesOf, usualAndLongest } from './report'

const YEARS = 4
const INVOICES_A_YEAR = 100_000

/** The profit and loss of a company that has written many invoices a year for some years. */
export default async function profitLoss(report: Report): Promise<void> {
  const backend = await testBackend()
  const { client, owner } = await newCompany(backend)
  const days = `date '2026-12-31' - n * 365 / ${INVOICES_A_YEAR}`
  await fill(
    backend,
    `
    insert into invoices (tenant_id, number, date, customer_name, items, subtotal, vat_total, total, payment_method)
    select '${owner}', 'INV-' || n, ${days}, 'شركة العميل رقم ' || n % 500, jsonb_build_array(
        jsonb_build_object('id', n || 'a', 'code', 'A-' || n % 900, 'name', 'صنف أول', 'qty', 2, 'price', 50.25, 'vat', 15),
        jsonb_build_object('id', n || 'b', 'code', 'B-' || n % 700, 'name', 'Second item', 'qty', 1, 'price', 10, 'vat', 15)),
      110.5, 16.58, 127.08, 'cash'
    from generate_series(1, ${YEARS * INVOICES_A_YEAR}) as n;
    insert into cashbox (tenant_id, date, description, amount, method)
    select '${owner}', ${days}, 'فاتورة مبيعات INV-' || n, 127.08, 'cash'
    from generate_series(1, ${YEARS * INVOICES_A_YEAR}) as n;
    insert into invoice_notes (tenant_id, invoice_id, number, type, date, reason, items, total)
    select '${owner}', '-', 'CN-' || n, 'credit', ${days}, 'Returned', '[]', 10
    from generate_series(1, ${YEARS * INVOICES_A_YEAR}, 20) as n;
    insert into purchases (tenant_id, number, date, supplier_name, items, subtotal, vat_total, total, payment_method)
    select '${owner}', 'PUR-' || n, ${days}, 'مورد', '[]', 500, 75, 575, 'bank'
    from generate_series(1, ${YEARS * INVOICES_A_YEAR}, 20) as n;
    insert into expenses (tenant_id, date, description, category, amount, method)
    select '${owner}', ${days}, 'مصروف', 'Category ' || n % 30, 40, 'bank'
    from generate_series(1, ${YEARS * INVOICES_A_YEAR}, 20) as n;`,
  )
  for (const [name, p_from, p_to, target] of [
    ['Profit and loss of a year', '2026-01-01', '2026-12-31', 'under 300 ms'],
    ['  of five years', '2022-01-01', '2026-12-31', 'under 1 s'],
    ['  why a month differs from the one before', '2026-10-01', '2026-11-30', 'under 100 ms'],
  ]) {
    const times = await timesOf(async () => client.rpc('profit_and_loss', { p_from, p_to }).throwOnError())
    report(name, usualAndLongest(times), target)
  }
  await backend.close()
}
