import { openCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

/** The commissions of a dozen salespeople, whose sales came back in part. */
export default async function commissions(report: Report): Promise<void> {
  const { backend, client } = await openCompany()
  const month = { p_period: new Date().toISOString().slice(0, 7) }
  for (const [name, read] of [
    ['Sales targets over 200,000 invoices', () => client.rpc('sales_targets_report', month).throwOnError()],
    ['  commissions that are due', () => client.rpc('commissions_to_draft', month).throwOnError()],
  ] as const) {
    const times = await timesOf(async () => read())
    report(name, usualAndLongest(times), 'under 300 ms')
  }
  await backend.close()
}
