/*
 * Measures what the purchasing screens ask of the database: payables, balances, a statement,
 * figures, orders and ratings. Some suppliers are renamed first, so that the reads have to cope
 * with bills and names from before and after a change.
 */
import { openCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

/** What is owed to suppliers after ten years, in which every fifth of them got another name. */
export default async function payables(report: Report): Promise<void> {
  const { backend, client } = await openCompany()
  // The names are read before the update, so `renamed` keeps the old ones. The statement below is
  // therefore asked for by a former name.
  const { data: renamed } = await client.from('suppliers').select('id, name').like('id', '%7').throwOnError()
  for (const { id, name } of renamed) {
    await client
      .from('suppliers')
      .update({ name: `${name} المحدودة` })
      .eq('id', id)
      .throwOnError()
  }
  // Each entry holds a function and not a request, so that every run sends a new one. Where the
  // target is undefined, the time is reported without one.
  for (const [name, read, target] of [
    ['Payables over 18,000 bills', () => client.rpc('payables').throwOnError(), 'under 300 ms'],
    ['  the first that fall due', () => client.rpc('payable_bills', { p_limit: 50 }).throwOnError(), 'under 300 ms'],
    ['  balances of all suppliers', () => client.rpc('supplier_balances').throwOnError(), undefined],
    ['  statement', () => client.rpc('supplier_statement', { p_supplier: renamed[0].name }).throwOnError(), undefined],
    ['Purchasing summed up', () => client.rpc('procurement_figures').throwOnError(), 'under 300 ms'],
    ['Orders beside their bills, a page', () => client.rpc('billed_orders').throwOnError(), 'under 100 ms'],
    ['Suppliers rated by 14,000 orders', () => client.rpc('supplier_performance').throwOnError(), undefined],
  ] as const) {
    const times = await timesOf(async () => read())
    report(name, usualAndLongest(times), target)
  }
  await backend.close()
}
