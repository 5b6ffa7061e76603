import { randomUUID } from 'node:crypto'
import { testBackend } from '../../backend/testing'
import { companyWithInvoices } from './manyInvoices'
import { type Report, timesOf, usualAndLongest } from './report'

const INVOICES = 100_000
const ITEMS = 5000

/** Saving a sales invoice with its money and its goods, in a company with many invoices and items. */
export default async function posting(report: Report): Promise<void> {
  const backend = await testBackend()
  const { client, owner } = await companyWithInvoices(backend, INVOICES)
  await backend.db.exec(`
    insert into inventory (tenant_id, code, name, qty) select '${owner}', 'SKU-' || n, 'Item', 1000
    from generate_series(1, ${ITEMS}) as n;
    analyze inventory`)

  for (const lines of [3, 30, 300]) {
    const times = await timesOf(async () => {
      const items = Array.from({ length: lines }, (_, at) => ({
        ...{ id: randomUUID(), item_code: `SKU-${1 + at * 16}`, description: 'Item', qty: '2', unit_price: 10.35 },
        ...{ discount_type: 'percent', discount_value: 5, tax_rate: 15 },
      }))
      const invoice = {
        ...{ id: randomUUID(), date: '2026-05-01', customer_name: 'Ali', items, discount_type: 'amount' },
        ...{ discount_value: 1, subtotal: 0, vat_total: 0, total: 23, payment_method: 'cash', payment_ref: '' },
        ...{ status: 'active' },
      }
      await client.rpc('post_invoice', { p_invoice: invoice }).throwOnError()
    })
    report(`Save an invoice of ${lines} lines`, usualAndLongest(times))
  }
  await backend.close()
}
