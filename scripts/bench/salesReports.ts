import { testBackend } from '../../backend/testing'
import { companyWithInvoices } from './manyInvoices'
import { type Report, timesOf, usualAndLongest } from './report'

const INVOICES = 100_000

/** What a company sold, for its dashboard and its report by month and customer. */
export default async function salesReports(report: Report): Promise<void> {
  const backend = await testBackend()
  const { client } = await companyWithInvoices(backend, INVOICES)
  const everything = { p_kind: 'sales', p_from: '2000-01-01', p_to: '2100-01-01' }
  for (const [name, read] of [
    [`Sales summed up over ${INVOICES} invoices`, () => client.rpc('sales_figures').throwOnError()],
    ['  by month and customer', () => client.rpc('trade_report', { p_kind: 'sales' }).throwOnError()],
    ['  the latest of them', () => client.rpc('trade_documents', everything).throwOnError()],
  ] as const) {
    const times = await timesOf(async () => read())
    report(name, usualAndLongest(times), 'under 300 ms')
  }
  await backend.close()
}
