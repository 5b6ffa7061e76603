import { testBackend } from '../../backend/testing'
import { pageFilterParams, SERVER_PAGE_SIZE } from '../../src/foundation/reference/invoicePaging'
import { companyWithInvoices } from './manyInvoices'
import { type Report, timesOf, usualAndLongest } from './report'

const ROWS = 100_000

/** What the list of sales invoices asks the server, of a company with many of them. */
export default async function invoiceList(report: Report): Promise<void> {
  const backend = await testBackend()
  const { client } = await companyWithInvoices(backend, ROWS)
  const year = `${new Date().getFullYear()}`
  const range = { from: `${year}-01-01`, to: `${year}-12-31` }
  const always = { range: {} }
  const questions = {
    [`First page of ${ROWS} invoices`]: { range },
    '  of all years': always,
    '  search for a customer': { ...always, q: 'رقم 77' },
    '  search for an amount': { ...always, q: '127' },
    '  the active ones': { ...always, status: 'active' },
    '  the returned ones': { ...always, status: 'returned' },
    '  those on credit': { ...always, method: 'credit' },
  }
  for (const [name, filter] of Object.entries(questions)) {
    const question = pageFilterParams(filter, { p_limit: SERVER_PAGE_SIZE })
    const times = await timesOf(async () => client.rpc('invoices_page', question).throwOnError(), 9)
    report(name, usualAndLongest(times), 'under 300 ms')
  }
  for (const [name, p_q] of Object.entries({
    'One invoice chosen by number': 'INV-99999',
    '  by a customer': 'رقم 77',
    '  by what no invoice has': 'xyz',
  })) {
    const times = await timesOf(async () => client.rpc('find_invoices', { p_q }).throwOnError(), 9)
    report(name, usualAndLongest(times), 'under 300 ms')
  }
  await backend.close()
}
