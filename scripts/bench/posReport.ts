import { testBackend } from '../../backend/testing'
import { addDays, todayISO } from '../../src/foundation/text/dates'
import { fill, newCompany } from './manyInvoices'
import { median, milliseconds, type Report, timesOf } from './report'

const SALES = 100_000 // of ten lines each, 288 a day

/** What tills sold, in a shop that sells a million lines a year. */
export default async function posReport(report: Report): Promise<void> {
  const backend = await testBackend()
  const { client, owner } = await newCompany(backend)
  await fill(
    backend,
    `
    insert into inventory (tenant_id, code, name, qty, sale_price)
    select '${owner}', 'SKU-' || n, 'صنف رقم ' || n, 1000, 10 from generate_series(0, 9999) as n;
    insert into pos_sales (tenant_id, shift_id, register_id, business_date, gross_amount, invoice_id, invoice_number,
      items_count, subtotal, vat_total, total, cash_amount, cashier_name, idem_key)
    select '${owner}', 'shift', 'till ' || n % 4, current_date - n / 288, 100, 'sale ' || n, 'INV-' || n, 10, 100, 15, 115, 115,
      'Sami', 'key of ' || n
    from generate_series(1, ${SALES}) as n;
    insert into app.sold_items (tenant_id, invoice_id, date, code, name, qty, value)
    select '${owner}', 'sale ' || n, current_date - n / 288, 'SKU-' || (n * 7 + line * line * 31) % 10000, 'صنف', 1, 10
    from generate_series(1, ${SALES}) as n, generate_series(1, 10) as line;`,
  )
  const timeOf = async (days: number) => {
    const period = { p_from: addDays(-days), p_to: todayISO() }
    return milliseconds(median(await timesOf(async () => client.rpc('pos_report', period).throwOnError(), 5)))
  }
  report('Sales of tills in a month', await timeOf(29), 'under 500 ms')
  report('  in a year, with a million lines', await timeOf(364), 'under 2 s')
  await backend.close()
}
