/*
 * Times three calls that sum up or list the sales of a company, each up to twenty times after
 * warming up, and reports the median and the longest.
 */
import { openCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

/** What the company sold, for its dashboard and its report by month and customer. */
export default async function salesReports(report: Report): Promise<void> {
  const { backend, client } = await openCompany()
  // So wide a range of dates that no invoice falls out of it.
  const everything = { p_kind: 'sales', p_from: '2000-01-01', p_to: '2100-01-01' }
  for (const [name, read] of [
    ['Sales summed up over 200,000 invoices', () => client.rpc('sales_figures').throwOnError()],
    ['  by month and customer', () => client.rpc('trade_report', { p_kind: 'sales' }).throwOnError()],
    ['  the latest of them', () => client.rpc('trade_documents', everything).throwOnError()],
  ] as const) {
    const times = await timesOf(async () => read())
    report(name, usualAndLongest(times), 'under 300 ms')
  }
  await backend.close()
}
