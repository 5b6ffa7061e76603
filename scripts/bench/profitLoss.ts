/*
 * Measures the profit and loss procedure over three periods, all counted from the current year.
 */
import { openCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

/** The profit and loss of a company of ten years. */
export default async function profitLoss(report: Report): Promise<void> {
  const { backend, client } = await openCompany()
  const year = new Date().getFullYear()
  // Both ends are whole dates, so five years start four years back: in 2026 they run from
  // 2022-01-01 to 2026-12-31. The last period covers January and February, the two months to
  // compare.
  for (const [name, p_from, p_to, target] of [
    ['Profit and loss of a year', `${year}-01-01`, `${year}-12-31`, 'under 300 ms'],
    ['  of five years', `${year - 4}-01-01`, `${year}-12-31`, 'under 1 s'],
    ['  why a month differs from the one before', `${year}-01-01`, `${year}-02-28`, 'under 100 ms'],
  ]) {
    const times = await timesOf(async () => client.rpc('profit_and_loss', { p_from, p_to }).throwOnError())
    report(name, usualAndLongest(times), target)
  }
  await backend.close()
}
