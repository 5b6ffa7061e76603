import type { TestBackend } from '../../backend/testing'

export const login = { email: 'owner@company.test', password: 'correct horse' }

/** A company that has just signed up: its owner's client and id. */
export async function newCompany(backend: TestBackend) {
  const client = backend.client()
  const { data, error } = await client.auth.signUp(login)
  if (error) throw error
  return { client, owner: data.user!.id }
}

/** Writes the rows of years at once, past all that watches single documents. */
export async function fill(backend: TestBackend, sql: string): Promise<void> {
  await backend.db.exec(`
    set session_replication_role = replica;
    ${sql}
    set session_replication_role = origin;
    analyze`)
}

/** A new company with many invoices, every twentieth with a credit note. Gives its owner's client and id. */
export async function companyWithInvoices(backend: TestBackend, count: number) {
  const { client, owner } = await newCompany(backend)
  await fill(
    backend,
    `
    insert into invoices (tenant_id, created_at, number, date, customer_name, customer_tax_number, items, subtotal,
      vat_total, total, payment_method, currency_code)
    select '${owner}', now() - n * interval '7 minutes', 'INV-' || n, current_date - n / 200, 'شركة العميل رقم ' || n % 500,
      '300000000000003', jsonb_build_array(
        jsonb_build_object('id', n || 'a', 'code', 'A-' || n % 900, 'name', 'صنف أول', 'qty', 2, 'price', 50.25, 'vat', 15),
        jsonb_build_object('id', n || 'b', 'code', 'B-' || n % 700, 'name', 'Second item', 'qty', 1, 'price', 10, 'vat', 15)),
      110.5, 16.58, 127.08, (array['cash', 'bank', 'credit'])[1 + n % 3], 'SAR'
    from generate_series(1, ${count}) as n;
    insert into invoice_notes (tenant_id, created_at, invoice_id, number, type, date, reason, items, total)
    select tenant_id, created_at, id, 'CN-' || n, 'credit', date, 'Returned', '[]', case when n % 40 = 0 then total else 10 end
    from (select *, split_part(number, '-', 2)::integer as n from invoices) as invoice where n % 20 = 0;`,
  )
  return { client, owner }
}
