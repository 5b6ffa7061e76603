/*
 * Times the page of invoices under eight filters, each asked in three ways: the rows alone, with
 * their sums, and with sums and charts. After that it times the search that picks a single
 * invoice. All questions go to the same company, one after another.
 */
import { SERVER_PAGE_SIZE } from '../../src/foundation/reference/invoicePaging'
import { openCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

/** What the list of sales invoices asks the server: a page of rows, and beside it what all of them come to. */
export default async function invoiceList(report: Report): Promise<void> {
  const { backend, client } = await openCompany()
  const year = new Date().getFullYear()
  const questions = {
    'First page of 200,000 invoices': {},
    '  of a year': { p_from: `${year}-01-01`, p_to: `${year}-12-31` },
    '  search for a number': { p_q: 'INV-123456' },
    '  search for a customer': { p_q: 'رقم 77' },
    '  search for an amount': { p_q: '127' },
    '  the active ones': { p_status: 'active' },
    '  the returned ones': { p_status: 'returned' },
    '  those on credit': { p_method: 'credit' },
  }
  for (const [name, question] of Object.entries(questions)) {
    // Gives back a function, since timesOf has to send the question anew for each run. The filter
    // of the current row is spread in first, so ask(true, true) for the active ones sends p_status
    // beside both flags.
    const ask =
      (p_sums: boolean, p_charts = false) =>
      async () =>
        client.rpc('invoices_page', { ...question, p_limit: SERVER_PAGE_SIZE, p_sums, p_charts }).throwOnError()
    report(name, usualAndLongest(await timesOf(ask(false), 9)), 'under 50 ms')
    report('    what all of them come to', usualAndLongest(await timesOf(ask(true), 9)), 'under 300 ms')
    // Without a limit the figure is only reported.
    report('    with the charts open', usualAndLongest(await timesOf(ask(true, true), 9)))
  }
  for (const [name, p_q] of Object.entries({
    'One invoice chosen by number': 'INV-199999',
    '  by a customer': 'رقم 77',
    '  by what no invoice has': 'xyz',
  })) {
    const times = await timesOf(async () => client.rpc('find_invoices', { p_q }).throwOnError(), 9)
    report(name, usualAndLongest(times), 'under 50 ms')
  }
  await backend.close()
}
