import { testBackend } from '../../backend/testing'
import { companyWithInvoices, fill } from './manyInvoices'
import { type Report, timesOf, usualAndLongest } from './report'

const INVOICES = 100_000

/** The VAT return and both trial balances of a year with 100,000 invoices, whose journal has 300,000 lines. */
export default async function vatReturn(report: Report): Promise<void> {
  const backend = await testBackend()
  const { client, owner } = await companyWithInvoices(backend, INVOICES)
  await fill(
    backend,
    `
    update invoices set date = date '2026-01-01' + split_part(number, '-', 2)::integer % 365;
    update invoice_notes set date = date '2026-01-01' + split_part(number, '-', 2)::integer % 365;
    insert into cashbox (tenant_id, id, date, description, amount, method)
    select tenant_id, id, date, 'فاتورة مبيعات ' || number, total, payment_method
    from invoices where payment_method <> 'credit';
    insert into purchases (tenant_id, number, date, supplier_name, items, subtotal, vat_total, total, payment_method)
    select '${owner}', 'PUR-' || n, date '2026-01-01' + n % 365, 'مورد ' || n % 90, '[]', 1000, 150, 1150, 'credit'
    from generate_series(1, 20000) as n;
    insert into expenses (tenant_id, date, description, amount, vat_rate, vat_amount, method)
    select '${owner}', date '2026-01-01' + n % 365, 'مصروف', 100, 15, 15, 'bank' from generate_series(1, 20000) as n;
    insert into journal_entries (tenant_id, id, entry_date, source, source_id)
    select tenant_id, 'je-' || id, date, 'invoices', id from invoices;
    insert into journal_lines (tenant_id, entry_id, entry_date, account, debit, credit)
    select tenant_id, id, entry_date, account, debit, credit
    from journal_entries, (values ('1100', 127.08, 0), ('4000', 0, 110.5), ('2100', 0, 16.58)) as line (account, debit, credit);`,
  )
  const year = { p_from: '2026-01-01', p_to: '2026-12-31' }
  for (const [name, procedure, period] of [
    ['VAT return of a quarter', 'vat_return', { p_from: '2026-10-01', p_to: '2026-12-31' }],
    ['  of a year', 'vat_return', year],
    ['Financial statements of a year', 'derived_balance', year],
    ['Trial balance over 300000 lines', 'journal_balances', { p_to: '2026-12-31' }],
    ['  compared with the documents', 'ledger_reconciliation', { p_to: '2026-12-31' }],
  ] as const) {
    const times = await timesOf(async () => client.rpc(procedure, period).throwOnError(), 9)
    report(name, usualAndLongest(times), 'under 1 s')
  }
  await backend.close()
}
