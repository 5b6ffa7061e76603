/*
 * Times the tax return, statements and balances of last year, one database procedure after another
 * with nine runs each, in the company that openCompany gives.
 */
import { openCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

/** The VAT return and both trial balances, after ten years. */
export default async function vatReturn(report: Report): Promise<void> {
  const { backend, client } = await openCompany()
  // The year before this one is over, so the quarter and the year are whole on whatever day this
  // runs.
  const last = new Date().getFullYear() - 1
  const year = { p_from: `${last}-01-01`, p_to: `${last}-12-31` }
  for (const [name, procedure, period] of [
    ['VAT return of a quarter', 'vat_return', { p_from: `${last}-10-01`, p_to: `${last}-12-31` }],
    ['  of a year', 'vat_return', year],
    ['Financial statements of a year', 'derived_balance', year],
    ['Trial balance of a year', 'journal_balances', { p_to: year.p_to }],
    ['  compared with the documents', 'ledger_reconciliation', { p_to: year.p_to }],
  ] as const) {
    const times = await timesOf(async () => client.rpc(procedure, period).throwOnError(), 9)
    report(name, usualAndLongest(times), 'under 1 s')
  }
  await backend.close()
}
