import { randomUUID } from 'node:crypto'
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openDatabase } from '../../backend/database'
import { migratedCopy, testBackend } from '../../backend/testing'
import { addCartLine, cartTotals, emptyCart, settlePayment } from '../../src/pos/offlineOutbox/cart'
import { buildSale } from '../../src/pos/offlineOutbox/posInvoice'
import { fill, newCompany } from './manyInvoices'
import { type Report, timesOf, usualAndLongest } from './report'

const ITEMS = 50_000
const SALES = 100_000 // of ten lines each
const LINES = 20

/** Selling a basket, in a shop with many items that has sold for years. On the disk, as on a company's own machine. */
export default async function checkout(report: Report): Promise<void> {
  const dataDir = await mkdtemp(join(tmpdir(), 'checkout-'))
  const db = await openDatabase({ dataDir, copy: await readFile(await migratedCopy()) })
  const backend = await testBackend({ db })
  const { client, owner } = await newCompany(backend)
  await fill(
    backend,
    `
    insert into inventory (id, tenant_id, code, name, barcode, qty, sale_price, tracking)
    select 'item ' || n, '${owner}', 'SKU-' || n, 'صنف رقم ' || n, 6280000000000 + n, 1000, 1 + n % 90 + 0.95,
      case when n % 10 = 0 then 'lot' end
    from generate_series(1, ${ITEMS}) as n;
    insert into stock_lots (tenant_id, item_code, lot_no, qty, expiry_date)
    select '${owner}', code, 'L' || lot, 500, current_date + lot * 100
    from inventory, generate_series(1, 3) as lot where tracking = 'lot';
    insert into invoices (id, tenant_id, created_at, number, date, customer_name, items, subtotal, vat_total, total, payment_method)
    select 'sale ' || n, '${owner}', now() - n * interval '5 minutes', 'INV-' || lpad(n::text, 6, '0'), current_date - n / 288,
      'عميل نقدي', (
        select jsonb_agg(jsonb_build_object('id', n || '-' || line, 'item_code', 'SKU-' || (n * 10 + line) % ${ITEMS},
          'description', 'صنف', 'qty', 1, 'unit_price', 10, 'tax_rate', 15))
        from generate_series(1, 10) as line),
      100, 15, 115, 'cash'
    from generate_series(1, ${SALES}) as n;
    insert into pos_sales (tenant_id, created_at, shift_id, business_date, gross_amount, invoice_id, invoice_number,
      items_count, subtotal, vat_total, total, cash_amount, cashier_name, idem_key)
    select tenant_id, created_at, 'shift of ' || date, date, 100, id, number, 10, 100, 15, 115, 115, 'Sami', 'key of ' || id
    from invoices;
    insert into cashbox (id, tenant_id, created_at, date, description, amount, method)
    select id, tenant_id, created_at, date, 'فاتورة مبيعات ' || number, total, 'cash' from invoices;
    insert into journal_entries (id, tenant_id, created_at, entry_date, memo, source, source_id)
    select 'je-' || id, tenant_id, created_at, date, number, 'invoices', id from invoices;
    insert into journal_lines (tenant_id, entry_id, entry_date, account, debit, credit, payment_id)
    select tenant_id, 'je-' || id, date, account, debit, credit, case account when '1000' then id end
    from invoices, (values ('1000', 115, 0), ('4000', 0, 100), ('2100', 0, 15)) as line (account, debit, credit);
    insert into voucher_counters (tenant_id, kind, last) values ('${owner}', 'INV-', ${SALES});`,
  )

  const opened = { p_id: randomUUID(), p_cashier: 'Sami' }
  const { data: shift } = await client.rpc('pos_open_shift', opened).throwOnError()
  const { data: items } = await client.from('inventory').select().limit(1000).throwOnError()
  const place = { shift, cashier: 'Sami', customers: [], settings: null, numbering: true }
  let sold = 0
  const sell = async () => {
    let cart = emptyCart()
    for (let line = 0; line < LINES; line++) cart = addCartLine(cart, items![sold++ % items!.length], 2)
    const { total } = cartTotals(cart)
    const paid = settlePayment({ total, cash: total - 10, card: 10 })
    if (!paid.ok) throw new Error(paid.error)
    await client.rpc('pos_checkout', { p: buildSale(cart, paid, place, randomUUID()) }).throwOnError()
  }
  const times = await timesOf(sell, 50)
  const figure = usualAndLongest(times)
  report(`Sell ${LINES} lines at a till`, figure, 'under 60 ms')

  await backend.close()
  await db.close()
  await rm(dataDir, { recursive: true })
}
