import { testBackend } from '../../backend/testing'
import { fill, newCompany } from './manyInvoices'
import { type Report, timesOf, usualAndLongest } from './report'

const ROWS = 200_000

/** Reading the cash book of some years, and what stands in its vaults and banks. */
export default async function cashBook(report: Report): Promise<void> {
  const backend = await testBackend()
  const { client, owner } = await newCompany(backend)
  await fill(
    backend,
    `
    insert into bank_accounts (tenant_id, bank_name) values ('${owner}', 'SNB');
    insert into cashbox (tenant_id, created_at, date, description, amount, method, ref, terminal)
    select '${owner}', now() - n * interval '7 minutes', current_date - n / 200, 'فاتورة مبيعات INV-' || n,
      n % 900 - 400.25, (array['cash', 'bank'])[1 + n % 2], 'TRF-' || n, (array['SNB', 'Till', null])[1 + n % 3]
    from generate_series(1, ${ROWS}) as n;`,
  )

  const page = (filter: object) => () => client.rpc('cash_book_page', { p_limit: 50, ...filter }).throwOnError()
  for (const [name, read, target] of [
    [`Cash book of ${ROWS} rows, the latest`, page({}), 'under 300 ms'],
    ['  from the middle', page({ p_offset: ROWS / 2 }), 'under 300 ms'],
    ['  of a month', page({ p_from: new Date(Date.now() - 30 * 864e5).toISOString().slice(0, 10) }), 'under 300 ms'],
    ['  found by a word', page({ p_q: 'inv-199' }), 'under 300 ms'],
    ['The names of its vaults', () => client.rpc('vault_names').throwOnError(), 'under 20 ms'],
    ['Its vaults and banks', () => client.rpc('treasury_balances').throwOnError(), undefined],
  ] as const) {
    const times = await timesOf(async () => read())
    report(name, usualAndLongest(times), target)
  }
  await backend.close()
}
