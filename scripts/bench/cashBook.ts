import { openCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

/** Reading the cash book of ten years, and what stands in its vaults and banks. */
export default async function cashBook(report: Report): Promise<void> {
  const { backend, client } = await openCompany()
  const page = (filter: object) => () =>
    client.rpc('cash_book_page', { p_limit: 50, p_sums: false, ...filter }).throwOnError()
  for (const [name, read, target] of [
    ['Cash book of 300,000 rows, the latest', page({}), 'under 300 ms'],
    ['  what all of them come to', page({ p_sums: true }), 'under 300 ms'],
    ['  from the middle', page({ p_offset: 150_000 }), 'under 300 ms'],
    ['  of a month', page({ p_from: new Date(Date.now() - 30 * 864e5).toISOString().slice(0, 10) }), 'under 300 ms'],
    ['  found by a word', page({ p_q: 'inv-394' }), 'under 300 ms'],
    ['The names of its vaults', () => client.rpc('vault_names').throwOnError(), 'under 20 ms'],
    ['Its vaults and banks', () => client.rpc('treasury_balances').throwOnError(), undefined],
  ] as const) {
    const times = await timesOf(async () => read())
    report(name, usualAndLongest(times), target)
  }
  await backend.close()
}
